// What one player sees of another, and who may help him in a stage.
#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Bag.h"
#include "server/Growth.h"
#include "server/OtherPlayers.h"
#include "server/handlers/Guilds.h"

namespace {
using namespace ProtocolDefine;

Ref<Table> friendInfo(Visitor& visitor, const Table& request) {
  const Ref<Table> role = OtherPlayers::byId(visitor, request["nFriendId"]);
  const Ref<Table> reply = Growth::wornBy(*role);
  reply->set("bIsRobot", request["bIsRobot"]);
  reply->set("bIsFriend", OtherPlayers::isFriend(*visitor.role, request["nFriendId"]));
  reply->set("bIsCrossFriend", role->get("nServiceId") != visitor.role->get("nServiceId"));
  reply->set("sPlayerGuildName", Guilds::of(*role, visitor.serviceId).name);
  for (const char* field :
       {"nPlayerId", "sPlayerName", "nPlayerLevel", "nPlayerSex", "nPlayerTickets", "nPlayerGold",
        "nCurrentExp", "nNextExp", "nAttack", "nDefense", "nHp", "nCrit", "nAccurate", "nCombat",
        "vsAnimationIndexCode", "nGeneStar", "vsSpecialAttribute", "sFullSuitRankIcon"})
    reply->set(field, role->get(field));
  // A role may lack these, and what a reply leaves out is taken from the role of who asks.
  reply->set("nPlayerVipLevel", role->get("nPlayerVipLevel").integerOr(0));
  for (const char* icon : {"sPlayerTitleIcon", "sPlayerMedalIcon"})
    reply->set(icon, role->get(icon).textOr(""));
  return reply;
}

Ref<Table> cheerList(Visitor& visitor, const Table&) {
  constexpr int most = 8;
  Table& own = *visitor.role;
  auto rows = table(), guns = table(), looks = table();
  for (const Ref<Table> others = OtherPlayers::around(visitor); const Value& role : others->items()) {
    const Value gun = Bag::wornOfType(role.table(), GlobalDefine::ItemType::GUN);
    if (gun.isNil() || rows->length() == most) continue;
    guns->append(gun);
    for (const Value& code : role["vsAnimationIndexCode"].table().items()) looks->append(code);
    rows->append(table({{"nPlayerIds", role["nPlayerId"]},
                        {"sPlayerNames", role["sPlayerName"]},
                        {"nPlayerSex", role["nPlayerSex"]},
                        {"nPlayerLevels", role["nPlayerLevel"]},
                        {"nPlayerCombat", role["nCombat"]},
                        {"bIsFriend", OtherPlayers::isFriend(own, role["nPlayerId"])},
                        {"bIsRobot", role["bIsRobot"].truthy()},
                        {"nPlayerAnimationIndexCount", role["vsAnimationIndexCode"].table().length()}}));
  }
  const int allowed = OtherPlayers::assistsAllowed(own);
  return table({{"players", rows},
                {"items", guns},
                {"vsPlayerAnimationIndexCode", looks},
                {"nFriendUseNum", allowed - OtherPlayers::assistsLeft(own)},
                {"nFriendMaxNum", allowed}});
}

const Answers answers = {{FRIEND_GetFriendInfo, friendInfo}, {POINTS_GetFriendCheerList, cheerList}};

}  // namespace
