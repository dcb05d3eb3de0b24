/*
 * Turns an entry of a guide script into a walk, a tutorial step or an open window, in two stages.
 * doWhat checks the entry and fills a new GlobalData.m_tTaskGuideInfo; doGuide then reads that
 * table and branches on nType. doTask chooses the way by the task's status, while doChkGuideScript
 * starts from a bare script. Asking about an entry through doWhat therefore replaces the current
 * guide, unless the caller puts the old one back as canRunGuideScript does. Forced steps and
 * windows take their rules from the tables lessons and destinations, looked up by nSubType.
 */
#include "UI/Task/TaskGuide.h"

#include <algorithm>

#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/TownScene.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/View/Tips.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Stages/MapProcess.h"
#include "UI/Consortia/WndConsortiaBoss.h"
#include "UI/Devil/WndDevilPanel.h"
#include "UI/Feature/OpenFeature.h"
#include "UI/PopUp.h"
#include "UI/Stages/StageView.h"
#include "UI/Teach/CellTeach.h"
#include "UI/TownHud/CellMainMenu.h"
#include "core/registry.h"
#include "platform/io/json.h"

namespace {
using namespace GlobalDefine;

OFFER(TaskProcess, doGuide, doChkGuideScript)

enum GuideType { toNpc = 0, toStage = 1, forced = 3, devilList = 6, guildBoss = 7, toWindow = 9 };
/// The sub-types with rules of their own. Forced steps and windows share the numbers.
enum SubType {
  skill = 5,
  lottery = 8,
  buyGold = 9,
  chapterMap = 10,
  elite = 12,
  buyStamina = 16,
  stronger = 17,
  shop = 18,
  ranking = 23,
  vipShop = 25,
  timedShop = 28,
  equipment = 41,
  // The two forced walks have no row in lessons; teach handles them before it searches that table.
  forcedToNpc = 91,
  forcedToStage = 92,
  chapterChest = 95
};

// ---- the tables

/// A chain of forced steps.
struct Lesson {
  int subType;
  const char* step;
  /// A later step and what it gets: a member of the guide, else a menu key.
  const char *dataStep = nullptr, *member = nullptr, *menuKey = nullptr;
  // When true, teach calls CellMainMenu::keepPush(true) before the step opens.
  bool keepsMenu = true;
};
// A forced sub-type without a row here makes teach do nothing. The lottery row hands step "4-1"
// the text "Lottery", while the skill row hands "5-3" the guide's nSkillId.
constexpr Lesson lessons[] = {{93, "2-2"},
                              {94, "3-2"},
                              {6, "2-2"},
                              {35, "93-1"},
                              {3, "7-1"},
                              {31, "11-1"},
                              {4, "13-1"},
                              {skill, "5-2", "5-3", "nSkillId"},
                              {7, "8-2"},
                              {lottery, "4-0", "4-1", nullptr, "Lottery"},
                              {buyGold, "12-1"},
                              {11, "32-2"},
                              {elite, "66-1", "66-2", "nEliteId"},
                              {13, "33-2"},
                              {14, "6-0", "6-1", nullptr, "LoginReward"},
                              {15, "55-1"},
                              {.subType = shop, .step = "18-1", .keepsMenu = false},
                              {.subType = 19, .step = "19-1", .keepsMenu = false},
                              {ranking, "23-1"},
                              {24, "24-1"},
                              {vipShop, "25-1"},
                              {26, "26-1"},
                              {27, "27-1"},
                              {timedShop, "28-1"},
                              {30, "30-2"},
                              {34, "34-2"},
                              {36, "36-1"},
                              {37, "15-1"},
                              {39, "39-0", "39-1", nullptr, "Roulette"},
                              {40, "40-1"},
                              {equipment, "41-1"}};

/// A window that a script opens.
struct Destination {
  int subType;
  std::string_view menuKey;       // of the feature that must be open
  std::string_view opener;        // empty: the game has no such window, or openWindow knows the way
  std::string_view awaited = {};  // a queue waits while this window is open
  const char* member = nullptr;   // of the guide: the opener's argument
};
// One row serves both the check in getWhickWndToOpen and the opening in openWindow, so the two
// can't disagree about a sub-type. An empty menuKey means no feature is required, except for shop,
// whose key comes from its tab.
constexpr Destination destinations[] = {
    {1, "Consortia", "WndConsortia:openWnd", "WndConsortia"},
    {2, "Devil", "WndDevilPanel:onOpenWnd", "WndDevilPanel"},
    {3, "TDChallenge", "WndTDChallengePanel:openTDChallengePanel", "WndTDChallengePanel"},
    {4, "Arena", "WndArena:onOpenWndArena", "WndArena"},
    {skill, "Skill", "WndSkillPanel:onOpenWnd", "WndSkillPanel"},
    {6, "Pack", "WndPlayerInformation:openPackWnd", "WndPlayerInformation"},
    {7, "Friend", "WndFriends:onOpenWnd", "WndFriends"},
    {lottery, "Lottery", ""},
    {buyGold, "Gold", "", "CellBuyGold"},
    {chapterMap, "", "WndSection:onOpenWnd", "WndSection"},
    {11, "Gene", "WndGene:onOpenWnd", "WndGene"},
    {elite, "Elite", "WndElite:onOpenWndElite", "WndElite", "nEliteId"},
    {13, "Gem", "WndGem:onOpenWnd", "WndGem"},
    {14, "LoginReward", "WndLoginReward:onOpenWndLoginReward", "WndLoginReward"},
    {15, "Task", "WndTaskList:openWnd", "WndTaskList"},
    {buyStamina, "", "", "CellBuyEnargy"},
    {stronger, "", "WndUpgradeGuide:onOpenWnd", "WndUpgradeGuide"},
    {shop, "", "WndAllShop:onOpenWnd", "WndAllShop", "nShopType"},
    {19, "Biobase", "WndBiobase:openWnd", "WndBiobase"},
    {20, "", "WndVipRecharge:openWndCurVip", "WndVipRecharge"},
    {21, "EquipUpLevel", "WndDecomEquipment:openWnd", "WndDecomEquipment"},
    {22, "", "WndPay:onOpenWnd", "WndPay"},
    {ranking, "MainRank", ""},
    {24, "TDUltimate", "WndOpenLimitsMode:onOpenWnd", "WndOpenLimitsMode"},
    {vipShop, "ShopVip", "WndAllShop:onOpenWnd", "", "nShopType"},
    {26, "Pet", "WndMainPet:onOpenWnd", "WndMainPet"},
    {timedShop, "ShopTimeLimit", "WndAllShop:onOpenWnd", "", "nShopType"},
    {31, "", "CellHeadAndTaskBtn:onCurGuildTask", "WndTaskGuide"},
    {34, "Treasure", "WndTreasure:onOpenWnd", "WndTreasure"},
    {36, "Badge", "WndBadgeInfo:onOpenWnd", "WndBadgeInfo"},
    {38, "", "WndArenaMain:onOpenWnd"},
    {39, "Roulette", ""},
    {40, "Vehicle", "WndVehicle:onOpenWnd"},
    {equipment, "EquipUpLevel", "WndEquipment:onOpenWnd", "", "nEquipType"},
    {chapterChest, "", "WndSection:onOpenWnd", "WndSection"}};

/// The feature that each tab of the shop belongs to.
constexpr std::string_view shopFeatures[] = {"ShopActivity", "ShopVip", "Consortia",         "TDUltimate",
                                             "Biobase",      "Arena",   "ArenaCrossServers", "ShopTimeLimit"};

template <class Row, size_t count>
const Row* rowOf(const Row (&rows)[count], const Value& subType) {
  const Row* row = std::ranges::find_if(rows, [&](const Row& each) { return subType == each.subType; });
  return row == std::end(rows) ? nullptr : row;
}

// ---- taking an entry

Table& beginGuide(const Value& type) {
  // Installs a new table instead of emptying the old one. So no field of the previous guide leaks
  // into this one, and a Ref to the old table keeps its content.
  GlobalData.m_tTaskGuideInfo = newTaskGuideInfo();
  GlobalData.m_tTaskGuideInfo->set("nType", type);
  return *GlobalData.m_tTaskGuideInfo;
}

// Is false as well when no town is on the screen, so the NPC then counts as being elsewhere.
bool isInThisTown(std::string_view npcCode) {
  const TownScene* town = TownScene::current();
  return town && TaskProcess::townOf(npcCode) == std::to_string(town->townId());
}

void takeNpc(Table& guide, const std::string& npcCode) {
  guide.set("sNPCID", npcCode);
  // Only an NPC of another town gets a chapter, which is the number of his town; forceToNpc passes
  // it on for the step on the big map.
  if (!isInThisTown(npcCode)) guide.set("nChapterId", Value(TaskProcess::townOf(npcCode)).toNumber());
}

void takeStage(Table& guide, const Table& entry) {
  for (auto [field, member] : {std::pair("chapterId", "nChapterId"),
                               {"pointsId", "nPointsId"},
                               {"isShowFightStronger", "nIsShowFightStronger"},
                               {"skillId", "nSkillId"},
                               {"isShowDrop", "nIsShowDrop"},
                               {"isChangeGun", "nIsChangeGun"},
                               {"isPowerShield", "nIsPowerShield"}})
    guide.set(member, entry[field].toNumber());
  if (entry["awardBox"] == 1) guide.set("bAwardBox", true);
  // While the feature Friend is closed the guide asks for no friend, whatever the entry says.
  guide.set("nIsNeedFriend", GlobalData.isOpen("Friend") ? entry["isNeedFriend"].toNumber() : Value(0));
}

/// What forced steps and windows have in common.
void takeSubType(Table& guide, const Table& entry) {
  const Value& subType = entry["subType"];
  guide.set("nSubType", subType);
  if (subType == elite) guide.set("nEliteId", entry["bossId"]);
  if (subType == shop) guide.set("nShopType", entry["shopType"]);
  // These two shops have fixed tabs, so an entry's own shopType counts only for the sub-type shop.
  if (subType == vipShop) guide.set("nShopType", ShopType::VIPSHOPS);
  if (subType == timedShop) guide.set("nShopType", ShopType::THRIFTSHOPS);
  if (subType == equipment) guide.set("nEquipType", entry["equipType"]);
}

void takeForced(Table& guide, const Table& entry) {
  takeSubType(guide, entry);
  // Any value but 0 and 1, a missing one included, leaves bWeak as newTaskGuideInfo made it.
  if (entry["bWeak"] == 0 || entry["bWeak"] == 1) guide.set("bWeak", entry["bWeak"] == 1);
  const Value& subType = entry["subType"];
  if (subType == forcedToNpc) takeNpc(guide, entry["NPCId"].textOr(""));
  if (subType == forcedToStage) takeStage(guide, entry);
  if (subType == skill) guide.set("nSkillId", entry["skillId"]);
  if (subType == ranking) guide.set("nRankType", entry["rankType"]);
}

void takeWindow(Table& guide, const Table& entry) {
  takeSubType(guide, entry);
  const Value& subType = entry["subType"];
  // Without a pointsId the map is opened for no particular stage, and the entry's chapterId is
  // ignored too.
  if (subType == chapterMap && entry.has("pointsId")) {
    guide.set("nChapterId", entry["chapterId"]);
    guide.set("nPointsId", entry["pointsId"]);
  } else if (subType == stronger) {
    guide.set("nLimitLevel", entry["limitLevel"]);
    guide.set("nUpgradeGuideType", entry["upgradeGuideType"]);
  } else if (subType == chapterChest) {
    guide.set("nChapterId", entry["chapterId"].toNumber());
  }
}

// Covers both ways of being sent to an NPC, the plain walk and the forced one; isNextTargetAnNpc
// relies on this.
bool leadsToNpc(const Table& guide) {
  return guide["nType"] == toNpc || (guide["nType"] == forced && guide["nSubType"] == forcedToNpc);
}

// ---- carrying it out

void walkTo(std::string_view npcCode) {
  TownScene* town = TownScene::current();
  Soldier* role = SpriteManage::getRole();
  if (!town || !role) return;
  GlobalData.m_bTaskGuide = true;
  role->setShowAutoRoute(true);  // first: a walk that is over at once takes the label away
  town->goToNpc(npcCode);
}

void walkToPortal(bool toOtherTowns) {
  TownScene* town = TownScene::current();
  if (!town) return;
  // The portals are addressed like NPCs, by town number and suffix: in town 3 the way to other
  // towns is "3_99" and the way to the stages "3_98".
  walkTo(std::to_string(town->townId()) + (toOtherTowns ? "_99" : "_98"));
  town->armPortal(toOtherTowns);
}

/// Gives whether the NPC is in this town; to any other the way leads through the big map.
bool walkToNpc(const Table& guide) {
  const std::string npcCode = guide["sNPCID"].textOr("");
  const bool isHere = isInThisTown(npcCode);
  isHere ? walkTo(npcCode) : walkToPortal(true);
  return isHere;
}

void forceToNpc(const Table& guide) {
  // The walk starts before the step opens, since its result chooses the step. Another town needs
  // "91-1", with the chapter that takeNpc stored by the same test of the town.
  if (walkToNpc(guide))
    CellTeach::openWnd("1-2", nil, guide["bWeak"]);
  else
    CellTeach::openWnd("91-1", table({{"91-2", guide["nChapterId"]}}), guide["bWeak"]);
}

void forceToStage(const Table& guide) {
  const Value &chapter = guide["nChapterId"], &stage = guide["nPointsId"];
  // The table holds data for later steps of the chain, keyed by step. For chapter 2 and stage 10,
  // "92-2" gets the list 2, 10, and "92-11" gets the same with bAwardBox as a third item.
  CellTeach::openWnd("92-1",
                     table({{"92-2", list({chapter, stage})},
                            {"92-4", guide["nIsNeedFriend"]},
                            {"92-11", list({chapter, stage, guide["bAwardBox"]})}}),
                     guide["bWeak"]);
  walkToPortal(false);
}

void teach(const Table& guide) {
  if (guide["nSubType"] == forcedToNpc) return forceToNpc(guide);
  if (guide["nSubType"] == forcedToStage) return forceToStage(guide);
  const Lesson* lesson = rowOf(lessons, guide["nSubType"]);
  if (!lesson) return;
  if (lesson->keepsMenu) CellMainMenu::keepPush(true);
  // Stays nil for a lesson without a dataStep. Otherwise it is a table with one entry, whose value
  // is read from the guide if the row names a member, else is the row's menu key.
  Value data;
  if (lesson->dataStep)
    data = table({{lesson->dataStep, lesson->member ? guide[lesson->member] : Value(lesson->menuKey)}});
  const Value& tab = guide["nEquipType"];
  // takeSubType copies nEquipType from the entry for equipment alone. There tab 2 starts at
  // "41-11" and tab 3 at "41-21"; other tabs keep the "41-1" of the row.
  CellTeach::openWnd(tab == 2 ? "41-11" : tab == 3 ? "41-21" : lesson->step, data, guide["bWeak"]);
}

/// Below the guide's level the player is sent to his other tasks, not to the ways of growing stronger.
bool hasTasksToDoFirst(const Table& guide) {
  const auto isAnother = [&](const Ref<Record>& task) {
    return TaskProcess::isAnotherToDo(*task, guide["nTaskId"]);
  };
  // All three conditions must hold. A guide without a numeric nLimitLevel counts as limit 0, so it
  // doesn't hold the player back; with limit 15, a player of level 12 goes on to the checks of his
  // tasks.
  return ThePlayer::level() < guide["nLimitLevel"].toNumber().numberOr(0) &&
         TaskProcess::isOtherTaskByType(TaskType::MAINLINE) &&
         std::ranges::any_of(TaskProcess::heldTasks(), isAnother);
}

void openWindow(const Table& guide) {
  const Destination* window = rowOf(destinations, guide["nSubType"]);
  if (!window) return;
  const int subType = window->subType;
  // Has to come before the general opening below, because it replaces the window of this sub-type
  // by a tutorial step.
  if (subType == stronger && hasTasksToDoFirst(guide))
    return CellTeach::openWnd("55-5", table({{"55-6", guide["nTaskId"]}}));
  // Buying gold and stamina go through VipProcess, as their rows name no opener.
  if (subType == buyGold) return VipProcess::doWndBuyGoldOrEnargy(VipProcess::ShopItem::Gold);
  if (subType == buyStamina) return VipProcess::doWndBuyGoldOrEnargy(VipProcess::ShopItem::Stamina);
  if (subType == lottery) GlobalFunc::clearAllWnd();
  // Both sub-types that open the chapter map mark a guide as running before the map opens, as
  // walkTo does for a walk.
  if (subType == chapterMap || subType == chapterChest) GlobalData.m_bTaskGuide = true;
  if (subType == chapterChest) CellTeach::openWnd("95-0");
  const Value keepsPlace = subType == chapterMap ? Value(true) : nil;
  // The opener gets a single argument: the guide's member if the row names one, true for the
  // chapter map, nil for the others.
  openFeature(window->opener, window->member ? guide[window->member] : keepsPlace);
}

void enqueue(std::string name, Callback work) {
  GlobalFuncOrder::insertRecordSpecial({.sName = std::move(name), .work = std::move(work)});
  GlobalFuncOrder::startRecordSpecial();
}

// A queued doGuide reads the current guide when its turn comes, not the one present now. If
// another entry is taken in the meantime, that one is carried out.
void runGuide(bool behindPopUps) {
  if (!behindPopUps) return TaskProcess::doGuide();
  enqueue("TaskProcess.doGuide", callback<&TaskProcess::doGuide>());
}

void tellNotOpen(const std::string& what) { Tips::notice(LangMgr::format("STRONGER_NORIGHT", what)); }

// ---- what a task needs

/// Opens a feature that a task brings. Gives whether the menu is going to announce it.
bool openFeatureOfTask(const std::string& marked) {
  const bool isEvent = marked == "Fashion" || marked == "RechargeWelfare";
  const std::string key = CellMainMenu::chkKeyIsChg(marked).textOr("");
  // The two event features also need their own switch, the name with "Tmp" added: "Fashion" opens
  // only while "FashionTmp" is open.
  if (key.empty() || (isEvent && !GlobalData.isOpen(marked + "Tmp"))) return false;
  // Must be read before the next line marks the key as open. Afterwards a name with "<RE>" would
  // count as opened again even on its first time.
  const bool again = marked.find("<RE>") != marked.npos && GlobalData.isOpen(key);
  GlobalData.m_tMenuOpenStatus[key] = true;
  // A button is due only if the menu has a place for the key and no button stands there yet.
  // Without one, and without a repeat, the feature is open all the same but nothing is announced.
  const bool getsButton = CellMainMenu::hasPlaceFor(key) && CellMainMenu::getPositionByKeyOut(key).isNil();
  if (!again && !getsButton) return false;
  // key and again are captured by value, since the work may run after this function has returned.
  enqueue("CellMainMenu:openNewMenu", callback([key, again] {
            CellMainMenu::openNewMenu(*list({"ByKey", nil, key, again ? Value(true) : nil}));
          }));
  return true;
}

void workOn(const Record& task) {
  bool isAnnouncing = false;
  // Features are opened before the script is checked, so that doWhat finds open what this very
  // task brings. The |= lets each key be handled even after one has already been announced.
  for (const std::string& key : Util::Split(task.get("TaskOpenFunction").textOr(""), "|"))
    isAnnouncing |= openFeatureOfTask(key);
  const std::string script = TaskProcess::scriptOf(task);
  if (!tryParseJson(script).isTable()) return;  // a task without a guide
  const int target = TaskProcess::getNotFinishIndex(task).first;
  if (const auto missing = TaskProcess::doWhat(script, target)) return tellNotOpen(*missing);
  // Only after doWhat, which replaces the whole table. isGuideFulfilled later compares these two
  // fields with the state of the task.
  GlobalData.m_tTaskGuideInfo->set("nTaskId", task.get("TaskId"));
  GlobalData.m_tTaskGuideInfo->set("nTarget", target);
  // With an announcement pending the guide queues behind it; otherwise it starts at once.
  runGuide(isAnnouncing);
}

void leadToNpc(const Value& npcCode, bool isForced) {
  // Builds the guide directly, without a script, because the NPC who offers or takes a task is
  // named by the task itself.
  Table& guide = beginGuide(isForced ? forced : toNpc);
  if (isForced) guide.set("nSubType", forcedToNpc);
  takeNpc(guide, npcCode.textOr(""));
  TaskProcess::doGuide();
}

bool hasReached(int chapterId, int stageId) {
  const Record& map = playerRecord("MapSectionData");
  // Pairs compare by chapter first, then by stage. With 3, 2 reached, the stage 2, 10 counts as
  // reached and 3, 5 doesn't.
  const std::pair wanted(chapterId, stageId),
      reached(map.get("MapCurSection").integerOr(0), map.get("MapCurPoint").integerOr(0));
  if (wanted != reached) return wanted < reached;
  // The player stands exactly at the wanted stage, which may open a chapter he can't enter yet:
  // the chapter must be shown and his level high enough.
  const Record* chapter = MapProcess::getSection(chapterId);
  return chapter && chapter->get("IsShow").truthy() &&
         chapter->get("NeedLevel").integerOr(0) <= ThePlayer::level();
}

/// The stage that a guide shows on the chapter map, as "2-10", if the player hasn't come so far.
std::optional<std::string> stageOutOfReach(const Table& guide) {
  const Value chapter = guide["nChapterId"].toNumber(), stage = guide["nPointsId"].toNumber();
  // The nil checks stand before hasReached because integer() is called on both values there.
  // Guides of other kinds, or without a stage, are never held back here.
  if (guide["nType"] != toWindow || guide["nSubType"] != chapterMap || chapter.isNil() || stage.isNil() ||
      hasReached(chapter.integer(), stage.integer()))
    return {};
  return chapter.toText() + "-" + std::to_string(StageView::numberInChapter(stage.integer()));
}

/// Takes a script's first entry as the current guide. Gives what is missing, if it can't be run yet.
std::optional<std::string> takeIfOpen(std::string_view script) {
  // doWhat must run first, as stageOutOfReach reads the guide that it has just filled. With
  // something missing, that second check is skipped.
  const auto missing = TaskProcess::doWhat(script);
  return missing ? missing : stageOutOfReach(*GlobalData.m_tTaskGuideInfo);
}
}  // namespace

std::optional<TaskProcess::NeededFeature> TaskProcess::getWhickWndToOpen(const Table& entry) {
  const Destination* window = rowOf(destinations, entry["subType"]);
  if (!window) return {};
  std::string key(window->menuKey);
  // The shopType is an index into shopFeatures: 2 requires "Consortia". A type outside the table
  // leaves the key empty, and then no feature is required.
  for (int tab = 0; window->subType == shop && tab < std::ssize(shopFeatures); ++tab)
    if (entry["shopType"] == tab) key = shopFeatures[tab];
  if (key.empty()) return {};
  // Sub-types that open WndAllShop are all named as the shop, though the key still tells which
  // feature must be open.
  return NeededFeature{key, LangMgr::wndName(window->opener.starts_with("WndAllShop") ? "Shop" : key)};
}

std::optional<std::string> TaskProcess::doWhat(std::string_view script, int index) {
  const Ref<Table> entry = entryOf(script, index);
  const Value type = entry ? entry->get("type") : nil;
  const bool walks = type == toNpc || (type == forced && entry->get("subType") == forcedToNpc);
  // Returns before beginGuide, so an absent entry, or a walk without an NPC's code, leaves the
  // current guide as it was.
  if (!entry || (walks && !entry->get("NPCId").isText()))
    return "not find when nIndex =" + std::to_string(index);

  Table& guide = beginGuide(type);
  if (type == toNpc) {
    takeNpc(guide, entry->get("NPCId").toText());
  } else if (type == toStage) {
    takeStage(guide, *entry);
    if (entry->get("isPoint").toNumber() == 1) guide.set("bIsPoint", true);
  } else if (type == forced) {
    takeForced(guide, *entry);
  } else if (type == toWindow) {
    // The old guide is already replaced here. When the feature is closed, the new one stays
    // current with its type but without the fields of takeWindow, so callers must look at the
    // result before they run it.
    if (auto needed = getWhickWndToOpen(*entry); needed && !GlobalData.isOpen(needed->menuKey))
      return needed->name;
    takeWindow(guide, *entry);
  }
  return {};
}

void TaskProcess::doGuide() {
  // Holds a reference of its own, so the table outlives a step below that makes another guide
  // current.
  const Ref<Table> guide = GlobalData.m_tTaskGuideInfo;
  if (!guide) return;
  if (Soldier* role = SpriteManage::getRole()) role->stand();  // a map must not open over what comes now
  const Value& type = guide->get("nType");
  if (type == toNpc) walkToNpc(*guide);
  // The pointing step opens before the walk to the portal begins.
  if (type == toStage && guide->get("bIsPoint").truthy()) CellTeach::openWnd("1-4");
  if (type == toStage) walkToPortal(false);
  if (type == forced) teach(*guide);
  if (type == devilList) WndDevilPanel::onOpenWnd();
  if (type == guildBoss) WndConsortiaBoss::openWnd();
  if (type == toWindow) openWindow(*guide);
}

bool TaskProcess::isGuideFulfilled() {
  const Ref<Table>& guide = GlobalData.m_tTaskGuideInfo;
  if (!guide || guide->get("nTaskId").isNil()) return false;
  const Record* task = getTaskById(guide->get("nTaskId"));
  // A task that is no longer held counts as met. Otherwise the guide is met once the first open
  // target has moved on, say from 1 to 2.
  return !task || guide->get("nTarget") != getNotFinishIndex(*task).first;
}

void TaskProcess::stopGuide() {
  // The guide's table stays in place; only the mark of a running guide is taken back.
  GlobalData.m_bTaskGuide = false;
  GlobalFunc::clearAllWnd();
}

Callback TaskProcess::getExistCondition() {
  const Ref<Table>& guide = GlobalData.m_tTaskGuideInfo;
  const Destination* window =
      guide && guide->get("nType") == toWindow ? rowOf(destinations, guide->get("nSubType")) : nullptr;
  // Without a window to wait for, the condition holds at once, so a queue isn't stopped by it.
  // This covers guides of other types and rows without an awaited window, such as lottery.
  if (!window || window->awaited.empty()) return callback([] { return true; });
  return waitForWindow(window->awaited).fChkFinish;
}

bool TaskProcess::doChkGuideScript(std::string_view script, bool bOpenNewMenu) {
  const std::optional<std::string> missing = takeIfOpen(script);
  // The text names either the closed feature or the stage that is out of reach, such as "2-10".
  missing ? tellNotOpen(*missing) : runGuide(bOpenNewMenu);
  return !missing;
}

bool TaskProcess::canRunGuideScript(std::string_view script) {
  // Keeping the reference is enough to undo the trial, because beginGuide puts a new table in
  // place and doesn't touch this one. It is put back whether or not the script can run.
  const Ref<Table> followed = GlobalData.m_tTaskGuideInfo;
  const bool isOpen = !takeIfOpen(script);
  GlobalData.m_tTaskGuideInfo = followed;
  return isOpen;
}

void TaskProcess::doTask(const Record* task) {
  if (!task) return;
  // A task with any other status is left alone. A finished one leads to the NPC who takes it, by a
  // forced step if isForceTeach says so.
  const Value& status = task->get("TaskStatus");
  if (status == TaskStatus::CANACCEPT)
    leadToNpc(task->get("ReceiveNpcCode"), false);
  else if (status == TaskStatus::ACCEPTED)
    workOn(*task);
  else if (status == TaskStatus::FINISHED)
    leadToNpc(task->get("SubmitNpcCode"), isForceTeach(*task));
}

void TaskProcess::handInOrFollow(const Record& task) { isFinished(task) ? commitTask(task) : doTask(&task); }

bool TaskProcess::isNextTargetAnNpc(const Record& task) {
  // The guide is read only if doWhat succeeded; after a failure it may still describe another
  // entry.
  return !doWhat(scriptOf(task), getNotFinishIndex(task).first) && leadsToNpc(*GlobalData.m_tTaskGuideInfo);
}

Record* TaskProcess::getComeToNpcTaskInfo(std::string_view npcCode) {
  // Finished tasks are in the list but get passed over. The order of the checks matters:
  // isNextTargetAnNpc fills the guide whose sNPCID is compared next. If no task fits, the guide of
  // the last one tried remains.
  for (const Ref<Record>& task : getTaskListByNpcId(npcCode, {.Accepted = true, .Finished = true}))
    if (task->get("TaskStatus") == TaskStatus::ACCEPTED && isNextTargetAnNpc(*task) &&
        GlobalData.m_tTaskGuideInfo->get("sNPCID") == npcCode)
      return task.get();
  return nullptr;
}

std::string TaskProcess::nextTargetText(const Record& task) {
  const auto targets = task.get("TaskTarget").itemsOrNone();
  if (targets.empty() || task.get("TaskStatus") == TaskStatus::CANACCEPT)
    return task.get("TaskDesc").textOr("");
  const int open = getNotFinishIndex(task).first;
  // Targets are counted from 1: open target 2 is targets[1]. With none open the last target is
  // shown, and back() has an element because an empty list has returned above.
  const Record& target = *Record::from(open > 0 ? targets[open - 1] : targets.back());
  return target.get("TargetText").textOr("") + " " + target.get("TargetValue").textOr("");
}

/// A finished goal task must be handed in before anything else goes on, which happens by itself with nobody
/// at the screen. A forced one is only pointed at.
void TaskProcess::queueTaskHints() {
  // The need is tested twice, now and again when the work runs, since the player may have dealt
  // with the task while the record waited behind a pop-up.
  const auto queue = [](bool (*isNeeded)(), void (*hint)(), Callback finished) {
    if (!isNeeded()) return;
    GlobalFuncOrder::insertRecord(  // the task button must not lie under a pop-up
        {.sName = "PopUp", .bStatus = true, .fChkFinish = callback([] { return !PopUp::top(); })});
    GlobalFuncOrder::insertRecord({.sName = "CellTeach.openWnd",
                                   .work = callback([=] {
                                     if (isNeeded()) hint();
                                   }),
                                   .fChkFinish = std::move(finished)});
    GlobalFuncOrder::startRecord(false);
    GlobalFuncOrder::chkRecord();
  };
  // goalTask() is dereferenced here, so this may only run right after isNeedGetGuildTask has held,
  // as the queue sees to.
  const auto handIn = [] { PopUp::unattended ? commitTask(*goalTask()) : CellTeach::openWnd("1-5"); };
  // This record finishes only when the task has been handed in, not when the step has opened. The
  // hint after it has no such condition.
  queue(isNeedGetGuildTask, handIn, callback([] { return !isNeedGetGuildTask(); }));
  queue(isNeedGuildTask, [] { CellTeach::openWnd("1-1"); }, {});
}
