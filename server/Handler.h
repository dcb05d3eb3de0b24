// How the server answers a request of which it remembers something. A handler stands in a file of its own
// topic in server/handlers and is registered there:
//
//   Ref<Table> rename(Visitor& visitor, const Table& request) {
//     visitor.role->set("sPlayerName", request["sNewName"]);
//     return table({{"sNewName", request["sNewName"]}});
//   }
//   const Answers answers = {{ProtocolDefine::PLAYER_Rename, rename}};
//
// Red dots, shop items and the day's end are registered likewise, see Features.h.
#pragma once

#include <map>
#include <vector>

#include "core/registry.h"
#include "core/value.h"
#include "platform/net/messageid.h"

class PracticeServer;

/// One connected client.
struct Visitor {
  PracticeServer& server;
  int client;
  std::string account{};  // empty before the account's login
  int serviceId = 0;      // the game server that was chosen
  Ref<Table> role{};      // null before the role's login
  Ref<Table> presence{};  // the last MAP_Move that others got of him; null outside towns
  int arenaRank = 0;      // in the cross-server arena, as the client was told last; 0: not yet
  bool isRepeat = false;  // the present request has been answered before, see paidOnce
  /// Whether his role has logged in and he hasn't heard of the red dots yet, which open windows then.
  bool isLoggingIn = false;
  /// The day whose red dots and purchases his client knows.
  int day = 0;

  /// Gives a table that his game server keeps under this name for all its players. It is made when there is
  /// none.
  Table& shared(std::string_view name) const;

  /// Sends a message that nobody asked for, after the reply to the present request.
  void push(MessageId message, const Ref<Table>& fields = table()) { pushed.push_back({message, fields}); }
  std::vector<std::pair<MessageId, Ref<Table>>> pushed{};
  /// The messages that the client must have before the reply.
  std::vector<std::pair<MessageId, Ref<Table>>> ahead{};

  /// What the client has asked for once and hears again whenever it changes; see followed().
  struct Followed {
    Ref<Table> (*fieldsOf)(Table& role);
    std::string last;
  };
  std::map<MessageId, Followed> followed{};

  /// Up to when the others in the town have heard enough of him, see TownSquare.cpp.
  double heardUntil = 0;
};

/// Answers a request with the fields of the reply, as far as they differ from the usual ones.
using Handler = Ref<Table> (*)(Visitor& visitor, const Table& request);

/// A client sends the result of a battle again when the connection goes before the reply comes. Registered as
///   {TREASURE_BeginMine, beginsBattle<beginMine>}, {TREASURE_PassMine, paidOnce<passMine>}
/// the same result gets what it got the first time and changes nothing, until the next battle begins.
Ref<Table> answerResult(Visitor& visitor, const Table& request, Handler handler);
/// The handler of a battle's result. When it refuses, the client is led back to the town.
struct ResultHandler {
  Handler handler;
};
template <Handler handler>
constexpr ResultHandler paidOnce{
    [](Visitor& visitor, const Table& request) { return answerResult(visitor, request, handler); }};
/// Answers the start of a battle. One whose reply got lost with the connection is taken back, see Starts.h.
/// `proof` is the request that shows that the client fights; none: any will do.
Ref<Table> answerStart(Visitor& visitor, const Table& request, Handler handler, MessageId proof);
struct StartHandler {
  Handler handler;
};
template <Handler handler, MessageId proof = MessageId{}>
constexpr StartHandler beginsBattle{
    [](Visitor& visitor, const Table& request) { return answerStart(visitor, request, handler, proof); }};

/// Answers what the client asks only at its login: Roles::tell sends the reply again when it has changed.
Ref<Table> follow(Visitor& visitor, MessageId reply, Ref<Table> (*fieldsOf)(Table& role));
template <MessageId reply, Ref<Table> (*fieldsOf)(Table& role)>
Ref<Table> followed(Visitor& visitor, const Table&) {
  return follow(visitor, reply, fieldsOf);
}

/// Thrown by handlers: the client gets the text instead of a reply.
struct Refusal {
  static constexpr int backToTown = 4;
  std::string text;
  int followUp = 0;  // 1 task request, 2 bag full, 3 no stamina, 4 back to town
};
/// What a client must have done before it may ask.
enum class After { Connecting, AccountLogin, RoleLogin };

struct Answering {
  Answering(MessageId message, Handler answers = nullptr, After needed = After::RoleLogin)
      : request(message), handler(answers), needs(needed) {}
  Answering(MessageId message, ResultHandler answers) : Answering(message, answers.handler) {
    followUp = Refusal::backToTown;
  }
  Answering(MessageId message, StartHandler answers) : Answering(message, answers.handler) {
    beginsBattle = true;
  }

  MessageId request;
  Handler handler;
  After needs;
  int followUp = 0;  // of a refusal that names none
  bool beginsBattle = false;
};

/// Registers the handlers of one file.
struct Answers {
  Answers(std::initializer_list<Answering> answers);
};
/// Finds how a request is answered. The result has no handler when the server remembers nothing of the
/// request.
Answering answeringOf(MessageId request);

[[noreturn]] inline void refuse(std::string text, int followUp = 0) {
  throw Refusal{std::move(text), followUp};
}
