// A further player of the practice server, who has no connection: his requests go straight to their handlers.
#pragma once

#include "Protocol/MessageSchema.h"
#include "server/PracticeServer.h"
#include "server/Replies.h"
#include "server/Roles.h"

class Guest {
 public:
  using Fields = std::initializer_list<std::pair<Value, Value>>;

  Guest(PracticeServer& server, const std::string& name, int level, int serviceId = 1)
      : visitor_{server, 0, name, serviceId, Roles::create(server.memory(), name, serviceId, name, 0)} {
    role().set("nPlayerLevel", level);
    Roles::refresh(role());
  }
  Table& role() { return *visitor_.role; }

  /// Asks the server and gives the whole reply. A refusal is thrown.
  Value ask(MessageId request, Fields fields = {}) {
    const Ref<Table> said = answeringOf(request).handler(visitor_, *table(fields));
    return Replies::complete(*ProtocolSToC::get(*Replies::replyTo(request)), {said.get()}, &role());
  }
  /// Asks the server and gives the text of its refusal; "" when it doesn't refuse.
  std::string refusalOf(MessageId request, Fields fields = {}) {
    try {
      ask(request, fields);
      return "";
    } catch (const Refusal& refusal) {
      return refusal.text;
    }
  }

 private:
  Visitor visitor_;
};
