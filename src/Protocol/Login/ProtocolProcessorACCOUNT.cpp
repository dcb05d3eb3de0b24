#include "Protocol/Login/ProtocolProcessorACCOUNT.h"

#include <string>

#include "Global/Device/PlatformCheck.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Timer.h"
#include "Protocol/Activity/ActivityDots.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/Player/PlayTimeLimits.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "core/registry.h"
#include "platform/device/clock.h"

namespace Define = ProtocolDefine;

namespace {

// ---- sign-in

void parse_ACCOUNT_ChannelLoginOk(const Table& reply) {
  LoginProcess::thirdChannelLoginCallBack(reply["sCode"] == "0", reply["sMessage"].text());
}

void parse_ACCOUNT_LoginOk(const Table& reply) { LoginProcess::gameAccountLoginCallBack(reply); }

void parse_ACCOUNT_GetRoleActorListOk(const Table& reply) { LoginProcess::getGameRoleListCallBack(reply); }

/// After a lost connection the player's tree stays and only what may have changed is refreshed.
void takeUpPlayer(const Ref<Table>& player, const Value& playerId) {
  Ref<Record>& tree = GlobalData.m_tPlayerInfo;
  const Record* known = tree ? tree->child("PlayerInfoBase") : nullptr;
  if (known && known->get("PlayerId") == playerId) {
    tree->set("PlayerInfoBase", player->get("m_tPlayerInfoBase"), true);
    tree->set("PlayerAttribute", player->get("m_tPlayerAttribute"), true);
    tree->set("PlayerDressed", player->get("m_tPlayerDressed"));
    // He may have changed his gun on another device, and fires what he carries.
    tree->set("ChgGunInfoList", player->get("m_tChgGunInfoList"));
  } else {
    tree = Record::create("PlayerInfo", player);
    tree->setIn("PlayerInfoBaseExtend", "MedalForValorCount", 0);
  }
}

void parse_ACCOUNT_RoleActorLoginOk(const Ref<Table>& reply) {
  const Value& guildRoom = reply->get("nConsortiaRoomId");
  GlobalData.m_nChatAreaId = reply->get("nChatAreaId").integer();
  GlobalData.m_sWorldRoomId = reply->get("nWorldRoomId").toText();
  GlobalData.m_sGroupRoomId = guildRoom == 0 ? "" : guildRoom.toText();
  takeUpPlayer(PlayerProcess::formatPlayerInfo(*reply), reply->get("nPlayerId"));
  if (GlobalFunc::chkNeedIndulge() || GlobalFunc::chkNeedIndulge360()) PlayerProcess::doIndulgeLoginIn();
  LoginProcess::gamePlayerLoginCallBack(reply);
}

void parse_ACCOUNT_RoleActorRepeat(const Table& reply) {
  NetGlobalData.forgetSession();
  LoginProcess::noticeReLogin(reply["sMessage"].text());
  NetGlobalData.m_bNoReConnect = true;  // until the next login
}

void parse_ACCOUNT_GetRandomNameOk(const Table& reply) {
  if (LoginProcess::isCreatingRole()) Modules::tell("SceneCreateRole:setRandomName", reply["sName"]);
}

// ---- pending things: red dots, menu entries that come and go, countdowns

void setNew(std::string_view dot, const Value& isNew) { GlobalData.m_tIsNew->set(dot, isNew.truthy()); }
void openMenu(std::string_view feature, bool open) {
  GlobalData.m_tMenuOpenStatus.insert_or_assign(std::string(feature), open);
}
int64_t inSeconds(const Value& seconds) { return Clock::seconds() + seconds.integer(); }

void setPlainDots(const Table& reply) {
  constexpr std::pair<const char*, const char*> dots[] = {{"bNewMail", "bCheckMail"},
                                                          {"bNewDevil", "bIsNewDevil"},
                                                          {"bNewConsortiaBoss", "bIsNewConsortiaBoss"},
                                                          {"bNewConsortiaMemberApproval", "bNewMemberStatus"},
                                                          {"bNewConsortiaWarBoss", "bIsNewWarBoss"},
                                                          {"bNewSkillStudy", "bIsNewSkill"},
                                                          {"bNewTD", "bIsDekaron"},
                                                          {"bNewArena", "bIsArena"},
                                                          {"bNewLottery", "bIsLottery"},
                                                          {"bNewLoginReward", "bIsSignAward"},
                                                          {"bNewShowComment", "bIsReceiveComment"},
                                                          {"bNewShowFirstCharge", "bIsReceiveFirstCharge"},
                                                          {"bNewMonth", "bCardReceive"},
                                                          {"bNewTreasure", "bIsFinishMimeStar"}};
  for (auto [dot, field] : dots) setNew(dot, reply[field]);
}

void setSocialDots(const Table& reply) {
  const bool friends = reply["bNewFriend"].truthy(), requests = reply["bNewInvite"].truthy();
  setNew("bNewFriend", friends || requests);
  setNew("bNewFriendApproval", requests);
  setNew("bNewFriendAccept", friends);
  setNew("bNewConsortia", reply["bIsNewConsortiaBoss"].truthy() || reply["bNewMemberStatus"].truthy() ||
                              reply["bIsNewWarBoss"].truthy());
}

/// Opens its menu entry as soon as the settings are known.
void startEvent(const char* feature) {
  GlobalChkRecordScheduler::insertRecordScheduler(
      "chkIsOpen", callback<&ProtocolProcessorACCOUNT::chkIsOpen>(), feature, 0.05);
  GlobalChkRecordScheduler::startRecordScheduler();
}

/// Two events have menu entries of their own. The fashion event is no activity of the list besides.
void setActivities(const Table& reply) {
  const Table& special = reply["vnSpecialActivitiesId"].table();
  const int fashion = special[1].integerOr(0), recharge = special[2].integerOr(0);
  const Table &ids = reply["vnActivitiesId"].table(), &claimable = reply["vbIsReceive"].table();
  ActivityDots::setFashionEvent(fashion);
  GlobalData.m_tIsNew->set("tNewActivities", table());
  bool fashionRuns = false;
  for (int i = 1; i <= ids.length(); ++i) {
    const bool isNew = claimable[i].truthy();
    ActivityDots::set(ids[i].integer(), isNew);
    if (fashion > 0 && ids[i] == fashion)
      fashionRuns = true;
    else if (isNew)
      setNew("bNewActivitiesAll", true);
  }

  if (fashionRuns)
    startEvent("Fashion");
  else
    openMenu("Fashion", false);
  if (recharge > 0) {
    Modules::tell("WndActivity:setRechargeWelfareId", recharge);
    startEvent("RechargeWelfare");
  } else {
    openMenu("RechargeWelfare", false);
  }
}

void setRewards(const Table& reply) {
  auto badges = make<Table>();
  for (const Value& id : reply["vnMedalIds"].table().items()) badges->set(id, true);
  GlobalData.m_tIsNew->set("tNewBadgeList", badges);
  setNew("bNewBadgesAll", !badges->empty());

  const int fund = reply["nFundStatus"].integer();  // 0 nothing to claim, 1 something, 2 all claimed
  openMenu("OpenFund", fund != 2);
  if (fund != 2) setNew("bNewOpenFund", fund == 1);

  const bool canWish = reply["nWishPoolCount"].integer() > 0;
  openMenu("WishingWell", canWish);
  if (canWish) setNew("bNewWishingWell", true);

  const bool showsVip = !GlobalFunc::chkNotNeedVip();
  GlobalData.m_tSysSetUp->set("nCurVipActivities", showsVip ? reply["nVipActivitiesLevel"] : Value(-1));
  for (const char* dot : {"bNewVipActivities", "bNewVip"})
    setNew(dot, showsVip && reply["bIsReceiveVipActivities"].truthy());
}

void setCountDowns(const Table& reply) {
  Table& countDowns = *GlobalData.m_tCountDown;
  const bool canStillFight = reply["nArenaSec"].integer() != -1;
  countDowns.set("nChallengeCoolDown", canStillFight ? inSeconds(reply["nArenaSec"]) : Clock::seconds());
  GlobalFunc::awaitArena();
  if (reply["nTicketLotterySec"].integer() > 0)
    countDowns.set("nFreeTicketLottery", inSeconds(reply["nTicketLotterySec"]));
  countDowns.set("nSkillTime", inSeconds(reply["nSkillTime"]));
}

/// Features whose level nobody reaches are closed, whatever was said of them.
void closeUnreachableMenus() {
  constexpr double outOfReach = 900;
  for (auto& [feature, open] : GlobalData.m_tMenuOpenStatus) {
    auto type = GlobalData.m_tMenuOpenType.find(feature);
    auto level = GlobalData.m_tMenuOpenLevel.find(feature);
    if (type == GlobalData.m_tMenuOpenType.end() || level == GlobalData.m_tMenuOpenLevel.end()) continue;
    const bool byLevelOnly = type->second.sOpenType == "openByLevel" && type->second.bOpenOnlyByLevel;
    if (byLevelOnly && level->second >= outOfReach) open = false;
  }
}

void parse_ACCOUNT_GetAllStatusOk(const Table& reply) {
  for (const Value& feature : reply["vsOpenFunctions"].table().items()) openMenu(feature.text(), true);
  setPlainDots(reply);
  setSocialDots(reply);
  setActivities(reply);
  setRewards(reply);
  setCountDowns(reply);
  // The address in the settings decides once it is known.
  if (!TableSync::isReady(TableSync::bSYSTEM_GetIslandState))
    openMenu("ShowComment", reply["bIsShowComment"].truthy());
  GlobalData.m_tSysSetUp->set("vsMoneyScript", reply["vsMoneyScript"]);
  playerRecord("PlayerInfo").setIn("PlayerInfoBaseExtend", "PlayerSkillCount", reply["nCurrSkillCount"]);
  closeUnreachableMenus();
  TableSync::setReady(TableSync::bACCOUNT_GetAllStatus);
}

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "ACCOUNT", {{Define::ACCOUNT_ChannelLoginOk, callback<&parse_ACCOUNT_ChannelLoginOk>()},
                        {Define::ACCOUNT_LoginOk, callback<&parse_ACCOUNT_LoginOk>()},
                        {Define::ACCOUNT_GetRoleActorListOk, callback<&parse_ACCOUNT_GetRoleActorListOk>()},
                        {Define::ACCOUNT_RoleActorLoginOk, callback<&parse_ACCOUNT_RoleActorLoginOk>()},
                        {Define::ACCOUNT_RoleActorRepeat, callback<&parse_ACCOUNT_RoleActorRepeat>()},
                        {Define::ACCOUNT_GetRandomNameOk, callback<&parse_ACCOUNT_GetRandomNameOk>()},
                        {Define::ACCOUNT_GetAllStatusOk, callback<&parse_ACCOUNT_GetAllStatusOk>()}});)

}  // namespace

bool ProtocolProcessorACCOUNT::chkIsOpen(std::string_view feature) {
  if (!TableSync::isReady(TableSync::bSYSTEM_GetIslandState)) return false;
  auto type = GlobalData.m_tMenuOpenType.find(feature);
  const bool byTask = type != GlobalData.m_tMenuOpenType.end() && type->second.sOpenType == "openByTask";
  // A task opens the entry later, and looks at this mark when it does.
  openMenu(std::string(feature) + "Tmp", true);
  if (!byTask || GlobalData.isOpen(feature)) openMenu(feature, true);
  return true;
}
