#include "server/TownSquare.h"

#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "server/OtherPlayers.h"
#include "server/PracticeServer.h"
#include "server/Replies.h"

namespace {
using namespace ProtocolDefine;
enum { enters, leaves, moves };

constexpr const char* keptPlace = "townPlace";  // a role's {presence, seen: the ids of those whom he saw}

std::vector<Visitor*> othersIn(const Value& sceneId, const Visitor& visitor) {
  std::vector<Visitor*> others;
  for (auto& [client, other] : visitor.server.visitors())
    if (&other != &visitor && other.presence && other.presence->get("nScenesId") == sceneId &&
        other.serviceId == visitor.serviceId)
      others.push_back(&other);
  return others;
}

void tellOthers(const Visitor& visitor, int act) {
  visitor.presence->set("nAct", act);
  for (const Visitor* other : othersIn(visitor.presence->get("nScenesId"), visitor))
    visitor.server.send(*other, MAP_Move, visitor.presence);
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

/// The players who are there, then the passers-by.
Ref<Table> whoIsThere(Visitor& visitor, const Table& request) {
  auto rows = list();
  for (const Visitor* other : othersIn(request["nScenesId"], visitor)) {
    const Value& place = other->presence->get("vnData");
    rows->append(rowOf(*other->role, place[1], place[2]));
  }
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

Ref<Table> move(Visitor& visitor, const Table& request) {
  const Ref<Table> before = visitor.presence;
  const bool goesOn = request["nAct"] == moves && before && before->get("nScenesId") == request["nScenesId"];
  if (!goesOn) TownSquare::leave(visitor);
  if (request["nAct"] == leaves) return table();
  visitor.presence = presenceOf(*visitor.role, request);
  tellOthers(visitor, goesOn ? moves : enters);
  if (!goesOn) visitor.push(MAP_MoveOk, whoIsThere(visitor, request));
  return table();
}

const Answers answers = {{MAP_Move, move}, {MAP_GetMoveOk, whoIsThere}};
}  // namespace

void TownSquare::leave(Visitor& visitor) {
  if (visitor.presence) tellOthers(visitor, leaves);
  visitor.presence = nullptr;
  if (visitor.role) visitor.role->remove(keptPlace);
}

void TownSquare::lose(Visitor& visitor) {
  if (!visitor.presence) return;
  auto seen = list();
  for (const Visitor* other : othersIn(visitor.presence->get("nScenesId"), visitor))
    seen->append(other->role->get("nPlayerId"));
  tellOthers(visitor, leaves);
  visitor.role->set(keptPlace, table({{"presence", visitor.presence}, {"seen", seen}}));
}

void TownSquare::comeBack(Visitor& visitor) {
  const Value place = visitor.role->get(keptPlace);
  if (!place.isTable()) return;
  visitor.role->remove(keptPlace);
  visitor.presence = &place["presence"].table();
  tellOthers(visitor, enters);
  const auto others = othersIn(visitor.presence->get("nScenesId"), visitor);
  for (const Value& id : place["seen"].table().items())
    if (std::ranges::none_of(others,
                             [&](const Visitor* other) { return other->role->get("nPlayerId") == id; }))
      visitor.push(MAP_Move, table({{"nPlayerId", id}, {"nAct", int(leaves)}}));
  visitor.push(MAP_MoveOk, whoIsThere(visitor, *visitor.presence));
}
