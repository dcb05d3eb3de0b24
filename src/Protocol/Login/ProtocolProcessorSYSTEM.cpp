#include "Protocol/Login/ProtocolProcessorSYSTEM.h"

#include <algorithm>

#include "ClientData/Tables/ServerTables.h"
#include "ClientData/Tables/SkillProcess.h"
#include "ClientData/Tables/SuitTable.h"
#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Save/SaveFile.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/Text.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/SystemProcess.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/SocketConnect.h"
#include "SDK/BrimlowAppStoreProcess.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"
#include "platform/io/json.h"

namespace {

// Settings

/// Fields that GlobalData.m_tSysSetUp keeps under their own name.
constexpr std::string_view kept[] = {
    // stamina, vigour, skill and energy points
    "nMobilityTime", "nTotalMobility", "nTotalEnergy", "nSkillTime", "nTotalSkill", "nTotalEnergyPoint",
    // levels that open something, and prices
    "nRaidsLowLevel", "nRaidsHighLevel", "nRaidsCostTicket", "nPlayerLevelMin", "nCreateSpanAmount",
    "nConWarBossOpenLevel", "nVipMaxLevel", "nWorldHornFreeCount", "nWorldHornCostTicket",
    "nWorldVoiceFreeCount", "nWorldVoiceCostTicket",
    // battle
    "vsDevilMapName", "vsBossMapName", "vsTdMapName", "nDevilSubmitNum", "nNetSubmitNum", "vnCritRate",
    "vnAccurateRate", "vnCombatRate", "vnArenaRate", "nBioSkillCdTime", "vnGoldGuidePointId",
    "nTakeGunCombatRatio", "nGetMoveOkTime",
    // texts and pages
    "vsNumbers", "sDiscussUrl", "sCommentUrl", "sBulletinContent"};
/// And under another one.
constexpr ServerRows::Column renamed[] = {{"nVigourRecoveryTime", "nEnergyTime"},
                                          {"nEnergyTime", "nSkyBattleEnergyInterval"},
                                          {"nConBossOpenLevel", "nConsortiaBossOpenLevel"},
                                          {"nWorldChatLevel", "nWorldSoundLevel"},
                                          {"vnLevelSuppress", "vnLevelPress"},
                                          {"nGoldMonsterPointsId", "nBeginAppearGoldMonster"},
                                          {"sActvitiesLoadingBg", "sLoadingImagePath"},
                                          {"bIsNeedIndulge", "bNeedIndulge"},
                                          {"bIsAudit", "m_bIsAudit"}};

/// From this level on a feature stays closed for everybody.
constexpr double neverOpen = 900;

/// Payment by text message; off when the text is no JSON object.
void storeSmsSettings(const Value& text) {
  const Value settings = tryParseJson(text.textOr(""));
  constexpr ServerRows::Column columns[] = {{"openSMSCode", "nOpenSMSCode"},
                                            {"SMSTime", "nSMSTime"},
                                            {"SMSWeights", "nSMSWeights"},
                                            {"SMSGold", "nSMSGold"},
                                            {"SMSLockTime", "nSMSLockTime"}};
  for (const auto& [from, to] : columns)
    GlobalData.m_tSysSetUp->set(to, settings.isTable() ? settings[from].toNumber().numberOr(0) : 0);
}

/// How and at which level a feature opens: "openByLevel-1011" and "12".
void storeFeature(const std::string& feature, std::string_view how, const Value& level, bool inReview) {
  const size_t dash = how.find('-');
  const std::string_view flags = dash == how.npos ? "1010" : how.substr(dash + 1);
  auto isSet = [flags](size_t place) { return flags.size() > place && flags[place] == '1'; };

  MenuOpenType type{std::string(Util::trim(how.substr(0, dash))), isSet(0), isSet(1), isSet(2), isSet(3)};
  double opens = level.toNumber().numberOr(neverOpen);
  if (inReview && isSet(4)) {
    type.sOpenType = "openByLevel";
    type.bOpenOnlyByLevel = true;
    opens = std::max(opens, neverOpen);
  }
  GlobalData.m_tMenuOpenType[feature] = type;
  GlobalData.m_tMenuOpenLevel[feature] = opens;
}

/// The lists belong together entry by entry; what one of them lacks is left out.
void storeFeatures(const Table& message, bool inReview) {
  const Table& features = message["vsMenuOpenMark"].table();
  const Table& levels = message["vsMenuOpenLevel"].table();
  const Table& types = message["vsMenuOpenType"].table();
  const int count = std::min({features.length(), levels.length(), types.length()});
  for (int i = 1; i <= count; ++i) storeFeature(features[i].toText(), types[i].text(), levels[i], inReview);
}

void storeDifficulties(const std::string& mode, const Value& levels) {
  constexpr const char* difficulties[] = {"nomal", "hard", "incubus", "hell"};
  for (int i = 0; i < 4; ++i)
    if (const Value& level = levels[i + 1]; level.isNumber())
      GlobalData.m_tMenuOpenLevel[mode + difficulties[i]] = level.number();
}

// Tables

void updateLocalPush(const Value& rows, const std::string& updateTime) {
  constexpr ServerRows::Column columns[] = {
      {"id", "m_nPushSerial"},           {"content", "m_sPushBody"},
      {"pushType", "m_sPushType"},       {"pushTime", "m_sPushTime"},
      {"pushWeekDay", "m_nPushWeekday"}, {"startDate", "m_sPushTimeBeginData"},
      {"endDate", "m_sPushTimeEndData"}};
  auto list = make<Table>();
  for (const Value& row : ServerRows::check(rows).items()) {
    Ref<Table> reminder = ServerRows::renamed(row.table(), columns);
    for (const char* date : {"m_sPushTimeBeginData", "m_sPushTimeEndData"})
      if (!reminder->has(date)) reminder->set(date, "");
    list->append(reminder);
  }
  SystemProcess::writeLocalPushFile(table({{"m_sServerDate", updateTime}, {"m_tLocalPushList", list}}));
}

void updateVipPrivileges(const Value& rows, const std::string& updateTime) {
  constexpr ServerRows::Column columns[] = {{"vptId", "m_nVptId"},
                                            {"vipType", "m_nVipType"},
                                            {"messageTipsFinal", "m_sMessageTipsFinal"},
                                            {"messageTips", "m_sMessageTips"},
                                            {"vipLevelShow", "m_nVipLevelShow"},
                                            {"messageShow", "m_sMessageShow"},
                                            {"vipLevelNeed", "m_nVipLevelNeed"},
                                            {"funcValue", "m_nFuncValue"},
                                            {"defaultValue", "m_nDefaultValue"}};
  auto list = make<Table>();
  for (const Value& row : ServerRows::check(rows).items())
    list->append(ServerRows::renamed(row.table(), columns));
  VipProcess::writeVipPrivilageMaxFile(table({{"m_tVipPrivilegesMaxList", list}}), updateTime);
}

/// Who takes each type of table.
using Taker = void (*)(const Value& rows, const std::string& updateTime);
constexpr Taker takers[] = {BattleUtil::updateGunFeatures,
                            BattleUtil::updateBulletGroups,
                            BattleUtil::updateBullets,
                            BattleUtil::UpdateNpcPropertyConfig,
                            BattleUtil::UpdateNpcTemplateConfig,
                            BattleUtil::UpdateNpcExParamConfig,
                            SkillProcess::_fillTheSkillData,
                            SkillProcess::updateBufferList,
                            updateLocalPush,
                            PlayerProcess::updateSuitInfo,
                            BattleUtil::writeBarrageTable,
                            updateVipPrivileges,
                            BattleUtil::writetMineEnemyTable};

/// Only a table that is in its place counts as ready.
void takeTable(int type, const Table& reply) {
  if (type < 1 || type > static_cast<int>(std::size(takers))) return;
  const Value& data = reply["vbyJsonData"];
  check(data.isBytes(), "the server sent no table of type " + std::to_string(type));
  takers[type - 1](tryParseJson(HXFileUtil::inflateAndDeCryptString(data.byteView()).value_or("")),
                   reply["sLastUpdateTime"].toText());
  TableSync::setReady(static_cast<TableSync::Flag>(type));
}

// Handlers

namespace Define = ProtocolDefine;
namespace Processor = ProtocolProcessorSYSTEM;

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "SYSTEM",
            {{Define::SYSTEM_GetIslandStateOk, callback<&Processor::parse_SYSTEM_GetIslandStateOk>()},
             {Define::SYSTEM_GetResourceOk, callback<&Processor::parse_SYSTEM_GetResourceOk>()},
             {Define::SYSTEM_ShowMessageOk, callback<&Processor::parse_SYSTEM_ShowMessageOk>()},
             {Define::SYSTEM_GetMachineScreenFixOk,
              callback<&Processor::parse_SYSTEM_GetMachineScreenFixOk>()},
             {Define::SYSTEM_SendMaintenance, callback<&Processor::parse_SYSTEM_SendMaintenance>()}});)

}  // namespace

void ProtocolProcessorSYSTEM::parse_SYSTEM_GetIslandStateOk(const Table& settings) {
  Table& own = *GlobalData.m_tSysSetUp;
  for (std::string_view field : kept) own.set(field, settings[field]);
  for (const auto& [from, to] : renamed) own.set(to, settings[from]);
  if (!Config::getTestInfo("ShowIsAudit").isNil()) own.set("m_bIsAudit", Config::isTestOn("ShowIsAudit"));
  storeSmsSettings(settings["sSmsJson"]);

  storeFeatures(settings, own["m_bIsAudit"].truthy());
  storeDifficulties("TDChallengeEndless_", settings["vnEndlessPointsLevel"]);
  storeDifficulties("TDChallengeDekaron_", settings["vnDodgePointsLevel"]);
  GlobalData.m_tMenuOpenStatus["ShowComment"] = !settings["sCommentUrl"].textOr("").empty();
  GlobalData.m_tMenuOpenStatus["ShopActivity"] = settings["bActvitiesShopOpen"].truthy();

  GlobalData.m_tResourceUpdateTime.clear();
  if (const Table* times = settings["vsResourceUpdateTime"].tableOrNull())
    for (const Value& time : times->items()) GlobalData.m_tResourceUpdateTime.push_back(time.toText());

  GlobalData.m_bBrimlowAppstoreShowIAd = settings["bIsShowAd"].truthy();
  GlobalData.m_sSendJiFenQiangURL = settings["sSendAdUrl"].textOr("");
  if (GlobalData.m_bIsAppstoeSDK) BrimlowAppStoreProcess::sendJiFenQiangToserver();
  TableSync::setReady(TableSync::bSYSTEM_GetIslandState);
}

void ProtocolProcessorSYSTEM::parse_SYSTEM_GetResourceOk(const Table& reply) {
  guarded([&] { takeTable(reply["nResourceType"].integer(), reply); });
  SocketConnect::doHandshake();
}

void ProtocolProcessorSYSTEM::parse_SYSTEM_ShowMessageOk(const Table& notice) {
  Tips::tellOnTop(notice["sMessage"].text());
}

/// For what scales the screen outside the game's logic.
void ProtocolProcessorSYSTEM::parse_SYSTEM_GetMachineScreenFixOk(const Table& reply) {
  const std::string scale = toJson(table({{"fixedScale", reply["nScreenFix"].toText()}}));
  Util::writeStringToFile(scale, "screenfixed.bin", "zorQuel");
}

void ProtocolProcessorSYSTEM::parse_SYSTEM_SendMaintenance(const Table& notice) {
  GlobalData.m_nServRepairReConnect = static_cast<double>(Clock::seconds()) + notice["nTime"].number();
}
