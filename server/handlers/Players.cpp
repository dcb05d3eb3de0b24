// What one player sees of another.
#include "Protocol/ProtocolDefine.h"
#include "server/DataFiles.h"
#include "server/PracticeServer.h"
#include "server/Replies.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

/// The role of that id; for a passer-by of the town one that is made up.
Ref<Table> roleOf(Visitor& visitor, const Value& id) {
  for (const Value& role : visitor.server.memory().roles().items())
    if (role["nPlayerId"] == id) return Ref<Table>(&role.table());
  const Table& inTown = *Replies::fromFiles(MAP_MoveOk);
  for (int i = 1; i <= inTown["vnPlayerId"].table().length(); ++i) {
    if (inTown["vnPlayerId"][i] != id) continue;
    Ref<Table> role = DataFiles::read("server/newrole.json");
    role->set("nPlayerId", id);
    role->set("sPlayerName", inTown["vsPlayerName"][i]);
    role->set("nPlayerSex", inTown["vnPlayerSex"][i]);
    role->set("nPlayerLevel", 10 + i);
    Roles::refresh(*role);
    return role;
  }
  refuse("没有这个玩家");
}

Ref<Table> friendInfo(Visitor& visitor, const Table& request) {
  const Ref<Table> role = roleOf(visitor, request["nFriendId"]);
  auto reply = table({{"items", role->get("worn")}, {"bIsRobot", request["bIsRobot"]}});
  for (const char* field : {"nPlayerId", "sPlayerName", "nPlayerLevel", "nPlayerSex", "nPlayerVipLevel",
                            "nPlayerTickets", "nPlayerGold", "nCurrentExp", "nNextExp", "nAttack", "nDefense",
                            "nHp", "nCrit", "nAccurate", "nCombat", "vsAnimationIndexCode"})
    reply->set(field, role->get(field));
  return reply;
}

const Answers answers = {{FRIEND_GetFriendInfo, friendInfo}};

}  // namespace
