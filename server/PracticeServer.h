// The practice server: server directory, update, account, role-list and notice service over HTTP and the game
// server itself, for developing, testing and trying the game out. Everything happens inside pump(), but for
// the hashes of passwords, so a test can run it beside the client:
//
//   PracticeServer server;  // on free ports; nothing is kept
//   server.leadClientHere();
//   server.refuse(ProtocolDefine::PLAYER_Rename, "taken");
//   ... frames, each with server.pump() ...
//   EXPECT_EQ(server.received(ProtocolDefine::PLAYER_Rename).size(), 1u);
#pragma once

#include <map>
#include <vector>

#include "platform/net/gamesocket.h"
#include "server/Accounts.h"
#include "server/Handler.h"
#include "server/HttpService.h"
#include "server/Memory.h"

class PracticeServer {
 public:
  struct Options {
    int httpPort = 0, gamePort = 0;  // 0, or a port that is taken: a free one
    std::string file{};           // of the writable directory, for accounts and roles; none: nothing is kept
    bool keepsRequests = true;    // for received(); they hold sessions
    bool isOpenToOthers = false;  // listens on all addresses of this machine, not only on the loopback one
  };
  PracticeServer() : PracticeServer(Options{}) {}
  explicit PracticeServer(Options options);
  ~PracticeServer();

  int httpPort() const { return http_.port(); }
  int gamePort() const { return game_->port(); }
  void pump();
  /// Lets the client of this process find its servers here from now on.
  void leadClientHere() const { leadClientTo("127.0.0.1", httpPort()); }
  static void leadClientTo(const std::string& name, int httpPort);

  Accounts& accounts() { return accounts_; }
  Memory& memory() { return memory_; }
  std::map<int, Visitor>& visitors() { return visitors_; }
  /// Gives the client who plays this role now; null while nobody does.
  Visitor* visitorOf(const Table& role);
  /// Ends the connections of all others that play this role. With a text they are told why.
  void sendAwayOthers(const Visitor& stays, const Ref<Table>& role, std::string_view why);
  /// Sends a message at once: from a handler it comes ahead of the reply.
  void send(const Visitor& visitor, MessageId message, const Ref<Table>& fields);
  /// Gives what the server directory answers: the list of servers and the other information. It may be
  /// changed.
  Table& directory() { return *directory_; }

  // What follows is for tests; `get` also serves a game whose server runs in its own process.

  /// Answers a GET of this address without HTTP between them; none when nothing is there.
  std::optional<std::string> get(std::string_view address);
  /// Lets everybody who connects from now on play this role without a login. It is made when there is none.
  Table& admit(std::string_view roleName);
  /// Sets whether requests are taken but not answered.
  void setSilent(bool silent) { silent_ = silent; }
  /// Makes replies of the game server leave so many seconds late.
  void setDelay(double seconds) { game_->setDelay(seconds); }
  /// Ends all connections of the game server.
  void cut();
  /// Sends a message to all clients; fields that are left out are empty.
  void push(MessageId message, const Ref<Table>& fields = table());
  /// Sends any bytes to all clients.
  void sendBytes(std::string_view bytes);
  /// Refuses this request from now on, with this text. An empty text ends that.
  void refuse(MessageId request, std::string_view text, int followUp = 0);
  /// Sets fields that this reply has from now on, whatever the server would say.
  void setReply(MessageId reply, Ref<Table> fields) { replies_[reply] = std::move(fields); }

  struct Received {
    MessageId message;
    Ref<Table> fields;
  };
  /// Gives the latest requests, oldest first.
  const std::vector<Received>& received() const { return received_; }
  /// Gives the fields of the requests with this id.
  std::vector<Ref<Table>> received(MessageId message) const;
  void forgetReceived() { received_.clear(); }

 private:
  void answer(int client, MessageId request, const Ref<Table>& fields);
  void answer(Visitor& visitor, MessageId request, const Table& fields);
  void endDay(int serviceId);
  Visitor& visitor(int client);
  /// Makes a directory name this server as one who has reached its HTTP port by that host must call it.
  void nameAddresses(Table& directory, const std::string& host) const;
  std::optional<std::string> serveHttp(const HttpService::Request& request);
  Accounts::Passwords passwordsOf(const HttpService::Request& request);
  std::optional<std::string> answerHttp(const HttpService::Request& request,
                                        const Accounts::Passwords& passwords);

  Memory memory_;
  Accounts accounts_;
  HttpService http_;
  std::unique_ptr<PacketServer> game_;
  Ref<Table> directory_;
  std::map<int, Visitor> visitors_;
  Ref<Table> admitted_;
  std::map<MessageId, Refusal> refusals_;
  std::map<MessageId, Ref<Table>> replies_;
  std::vector<Received> received_;
  bool silent_ = false;
  bool keepsRequests_, isOpenToOthers_;
};
