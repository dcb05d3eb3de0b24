// A further player of the practice server, on a bare connection beside the game's own.
#pragma once

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/tcp.h>

#include "platform/io/files.h"
#include "platform/io/json.h"
#include "tests/support/server.h"

class Peer {
 public:
  Peer(PracticeServer& server, std::string_view name, int level = 20)
      : role(server.admit(name)), server_(server) {
    role.set("nPlayerLevel", level);
    const int socket = ::socket(AF_INET, SOCK_STREAM, 0), on = 1;
    const sockaddr_in address{AF_INET, htons(server.gamePort()), {htonl(INADDR_LOOPBACK)}, {}};
    check(::connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0,
          "no connection");
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    fcntl(socket, F_SETFL, O_NONBLOCK);
    stream_ = PacketStream(socket);
    ask(ProtocolDefine::SYSTEM_ShakeHands, {{"nCode", 0}});
  }

  /// Sends a request and lets the server answer. Gives why it was refused; empty when it wasn't.
  std::string ask(MessageId request, Fields fields = {}) {
    Packet::write(stream_.out(), *ProtocolCToS::get(request), *table(fields));
    stream_.flush();
    server_.pump();
    server_.pump();
    const auto refusals = take(ProtocolDefine::ERROR_ProtocolError);
    return refusals.empty() ? "" : refusals[0]->get("sCause").toText();
  }
  std::string say(int channel, std::string_view text, std::string_view to = "", int type = 0) {
    return ask(ProtocolDefine::CHAT_SendMessage,
               {{"nChannel", channel}, {"sPlayerName", to}, {"sMessage", text}, {"nMessageType", type}});
  }

  /// Gives the messages of that kind which have come since the last call.
  std::vector<Ref<Table>> take(MessageId kind) {
    stream_.receive();
    while (const auto message = stream_.next())
      heard_[message->id].push_back(Packet::read(*ProtocolSToC::get(message->id), message->fields));
    return std::exchange(heard_[kind], {});
  }
  /// Gives the chat lines that have come since the last call: "channel sender: text;" for each.
  std::string takeLines() {
    std::string lines;
    for (const Ref<Table>& message : take(ProtocolDefine::CHAT_ReceiveMessage)) {
      const Value line = parseJson(*HXFileUtil::inflateString(message->get("vbyData").byteView()));
      lines += line[1].toText() + " " + line[3].toText() + ": " + line[6].toText() + ";";
    }
    return lines;
  }

  Table& role;

 private:
  PracticeServer& server_;
  PacketStream stream_;
  std::map<MessageId, std::vector<Ref<Table>>> heard_;
};
