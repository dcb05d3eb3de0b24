/*
 * Builds the game's one shared state, GlobalData, and replaces it as a whole when unInit is
 * called. Some of its tables are strict: they are made from the lists of names below, and reading
 * a name that isn't listed is an error, which brings misspelt keys to light. The lists give names
 * only, no values. newTaskGuideInfo makes a table of the same strict kind for its callers, apart
 * from the shared state.
 */
#include "Global/GlobalData.h"

namespace {

// Names of m_tSysSetUp. A new setting has to be entered here before code can read it. Being listed
// gives it no value, so readers choose their own default: the play-time rule takes an unset
// bNeedIndulge as true, while an unset m_bIsAudit counts as off.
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

// Names of m_tCountDown. nSkillTime, nWorldHornFreeCount and nWorldVoiceFreeCount are also among
// the settings, but the two tables are separate: setting one in m_tCountDown leaves its namesake
// in m_tSysSetUp as it is.
const std::vector<std::string_view> countDowns{
    "nPlayerMobility",      "nPlayerEnergy",       "nFreeTicketLottery",
    "nChallengeCoolDown",   "nRefreshTDUltimate",  "nSkillTime",
    "nSkyBattleEnergyTime", "nWorldHornFreeCount", "nWorldVoiceFreeCount"};

// Names of m_tIsNew. chgNew reads a key before setting it, so a mark that is missing here fails
// there before the main menu is told to refresh.
const std::vector<std::string_view> redDots{"bNewMail",
                                            "bNewFriend",
                                            "bNewFriendApproval",
                                            "bNewFriendAccept",
                                            "bNewConsortia",
                                            "bNewConsortiaBoss",
                                            "bNewConsortiaMemberApproval",
                                            "bNewConsortiaWarBoss",
                                            "bNewDevil",
                                            "bNewSkillStudy",
                                            "bNewSkill",
                                            "bNewTD",
                                            "bNewArena",
                                            "bNewLottery",
                                            "bNewLoginReward",
                                            "bNewVipActivities",
                                            "bNewVip",
                                            "bNewActivitiesAll",
                                            "tNewActivities",
                                            "bNewAward",
                                            "bNewBadgesAll",
                                            "tNewBadgeList",
                                            "bNewShowComment",
                                            "bNewShowFirstCharge",
                                            "bNewMonth",
                                            "bNewOpenFund",
                                            "bNewWishingWell",
                                            "bNewTreasure",
                                            "bNewFashion",
                                            "bNewChat",
                                            "bNewWorldChat",
                                            "bNewGuildChat",
                                            "bNewPrivateChat",
                                            "bNewSystemNotice",
                                            "bNewTask",
                                            "bNewTaskNotice"};

// The members that a task guide may have. A guide that needs another one must have it listed here
// first.
const std::vector<std::string_view> guideMembers{
    "nType",     "nSubType",    "sNPCID",       "nChapterId",     "nPointsId",
    "nEliteId",  "bIsPoint",    "bAwardBox",    "nIsNeedFriend",  "nIsShowFightStronger",
    "nSkillId",  "nIsShowDrop", "nIsChangeGun", "nIsPowerShield", "bWeak",
    "nShopType", "nRankType",   "nEquipType",   "nLimitLevel",    "nUpgradeGuideType",
    "bPlay"};

}  // namespace

// This must stay below the lists. Objects of one source file are made from top to bottom, and the
// constructor reads the lists; placed above them it would run before they are filled.
GlobalDataTable GlobalData;

// The plain tables start empty but are never null after construction, so code can use them at
// once. The strict ones get their names here, and get them again whenever unInit makes fresh
// fields.
GlobalDataFields::GlobalDataFields()
    : m_tOtherPlayerList(make<Table>()),
      m_tOtherRobotPlayerList(make<Table>()),
      m_tOtherPlayerPetList(make<Table>()),
      m_tSysSetUp(make<StrictTable>(settings)),
      m_tExplainText(make<Table>()),
      m_tCountDown(make<StrictTable>(countDowns)),
      m_tIsNew(make<StrictTable>(redDots)) {}

GlobalDataFields::~GlobalDataFields() = default;

// Each call makes a new table, so one guide's members don't show up in another.
Ref<Table> newTaskGuideInfo() { return make<StrictTable>(guideMembers); }

void GlobalDataTable::unInit() {
  // What goes may still look at the fresh state.
  GlobalDataFields old = std::exchange(static_cast<GlobalDataFields&>(*this), {});
}
