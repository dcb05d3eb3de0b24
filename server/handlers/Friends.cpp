#include "server/handlers/Friends.h"

#include "Protocol/ProtocolDefine.h"
#include "platform/device/clock.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/OtherPlayers.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

int mostFriends() { return DataFiles::kept("server/social.json")["mostFriends"].integer(); }
/// The ids as texts, each with whether the role has asked for this friend himself.
Table& friendIds(Table& role) { return Roles::part(role, "friends"); }
bool isRole(const Table& player) { return player.has("sAccount"); }

Ref<Table> statusOf(const Table& role) { return table({{"bNewFriend", role["hasNewFriend"].truthy()}}); }

/// Half of the list is the role's own: who asks him can't fill it.
bool hasRoomForAsker(Table& role) {
  int asked = 0;
  for (const auto& [id, byHimself] : friendIds(role)) asked += !byHimself.truthy();
  return asked < mostFriends() / 2 && friendIds(role).count() < mostFriends();
}

/// Those of the asked players who aren't friends yet, by id. Refuses unless all of them can become one.
Ref<Table> newcomers(Visitor& visitor, const Table& ids) {
  auto players = table();
  for (const Value& id : ids.items()) {
    const Ref<Table> player = OtherPlayers::byId(visitor, id);
    if (player == visitor.role) refuse("不能添加自己为好友");
    if (player->get("nServiceId") != visitor.role->get("nServiceId")) refuse("不能添加其他服务器的玩家");
    if (OtherPlayers::isFriend(*visitor.role, id)) continue;
    if (isRole(*player) && !hasRoomForAsker(*player)) refuse("对方的好友已满");
    players->set(id.toText(), player);
    if (friendIds(*visitor.role).count() + players->count() > mostFriends()) refuse("好友已满");
  }
  return players;
}

/// The other side of a new friendship between roles.
void befriendInTurn(Visitor& visitor, Table& other) {
  friendIds(other).set(visitor.role->get("nPlayerId").toText(), false);
  other.set("hasNewFriend", true);
  if (const Visitor* playing = visitor.server.visitorOf(other))
    visitor.server.send(*playing, FRIEND_GetFriendStatusOk, statusOf(other));
}

Ref<Table> addFriends(Visitor& visitor, const Table& request) {
  const Table& ids = request["vnPlayerId"].table();
  if (ids.length() > mostFriends()) refuse("好友已满");
  for (const Ref<Table> players = newcomers(visitor, ids); const auto& [id, player] : *players) {
    friendIds(*visitor.role).set(id, true);
    if (isRole(player.table())) befriendInTurn(visitor, player.table());
  }
  auto rows = list();
  for (const Value& id : ids.items()) rows->append(table({{"nPlayerId", id}, {"nGiveStatus", 1}}));
  return table({{"players", rows}, {"sMessage", "已成为好友"}});
}

Ref<Table> friendList(Visitor& visitor, const Table&) {
  auto rows = list();
  for (const Ref<Table> friends = Friends::of(visitor); const Value& player : friends->items())
    rows->append(table({{"nPlayerId", player["nPlayerId"]},
                        {"nSex", player["nPlayerSex"]},
                        {"sName", player["sPlayerName"]},
                        {"nLevel", player["nPlayerLevel"]},
                        {"nOffTime", Friends::secondsAway(visitor.server, player.table())},
                        {"nVipLevel", player["nPlayerVipLevel"].integerOr(0)},
                        {"nCombat", player["nCombat"]},
                        {"nReceiveStatus", 0},
                        {"nGiveStatus", 0},
                        {"bIsRobot", player["bIsRobot"].truthy()}}));
  visitor.role->remove("hasNewFriend");
  return table({{"friends", rows}, {"nFriendCount", rows->length()}, {"nMaxFriendCount", mostFriends()}});
}

Ref<Table> onlineFriends(Visitor& visitor, const Table&) {
  auto rows = list();
  for (const Ref<Table> friends = Friends::of(visitor); const Value& player : friends->items())
    if (Friends::isOnline(visitor.server, player.table()))
      rows->append(table({{"nPlayerId", player["nPlayerId"]}, {"sPlayerName", player["sPlayerName"]}}));
  return table({{"friends", rows}});
}

Ref<Table> friendStatus(Visitor& visitor, const Table&) { return statusOf(*visitor.role); }

void tellStatus(Visitor& visitor, Table& status) {
  status.set("bNewFriend", statusOf(*visitor.role)->get("bNewFriend"));
}

/// Notes to the hour when a role was last seen: a finer time would be saved at each heartbeat.
void notePresence(Visitor& visitor) {
  constexpr int hour = 60 * 60;
  visitor.role->set("seenAt", Clock::seconds() / hour * hour);
}

const Answers answers = {{FRIEND_AddFriend, addFriends},
                         {FRIEND_GetFriendList, friendList},
                         {FRIEND_GetFriendStatus, friendStatus},
                         {CHAT_GetOnlineFriendList, onlineFriends}};
const Feature friendship({.status = tellStatus, .watch = notePresence});
}  // namespace

Ref<Table> Friends::of(Visitor& visitor) {
  auto friends = list();
  for (const auto& [id, isFriend] : friendIds(*visitor.role))
    friends->append(OtherPlayers::byId(visitor, id.toNumber()));
  return friends;
}

bool Friends::isOnline(PracticeServer& server, const Table& player) {
  return !isRole(player) || server.visitorOf(player);
}

int Friends::secondsAway(PracticeServer& server, const Table& player) {
  const double now = Clock::seconds();
  return isOnline(server, player) ? -1 : std::max(0.0, now - player["seenAt"].numberOr(now));
}
