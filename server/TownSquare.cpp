#include "server/TownSquare.h"

#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "platform/device/clock.h"
#include "server/OtherPlayers.h"
#include "server/PracticeServer.h"
#include "server/Replies.h"

namespace {
using namespace ProtocolDefine;
enum { enters, leaves, moves };

std::vector<Visitor*> othersIn(const Value& sceneId, const Visitor& visitor) {
  std::vector<Visitor*> others;
  for (auto& [client, other] : visitor.server.visitors())
    if (&other != &visitor && other.presence && other.presence->get("nScenesId") == sceneId &&
        other.serviceId == visitor.serviceId)
      others.push_back(&other);
  return others;
}

Ref<Table> rowOf(const Table& role, const Value& x, const Value& y) {
  auto looks = list();
  for (const Value& code : role["vsAnimationIndexCode"].table().items())
    looks->append(table({{"sAnimationIndexCode", code}}));
  return table({{"nPlayerId", role["nPlayerId"]},
                {"sPlayerName", role["sPlayerName"]},
                {"nPlayerSex", role["nPlayerSex"]},
                {"sPlayerTitleIcon", role["sPlayerTitleIcon"].textOr("")},
                {"sPlayerMedalIcon", role["sPlayerMedalIcon"].textOr("")},
                {"bIsMachine", role["bIsRobot"].truthy()},
                {"nAnimationIndexCount", looks->length()},
                {"looks", looks},
                {"place", list({table({{"nData", x}}), table({{"nData", y}})})}});
}

Ref<Table> rowOf(const Visitor& visitor) {
  const Value& place = visitor.presence->get("vnData");
  return rowOf(*visitor.role, place[1], place[2]);
}

/// Tells the others what he does. A client drops the message while a window covers its town, and takes up
/// nobody new while its player walks, so a list follows, which it always takes. In a full town that would
/// show it too many players.
void tellOthers(const Visitor& visitor, int act) {
  constexpr size_t mostShown = 30;
  visitor.presence->set("nAct", act);
  const auto others = othersIn(visitor.presence->get("nScenesId"), visitor);
  for (const Visitor* other : others) {
    visitor.server.send(*other, MAP_Move, visitor.presence);
    if (act != leaves && others.size() <= mostShown)
      visitor.server.send(*other, MAP_MoveOk, table({{"players", list({rowOf(visitor)})}}));
  }
}

/// The players who are there, then the passers-by.
Ref<Table> whoIsThere(Visitor& visitor, const Table& request) {
  auto rows = list();
  for (const Visitor* other : othersIn(request["nScenesId"], visitor)) rows->append(rowOf(*other));
  const Table& passersBy = *Replies::fromFiles(MAP_MoveOk);
  for (const Ref<Table> all = OtherPlayers::around(visitor); const Value& role : all->items())
    for (int i = 1; i <= passersBy["vnPlayerId"].table().length(); ++i)
      if (passersBy["vnPlayerId"][i] == role["nPlayerId"])
        rows->append(rowOf(role.table(), passersBy["vnData"][2 * i - 1], passersBy["vnData"][2 * i]));
  return table({{"players", rows}});
}

/// Who he is the server knows better than he. Texts that no look needs so long are dropped.
Ref<Table> presenceOf(const Table& role, const Table& request) {
  constexpr size_t longest = 16000;
  const Value& place = request["vnData"];
  auto presence = table({{"nScenesId", request["nScenesId"]},
                         {"vnData", list({place[1].integerOr(0), place[2].integerOr(0)})},
                         {"nPlayerId", role["nPlayerId"]},
                         {"sPlayerName", role["sPlayerName"]},
                         {"nPlayerSex", role["nPlayerSex"]},
                         {"sPlayerTitleIcon", role["sPlayerTitleIcon"].textOr("")}});
  for (const char* field : {"sClientAnimationIndexCode", "sClientPetList", "sPlayerMedalIcon"})
    presence->set(field, request[field].text().size() <= longest ? request[field] : Value(""));
  return presence;
}

/// Who goes on in a town after a lost connection may still see players who have left it meanwhile.
void tellWhoLeft(Visitor& visitor) {
  const auto others = othersIn(visitor.presence->get("nScenesId"), visitor);
  for (const Value& role : visitor.server.memory().roles().items())
    if (std::ranges::none_of(others, [&](const Visitor* other) { return role == other->role; }))
      visitor.push(MAP_Move, table({{"nPlayerId", role["nPlayerId"]}, {"nAct", int(leaves)}}));
}

/// A client tells every two seconds where its player is, at most. Who goes on telling more often isn't heard:
/// it would keep all others busy.
bool isHeard(Visitor& visitor) {
  constexpr double secondsEach = 1, burst = 20;
  const double now = Clock::steady(), until = std::max(visitor.heardUntil, now) + secondsEach;
  if (until > now + burst) return false;
  visitor.heardUntil = until;
  return true;
}

/// The next login leads into this town, if the role has come so far.
void noteTown(Table& role, const Value& town) {
  if (town.number() >= 1 && town.number() <= role["nCurrChapterId"].number())
    role.set("sMapId", town.toText());
}

Ref<Table> move(Visitor& visitor, const Table& request) {
  if (request["nAct"] != leaves && !isHeard(visitor)) return table();
  const Ref<Table> before = visitor.presence;
  const bool goesOn = request["nAct"] == moves && before && before->get("nScenesId") == request["nScenesId"];
  if (!goesOn) TownSquare::leave(visitor);
  if (request["nAct"] == leaves) return table();
  visitor.presence = presenceOf(*visitor.role, request);
  noteTown(*visitor.role, request["nScenesId"]);
  tellOthers(visitor, goesOn ? moves : enters);
  if (goesOn) return table();
  if (request["nAct"] == moves) tellWhoLeft(visitor);
  visitor.push(MAP_MoveOk, whoIsThere(visitor, request));
  return table();
}

const Answers answers = {{MAP_Move, move}, {MAP_GetMoveOk, whoIsThere}};
}  // namespace

void TownSquare::leave(Visitor& visitor) {
  if (visitor.presence) tellOthers(visitor, leaves);
  visitor.presence = nullptr;
}
