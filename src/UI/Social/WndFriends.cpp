#include "UI/Social/WndFriends.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Player/PlayerPictures.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Player/WndPlayerInformation.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndFriends)
SCP_METHODS(CellFriend, onLook)

namespace {
using namespace ProtocolDefine;

OFFER(WndFriends, onOpenWnd, isExist, getPosition)

enum OnlineStatus { Online = 1, Offline = -1, LongGone = -2 };

/// Of the seconds that a friend has been away, which are negative while he is online.
OnlineStatus statusOf(double secondsAway) {
  constexpr double week = 7 * 24 * 60 * 60;
  return secondsAway < 0 ? Online : secondsAway > week ? LongGone : Offline;
}

const std::string& textOf(OnlineStatus status) {
  return LangMgr::get(status == Online    ? "FRIEND_ONLINE"
                      : status == Offline ? "FRIEND_OFFLINE"
                                          : "FRIEND_GONE");
}
}  // namespace

WndFriends::WndFriends()
    : ListWindow({.cover = Cover::Scene}, "PlayerFriend",
                 {.table = "tabFriends", .cell = newCell<CellFriend>, .perTick = 2, .onScreen = 12}) {}

void WndFriends::onOpenWnd() {
  if (!isExist()) open();
}

void WndFriends::onOpen() {
  regOne<&WndFriends::parse_FRIEND_GetFriendListOk>(FRIEND_GetFriendListOk);
  CellTeach::nextTeach();
}

/// Once the list has been seen, the status puts the red dot out.
void WndFriends::requestList() {
  send(FRIEND_GetFriendList);
  send(FRIEND_GetFriendStatus, {}, false);
}

void WndFriends::parse_FRIEND_GetFriendListOk(const Table& reply) {
  const Ref<Table> friends =
      ServerRows::fromLists(reply, {"vnPlayerId", "vnSex", "vsName", "vnLevel", "vnVipLevel", "vnCombat",
                                    "vnReceiveStatus", "vnGiveStatus", "vbIsRobot"});
  for (int index = 0; const Value& entry : friends->items()) {
    const OnlineStatus status = statusOf(reply["vnOffTime"][++index].numberOr(0));
    entry.table().set("m_nIndex", index);
    entry.table().set("m_nOnlineStatus", status);
    entry.table().set("m_sOnlineStatusDesc", textOf(status));
  }
  const Ref<Table> all =
      ServerRows::renamed(reply, {"nRemainReceiveCount", "nFriendCount", "nMaxFriendCount"});
  all->set("m_bIsGetFriendList", true);
  all->set("m_tFriendlist", friends);
  playerRecord("PlayerInfo").set("PlayerFriend", all);
  openSch();
}

Ref<Table> WndFriends::getDataInfoList() {
  auto rows = list();
  if (const Table* friends = findPlayerList("Friendlist"))
    for (const auto& [id, entry] : *friends) rows->append(entry);
  const auto rank = [](const Value& entry) {
    return std::pair(-entry["m_nOnlineStatus"].integerOr(0), entry["m_nIndex"].integerOr(0));
  };
  rows->sort([&](const Value& a, const Value& b) { return rank(a) < rank(b); });
  return rows;
}

void WndFriends::updateUIWnd() {
  const Record& friends = playerRecord("PlayerFriend");
  setText("txtCount",
          LangMgr::format("FRIEND_COUNT", friends.get("FriendCount"), friends.get("MaxFriendCount")));
  show("txtEmpty", m_list.getCount() == 0);
}

void CellFriend::updateUICell() {
  constexpr Color green{130, 224, 140};
  const Record& entry = record();
  PlayerProcess::setPlayerIcon(child<HXUIImage>("imgHead"), *table({{"nPlayerSex", entry.get("Sex")}}));
  setText("txtName", entry.get("Name"));
  setText("txtDetails", LangMgr::format("FRIEND_DETAILS", entry.get("Level"), entry.get("Combat")));
  setText("txtStatus", entry.get("OnlineStatusDesc"));
  if (entry.get("OnlineStatus") == Online) child("txtStatus").setColor(green);
}

void CellFriend::onLook() {
  AudioMgr::playClick();
  if (chkClickInterval())
    WndPlayerInformation::openOtherPlayInfoWnd(record().get("PlayerId").integer(), nil,
                                               record().get("IsRobot").truthy(), nil);
}
