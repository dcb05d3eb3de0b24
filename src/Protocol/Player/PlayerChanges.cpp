// What the server tells while the game runs: the player's current values, and that he has reached a new
// level.
#include <string>

#include "Global/Config/Config.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Scene/Playing.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/Player/ProtocolProcessorPLAYER.h"
#include "Protocol/Shop/VipProcess.h"
#include "SDK/BrimlowAppStoreProcess.h"
#include "SDK/PostPlayerEvent.h"
#include "SDK/SDKManager.h"
#include "SDK/juxStatistic.h"
#include "platform/device/bridges.h"
#include "platform/io/json.h"

namespace {

/// Pushes go to all players of a level or VIP level.
void movePushTag(const std::string& name, const Value& from, const Value& to) {
  Bridge::call("XGPushInterface", "delTag", name + from.toText());
  Bridge::call("XGPushInterface", "setTag", name + to.toText());
}

void tellChannelSDK(const Value& vipLevel) {
  if (!SDKManager::isUpdateUserData()) return;
  const Record& player = playerRecord("PlayerInfoBase");
  const Table& server = *NetGlobalData.m_tLastLoginInfo;
  auto info = table({{"roleId", player.get("PlayerId").toText()},
                     {"roleName", player.get("PlayerName").toText()},
                     {"roleLevel", player.get("PlayerLevel").toText()},
                     {"vipLevel", vipLevel.toText()},
                     {"serverId", server["serviceId"].toText()},
                     {"serverName", server["serviceName"].toText()}});
  SDKManager::UpdateUserData(toJson(table({{"funcode", "updatePlayerInfo"}, {"player", info}})));
}

// ---- current values

/// The newest values, which wait until a purchase has been played to its end.
struct Purchased {
  Ref<Table> values;
};

bool isPurchaseRunning() {
  return Modules::tell("CellBuyGold:isBuying").truthy() || Modules::tell("CellBuyEnargy:isBuying").truthy();
}

/// The window leads to the VIP page, and with a second button to the gifts of the new level if there are
/// some.
Ref<Table> vipAnnouncement(int vipLevel) {
  const Table& settings = *GlobalData.m_tSysSetUp;
  const int currentEvent = settings["nCurVipActivities"].integerOr(-1);
  const bool beforeEvent = currentEvent > -1 && vipLevel < currentEvent;
  const bool beyondLast = vipLevel > settings["nVipMaxLevel"].integerOr(vipLevel);
  const bool hasGifts =
      GlobalData.m_tIsNew->get("bNewVipActivities").truthy() || !(beforeEvent || beyondLast);
  return list({2, table({{"sIcoRemark", LangMgr::get("TEXT_VIP_LEVEL_UP")}}), "WndPay:onOpenVipWnd",
               "WndVipRecharge:openWndCurVip", hasGifts});
}

void announceVip(int vipLevel) {
  PopupEntry announcement = popupOf("WndOpenFunction.onOpenFunctionWnd", vipAnnouncement(vipLevel));
  PopupEntry vipPage = popupOf("WndPay.onOpenVipWnd");
  vipPage.bStatus = true;  // the player may open it from the announcement; the queue only waits for it
  announcement.nIndex = GlobalFunc::isInBattle() ? 1 : -3;
  vipPage.nIndex = *announcement.nIndex + 1;
  GlobalFuncOrder::showInTown({std::move(announcement), std::move(vipPage)});
}

void changeVipLevel(const Value& level) {
  Record& player = playerRecord("PlayerInfoBase");
  const Value old = player.get("PlayerVipLevel");
  if (old != level) {
    movePushTag("VipLevel_", old, level);
    tellChannelSDK(level);
    if (old.numberOr(0) < level.number() && !GlobalFunc::chkNotNeedVip()) announceVip(level.integer());
  }
  player.set("PlayerVipLevel", level);
}

void changeTitleIcon(const Value& icon) {
  Record& player = playerRecord("PlayerInfoBase");
  if (player.get("PlayerTitleIcon") == icon) return;
  player.set("PlayerTitleIcon", icon);
  if (OwnSoldier* soldier = Playing::soldier()) soldier->initShowInf();
}

void takeUpValues(const Table& values) {
  changeVipLevel(values["nVipLevel"]);
  Record& player = playerRecord("PlayerInfoBase");
  player.set("PlayerTickets", values["nTicket"]);
  player.set("PlayerGold", values["nGold"]);
  player.set("PlayerCurrentExp", values["nExp"]);
  player.set("PlayerLevel", values["nLevel"]);
  PlayerProcess::setMobility(values["nMobility"], values["nMobilityTime"]);
  changeTitleIcon(values["sTitleIcon"]);
  PlayerProcess::setPlayerPlayerAttributebase(values);
}

// ---- a new level

/// Some levels are counted as steps of new players.
void postLevelEvent(const Value& reached) {
  using namespace PostPlayerEvent;
  constexpr std::pair<int, Event> events[] = {{2, event_level2},   {3, event_level3},   {4, event_level4},
                                              {5, event_level5},   {10, event_level10}, {20, event_level20},
                                              {30, event_level30}, {40, event_level40}, {50, event_level50}};
  for (auto [level, event] : events)
    if (reached == level) PostPlayerEvent::postEvent(event);
}

/// What gold costs and how much of it a purchase gives depend on the level.
void changeGoldPrices(const Table& message) {
  if (message["nBuyGoldCount"].integerOr(-1) == -1) return;
  if (Record* gold = VipProcess::offerOf(VipProcess::ShopItem::Gold))
    gold->set("ShopItemNum", message["nBuyGoldCount"]);
  VipProcess::setGoldPurchases(message);
}

/// The window shows what the level brings. Several levels are shown in the order in which they were reached.
void queueLevelWindow(const Table& message) {
  const Value maxBefore = GlobalData.m_tSysSetUp->get("nTotalMobility");
  PopupEntry window = popupOf("WndGradeUpPanel.openWnd", table({{"nCurrLevel", message["nCurrLevel"]},
                                                                {"nUpLevel", message["nUpLevel"]},
                                                                {"nCurrMobility", message["nCurrMobility"]},
                                                                {"nUpMobility", message["nUpMobility"]},
                                                                {"nCurrMaxMobility", maxBefore},
                                                                {"nUpMaxMobility", message["nMaxMobility"]},
                                                                {"nHp", message["nHp"]},
                                                                {"nAttack", message["nAttack"]},
                                                                {"nDefense", message["nDefense"]},
                                                                {"nCrit", message["nCrit"]},
                                                                {"nAccurate", message["nAccurate"]},
                                                                {"sCurrUnLock", message["sCurrUnLock"]}}));
  window.nIndex = -99;
  GlobalFuncOrder::insertRecordSpecial(std::move(window));
}

/// The publisher of one edition rewards players who reach a certain level.
void tellPublisher(const Value& level) {
  if (!GlobalData.m_bIsAppstoeSDK || Config::get("m_nSDKActivityLeve") != level) return;
  BrimlowAppStoreProcess::sendActivitySession(
      table({{"level", level},
             {"accountName", NetGlobalData.m_tThirdAuthorizeInfo->get("accountId")},
             {"sessionName", "Level" + level.toText()}}));
}

}  // namespace

void ProtocolProcessorPLAYER::parse_PLAYER_UpdatePlayerInfo(const Ref<Table>& message) {
  if (!isPurchaseRunning()) return takeUpValues(*message);
  loginPart<Purchased>().values = message;
  GlobalFuncOrder::stopRecordSpecial();
}

void ProtocolProcessorPLAYER::takeUpPurchase() {
  if (const Ref<Table> values = std::exchange(loginPart<Purchased>().values, nullptr)) takeUpValues(*values);
}

void ProtocolProcessorPLAYER::parse_PLAYER_PlayerUpLevelInfo(const Table& message) {
  const Value& level = message["nUpLevel"];
  movePushTag("PlayerLevel_", message["nCurrLevel"], level);
  postLevelEvent(level);
  Record& player = playerRecord("PlayerInfoBase");
  player.set("PlayerLevel", level);
  player.set("PlayerNextExp", message["nNextExp"]);
  player.set("PlayerCombat", message["nCombat"]);
  PlayerProcess::setMobility(message["nUpMobility"], message["nMobilityTime"]);
  changeGoldPrices(message);
  queueLevelWindow(message);
  GlobalData.m_tSysSetUp->set("nTotalMobility", message["nMaxMobility"]);
  juxStatistic::changeLevel(*PlayerProcess::statisticsOfPlayer());
  tellChannelSDK(player.get("PlayerVipLevel"));
  Modules::tell("CellMainMenu:_openByLevel", level);
  tellPublisher(level);
}
