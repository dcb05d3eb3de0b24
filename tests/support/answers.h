// What the practice server says to a player, without a connection: for windows that only need something
// sensible to show.
#pragma once

#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "server/PracticeServer.h"
#include "server/Replies.h"
#include "server/Roles.h"

class AnsweredPlayer {
 public:
  AnsweredPlayer() : visitor_{server_, 0}, role_(&server_.admit("阿飞")) { visitor_.role = role_; }
  Table& role() { return *role_; }

  /// Hands the reply to the request over to those who handle it.
  void answer(MessageId request, const Ref<Table>& fields = table()) {
    const Handler handler = answeringOf(request).handler;
    const MessageId reply = *Replies::replyTo(request);
    const Ref<Table> said = handler ? handler(visitor_, *fields) : table();
    ProtocolProcessorCommon::dispatch(
        reply,
        Replies::complete(*ProtocolSToC::get(reply), {said.get(), Replies::fromFiles(reply)}, role_.get()));
  }

 private:
  PracticeServer server_;
  Visitor visitor_;
  Ref<Table> role_;
};

/// Answers a single request like an AnsweredPlayer that is made for it.
inline void answerAsServer(MessageId request, const Ref<Table>& fields = table()) {
  AnsweredPlayer().answer(request, fields);
}
