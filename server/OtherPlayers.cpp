#include "server/OtherPlayers.h"

#include "Protocol/ProtocolDefine.h"
#include "server/DataFiles.h"
#include "server/PracticeServer.h"
#include "server/Replies.h"
#include "server/Roles.h"

namespace {
Ref<Table> everybody(Visitor& visitor) {
  const Ref<Table> all = listOf(visitor.server.memory().roles().items());
  const Table& inTown = *Replies::fromFiles(ProtocolDefine::MAP_MoveOk);
  for (int i = 1; i <= inTown["vnPlayerId"].table().length(); ++i) {
    constexpr int firstGun = 9001, guns = 3;
    Ref<Table> role = DataFiles::read("server/newrole.json");
    role->set("nPlayerId", inTown["vnPlayerId"][i]);
    role->set("nServiceId", visitor.role->get("nServiceId"));
    role->set("sPlayerName", inTown["vsPlayerName"][i]);
    role->set("nPlayerSex", inTown["vnPlayerSex"][i]);
    role->set("bIsRobot", inTown["vbIsMachine"][i]);
    role->set("nPlayerLevel", visitor.role->get("nPlayerLevel").integer() + i);
    role->get("worn")[1].table().set("id", firstGun + i % guns);
    Roles::refresh(*role);
    all->append(role);
  }
  return all;
}
}  // namespace

Ref<Table> OtherPlayers::byId(Visitor& visitor, const Value& id) {
  for (const Ref<Table> all = everybody(visitor); const Value& role : all->items())
    if (role["nPlayerId"] == id) return &role.table();
  refuse("没有这个玩家");
}

Ref<Table> OtherPlayers::around(Visitor& visitor) {
  Table& own = *visitor.role;
  auto others = list();
  for (const Ref<Table> all = everybody(visitor); const Value& role : all->items())
    if (role["nServiceId"] == own["nServiceId"] && role["nPlayerId"] != own["nPlayerId"])
      others->append(role);
  others->sort([&](const Value& a, const Value& b) {
    return isFriend(own, a["nPlayerId"]) > isFriend(own, b["nPlayerId"]);
  });
  return others;
}

bool OtherPlayers::isFriend(Table& role, const Value& id) {
  return Roles::part(role, "friends").has(id.toText());
}

int OtherPlayers::assistsAllowed(const Table& role) { return 5 + role["nPlayerVipLevel"].integerOr(0); }

int OtherPlayers::assistsLeft(Table& role) {
  return assistsAllowed(role) - Roles::today(role)["assists"].integerOr(0);
}

void OtherPlayers::countAssist(Table& role) {
  Table& today = Roles::today(role);
  today.set("assists", today["assists"].integerOr(0) + 1);
}
