#include "Global/State/GlobalData.h"

#include "Global/State/SkillBuffRows.h"
#include "core/error.h"

namespace {

const std::vector<std::string_view> settings{
    // stamina, vigour, skill and energy points: seconds until the next one, and caps
    "nMobilityTime", "nTotalMobility", "nEnergyTime", "nTotalEnergy", "nEnergyRecoveryOnce", "nSkillTime",
    "nTotalSkill", "nSkyBattleEnergyInterval", "nTotalEnergyPoint",
    // levels that open something, and prices
    "nRaidsLowLevel", "nRaidsHighLevel", "nRaidsCostTicket", "nPlayerLevelMin", "nCreateSpanAmount",
    "nConsortiaBossOpenLevel", "nConWarBossOpenLevel", "nVipMaxLevel", "nWorldSoundLevel",
    "nWorldHornFreeCount", "nWorldHornCostTicket", "nWorldVoiceFreeCount", "nWorldVoiceCostTicket",
    "nItemGemstoneMaxLevel",
    // battle
    "vsDevilMapName", "vsBossMapName", "vsTdMapName", "nDevilSubmitNum", "nNetSubmitNum", "vnCritRate",
    "vnAccurateRate", "vnCombatRate", "vnArenaRate", "vnLevelPress", "nBioSkillCdTime", "vnGoldGuidePointId",
    "nBeginAppearGoldMonster", "nTakeGunCombatRatio", "nGetMoveOkTime",
    // payment by text message
    "nOpenSMSCode", "nSMSTime", "nSMSWeights", "nSMSGold", "nSMSLockTime",
    // texts, pages and switches
    "vsNumbers", "sDiscussUrl", "sCommentUrl", "sBulletinContent", "sLoadingImagePath", "vsMoneyScript",
    "bNeedIndulge", "m_bIsAudit", "nCurVipActivities"};

const std::vector<std::string_view> countDowns{
    "nPlayerMobility",      "nPlayerEnergy",       "nFreeTicketLottery",
    "nChallengeCoolDown",   "nRefreshTDUltimate",  "nSkillTime",
    "nSkyBattleEnergyTime", "nWorldHornFreeCount", "nWorldVoiceFreeCount"};

const std::vector<std::string_view> redDots{
    // friends, guild, chat
    "bNewMail", "bNewFriend", "bNewFriendApproval", "bNewFriendAccept", "bNewConsortia", "bNewConsortiaBoss",
    "bNewConsortiaMemberApproval", "bNewConsortiaWarBoss", "bNewChat", "bNewWorldChat", "bNewGuildChat",
    "bNewPrivateChat", "bNewSystemNotice",
    // battles, skills, tasks
    "bNewDevil", "bNewTD", "bNewArena", "bNewTreasure", "bNewSkillStudy", "bNewSkill", "bNewTask",
    "bNewTaskNotice",
    // rewards; the two tables say which
    "bNewLottery", "bNewLoginReward", "bNewVipActivities", "bNewVip", "bNewActivitiesAll", "tNewActivities",
    "bNewAward", "bNewBadgesAll", "tNewBadgeList", "bNewShowComment", "bNewShowFirstCharge", "bNewMonth",
    "bNewOpenFund", "bNewWishingWell", "bNewFashion"};

const std::vector<std::string_view> guideMembers{
    // which target of which task it serves; nil for a guide of something else
    "nTaskId", "nTarget",
    // where the guide leads
    "nType", "nSubType", "sNPCID", "nChapterId", "nPointsId", "nEliteId", "nShopType", "nRankType",
    "nEquipType", "nLimitLevel", "nUpgradeGuideType",
    // what it shows on the way
    "bIsPoint", "bAwardBox", "bWeak", "bPlay", "nIsNeedFriend", "nSkillId", "nIsShowDrop", "nIsChangeGun",
    "nIsPowerShield", "nIsShowFightStronger"};

}  // namespace

GlobalDataTable GlobalData;

bool GlobalDataTable::isOpen(std::string_view feature) const {
  const auto status = m_tMenuOpenStatus.find(feature);
  return status != m_tMenuOpenStatus.end() && status->second;
}

Record* findPlayerRecord(std::string_view name) { return getByQuick(GlobalData.m_tPlayerInfo.get(), name); }
Table* findPlayerList(std::string_view name) { return getListByQuick(GlobalData.m_tPlayerInfo.get(), name); }

Record& playerRecord(std::string_view name) {
  Record* found = findPlayerRecord(name);
  if (!found) fail("the player has no " + std::string(name) + " yet");
  return *found;
}

GlobalDataFields::GlobalDataFields()
    : m_tOtherPlayerPetList(make<Table>()),
      m_tSysSetUp(make<StrictTable>(settings)),
      m_tExplainText(make<Table>()),
      m_tCountDown(make<StrictTable>(countDowns)),
      m_tIsNew(make<StrictTable>(redDots)),
      m_tLastChatPlayerList(make<Table>()) {}

GlobalDataFields::~GlobalDataFields() = default;

Ref<Table> newTaskGuideInfo() { return make<StrictTable>(guideMembers); }

void GlobalDataTable::unInit() {
  // What goes may still look at the fresh state.
  GlobalDataFields old = std::exchange(static_cast<GlobalDataFields&>(*this), {});
}
