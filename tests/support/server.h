// The practice server inside a test, with the client connected to it.
#pragma once

#include <vector>

#include "Global/Net/NetGlobalData.h"
#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/SocketConnect.h"
#include "platform/ui/director.h"
#include "server/PracticeServer.h"
#include "server/Replies.h"

using Fields = std::initializer_list<std::pair<Value, Value>>;

/// Makes a message of the server as handlers get it. Fields that aren't named are 0, false or empty.
inline Ref<Table> serverRecord(MessageId message, Fields fields = {}) {
  return Replies::complete(*ProtocolSToC::get(message), {table(fields).get()}, nullptr);
}

/// A practice server that takes requests and says nothing of its own accord until setSilent(false).
class TestServer : public PracticeServer {
 public:
  TestServer() { setSilent(true); }
  ~TestServer() { SocketConnect::_closeConnect(); }

  /// Connects the client as after a login, and collects the outcomes.
  void connect() {
    NetGlobalData.m_tLastLoginInfo = table({{"address", "127.0.0.1"}, {"port", std::to_string(gamePort())}});
    SocketConnect::connectSocket(
        callback([this](int outcome) { outcomes.push_back(static_cast<SocketConnect::Outcome>(outcome)); }));
    run(0.2);
  }
  /// Lets client and server work for so long.
  void run(double seconds = 0.1) {
    for (double frame = 0.02, left = seconds; left > frame / 2; left -= frame) {
      Director::frame(frame);
      pump();
    }
  }
  /// Sends a message to the client, which has handled it when this returns.
  void reply(MessageId message, Fields fields = {}) {
    push(message, table(fields));
    run();
  }
  /// Gives the requests since the last call.
  std::vector<Received> take() {
    run();
    auto requests = received();
    forgetReceived();
    return requests;
  }

  std::vector<SocketConnect::Outcome> outcomes;
};
