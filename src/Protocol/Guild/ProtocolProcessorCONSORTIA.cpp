// Stores what the server says of guilds in the player's records, and follows him into the guild's chat room.
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Tables.h"
#include "Protocol/Guild/OwnGuild.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"

namespace {
using namespace ProtocolDefine;
using ServerRows::fromLists, ServerRows::renamed;

constexpr const char* messaging = "JuxQinJiaIMInterface";

/// The time of the clock that lies so many seconds ahead.
double timeIn(const Value& seconds) { return Clock::seconds() + seconds.numberOr(0); }

void joinChatRoom(const Value& guildId, const Value& roomId) {
  std::string room = R"({"GroupId":")";
  room.append(guildId.toText()).append(R"(","GroupRoomId":")").append(roomId.toText()).append(R"("})");
  Bridge::call(messaging, "joinGroup", room);
}

void setContribution(const Value& points) {
  playerRecord("PlayerInfo").setIn("PlayerInfoBaseExtend", "DonateCount", points);
}

// ---- guilds and members

void parse_CONSORTIA_GetConsortiaListOk(const Table& reply) {
  Record& data = OwnGuild::data();
  data.set("LeaveTime", timeIn(reply["nPlayerLeaveTime"]));
  data.set("ConsortiaList", fromLists(reply, {{"vnConsortiaId", "m_nId"},
                                              {"vsConsortiaName", "m_sName"},
                                              {"vsConsortiaHeadName", "m_sHeadName"},
                                              "vnConsortiaLevel",
                                              {"vnConsortiaCurCount", "m_nCurCount"},
                                              {"vnConsortiaMaxCount", "m_nMaxCount"},
                                              "vnConsortiaCombat",
                                              {"vnPlayerApprovalStatus", "m_nApprovalStatus"},
                                              {"vnAutoAllow", "m_nApprovalType"},
                                              {"vnAllowLevel", "m_nApprovalNeedLevel"}}));
  playerRecord("PlayerInfoBase").set("PlayerGuildName", reply["sPlayerGuildName"]);
  Modules::tell("WndConsortiaList:showStoredList");
}

void parse_CONSORTIA_GetMemberListOk(const Table& reply) {
  const Ref<Table> members = fromLists(reply, {"vnPlayerId",
                                               "vnPlayerSex",
                                               "vsPlayerName",
                                               "vnPlayerLevel",
                                               "vnPlayerCombat",
                                               {"vnPlayerPosition", "m_nPosition"},
                                               {"vnDonate", "m_nContribute"}});
  for (auto [place, member] : *members)
    member.table().set("m_sOnlineStatusDesc",
                       Util::chgTimeFormatReckon(reply["vnPlayerOffTime"][place].numberOr(0)).status);
  OwnGuild::info().set("MyPosition", reply["nMyPosition"]);
  OwnGuild::info().set("MemberList", members);
}

void parse_CONSORTIA_GetConsortiaInfoOk(const Table& reply) {
  Record& player = playerRecord("PlayerInfoBase");
  player.set("HasConsortia", true);
  player.set("PlayerGuildName", reply["sConsortiaName"]);
  player.set("ConsortiaId", reply["nConsortiaId"]);
  const Ref<Table> guild = renamed(reply, {{"nConsortiaId", "m_nId"},
                                           {"sConsortiaName", "m_sName"},
                                           {"sConsortiaHeadName", "m_sHeadName"},
                                           "nConsortiaLevel",
                                           {"nConsortiaCurCount", "m_nCurCount"},
                                           {"nConsortiaMaxCount", "m_nMaxCount"},
                                           {"sConsortiaNotice", "m_sNotice"},
                                           "bCanApproval",
                                           "bCanModifyNotice",
                                           "sExitInfo",
                                           {"sWarBossNotOpenMsg", "m_sOpenBossWarMsg"}});
  OwnGuild::data().set("ConsortiaInfo", guild, true);
  joinChatRoom(reply["nConsortiaId"], reply["nConsortiaRoomId"]);
}

void parse_CONSORTIA_GetNewMemberStatusOk(const Table& reply) {
  OwnGuild::setRedDot("bNewConsortiaMemberApproval", reply["bStatus"].truthy());
}

void parse_CONSORTIA_GetJoinConsortiaStatus(const Table& news) {
  const bool isMember = news["bStatus"].truthy();
  Record& player = playerRecord("PlayerInfoBase");
  player.set("HasConsortia", isMember);
  player.set("ConsortiaId", news["nConsortiaId"]);
  GlobalData.m_sGroupRoomId = isMember ? news["nChatRoomId"].toText() : "";
  if (isMember)
    joinChatRoom(news["nConsortiaId"], news["nChatRoomId"]);
  else
    Bridge::call(messaging, "leaveGroup");
  if (isMember)
    OwnGuild::checkRedDots();
  else
    for (const char* page : {"bNewConsortiaBoss", "bNewConsortiaMemberApproval", "bNewConsortiaWarBoss"})
      OwnGuild::setRedDot(page, false);
  Modules::tell("WndConsortia:followMembership");
}

// ---- technologies and donations

void parse_CONSORTIA_GetTechnologyOk(const Table& reply) {
  setContribution(reply["nDonate"]);
  OwnGuild::info().set("TechnologyList",
                       fromLists(reply, {{"vnTechnologyBonusesType", "m_nBonusesType"},
                                         {"vnTechnologyBonusesNum", "m_nBonusesNum"},
                                         {"vnTechnologyNextBonusesNum", "m_nNextBonusesNum"},
                                         {"vnTechnologyCurLevel", "m_nCurLevel"},
                                         {"vnTechnologyMaxLevel", "m_nMaxLevel"},
                                         {"vnTechnologySpanGold", "m_nSpanContribute"},
                                         {"vnTechnologyOpenLevel", "m_nOpenLevel"}}));
}

void parse_CONSORTIA_GetDonateInfoOk(const Table& reply) {
  constexpr std::pair<const char*, const char*> members[] = {
      {"nConsortiaLevel", "ConsortiaLevel"},
      {"nConsortiaExp", "ConsortiaExp"},
      {"nNeedConsortiaExp", "NeedConsortiaExp"},
      {"nGold", "DonateGold"},
      {"nAmount", "DonateAmount"},
      {"nGoldMobility", "DonateGoldMobility"},
      {"nAmountMobility", "DonateAmountMobility"},
      {"sGoldInfo", "DonateGoldInfo"},
      {"sAmountInfo", "DonateAmountInfo"},
      {"nCurrMaxCount", "MaxCount"},
      {"nNextMaxCount", "NextMaxCount"},
      {"nMaxDonateTimes", "MaxDonateTimes"},
      {"nUseDonateTimes", "UseDonateTimes"},
      {"nMaxDonateAmountTimes", "MaxDonateTimesDiamond"},
      {"nUseDonateAmountTimes", "UseDonateTimesDiamond"},
      {"nGoldDonateMultiple", "GoldDonateMultiple"}};
  Record& guild = OwnGuild::info();
  for (auto [field, member] : members) guild.set(member, reply[field]);
  OwnGuild::data().set("MaxConsortiaLevel", reply["nConsortiaMaxLevel"]);
  setContribution(reply["nMyDonate"]);
}

// ---- bosses

Ref<Table> bossesOf(const Table& reply) {
  using namespace OwnGuild::BossType;
  Ref<Table> bosses = fromLists(reply, {"vnConsortiaBossId",
                                        {"vsBossId", "m_sBossRankId"},
                                        "vsBossName",
                                        "vsBodyIcon",
                                        "vsBossIcon",
                                        "vnBossLevel",
                                        "vnBossQuality",
                                        "vnCostTicket",
                                        "vsCallTipMessage",
                                        "vnBossType",
                                        "vsAddition",
                                        "vbIsInvigorate",
                                        {"vnInviPrice", "m_nInvigorate"}});
  for (int i = 1; i <= bosses->length(); ++i) {
    Table& boss = bosses->get(i).table();
    const auto inDecimal = [&](const char* list) { return std::to_string(reply[list][i].integerOr(0)); };
    boss.set("m_sTotalHp", inDecimal("vnHp"));
    boss.set("m_sRemainderHp", inDecimal("vnRemainderHp"));
    boss.set("m_sAttackReward", inDecimal("vnAttackReward"));
    boss.set("m_sKillReward", inDecimal("vnKillReward"));
    boss.set("m_nFleeTime", timeIn(reply["vnFleeTime"][i]));
    boss.set("m_sCumulativeDamage", LangMgr::format("TEXT_CONSORTIA_BOSSHURT", inDecimal("vnHurtTotal"),
                                                    reply["vnHurtRank"][i].integerOr(0)));
    boss.set("m_bHasWounded", reply["vnHurtTotal"][i].integerOr(0) != 0);
    if (boss["m_nBossType"] == Killed && reply["vbCanFight"][i].truthy()) {
      boss.set("m_nBossType", Fighting);
      boss.set("m_nBossSubType", Killed);
    }
  }
  return bosses;
}

void parse_CONSORTIA_GetConsortiaBossListOk(const Table& reply) {
  const Ref<Table> overview = renamed(reply, {"bIsHook",
                                              "sHookRemark",
                                              {"nCoolDownTicket", "m_nCostBattle"},
                                              "bIsCallBoss",
                                              {"sCallRemark", "m_sCannotCallBossMsg"}});
  overview->set("m_tConsortiaBOSSList", bossesOf(reply));
  overview->set("m_nCoolDown", timeIn(reply["nCoolDown"]));
  if (const Record* old = findPlayerRecord("ConsortiaBOSSRelevant"))
    overview->set("m_bIsEnableHook", old->get("IsEnableHook"));
  OwnGuild::info().set("ConsortiaBOSSRelevant", overview);
}

/// A boss is news until the player has wounded him.
void checkBossAgain() {
  const Table& dots = *GlobalData.m_tIsNew;
  if (dots["bNewConsortiaBoss"].truthy() || dots["bNewConsortiaWarBoss"].truthy()) OwnGuild::checkRedDots();
}

void parse_CONSORTIA_CheckConsortiaBossOk(const Table& reply) {
  OwnGuild::setRedDot("bNewConsortiaBoss", reply["bIsNewConsortiaBoss"].truthy());
}

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "CONSORTIA",
            {{CONSORTIA_GetConsortiaListOk, callback<&parse_CONSORTIA_GetConsortiaListOk>()},
             {CONSORTIA_GetMemberListOk, callback<&parse_CONSORTIA_GetMemberListOk>()},
             {CONSORTIA_GetConsortiaInfoOk, callback<&parse_CONSORTIA_GetConsortiaInfoOk>()},
             {CONSORTIA_GetTechnologyOk, callback<&parse_CONSORTIA_GetTechnologyOk>()},
             {CONSORTIA_GetDonateInfoOk, callback<&parse_CONSORTIA_GetDonateInfoOk>()},
             {CONSORTIA_GetConsortiaBossListOk, callback<&parse_CONSORTIA_GetConsortiaBossListOk>()},
             {CONSORTIA_CheckConsortiaBossOk, callback<&parse_CONSORTIA_CheckConsortiaBossOk>()},
             {CONSORTIA_SubmitBossHurtOk, callback<&checkBossAgain>()},
             {WARBOSS_SubmitWarBossHurtOk, callback<&checkBossAgain>()},
             {CONSORTIA_GetNewMemberStatusOk, callback<&parse_CONSORTIA_GetNewMemberStatusOk>()},
             {CONSORTIA_GetJoinConsortiaStatus, callback<&parse_CONSORTIA_GetJoinConsortiaStatus>()}});)
}  // namespace
