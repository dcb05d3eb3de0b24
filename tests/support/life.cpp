#include "tests/support/life.h"

#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/State/BattleMode.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Task/TaskProcess.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Teach/CellTownIntroduction.h"
#include "UI/TownHud/CellMainMenu.h"
#include "app/beginner.h"
#include "platform/ui/driver.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"
#include "server/Bag.h"
#include "server/Campaign.h"
#include "server/Deeds.h"
#include "server/Items.h"

namespace {
/// One use of a feature.
struct Use {
  std::string menu;                    // key of the button that leads there; none: the taps begin in town
  std::string deed = {};               // by which the server counts it; none: he only looks
  std::vector<std::string> taps = {};  // from that button on
  std::string opensWith = {};          // where that is another feature than the button's
  int level = 1;                       // before which he has nothing to do there

  std::string name() const { return deed.empty() ? menu : deed; }
  bool isOpen() const {
    return ThePlayer::level() >= level && (opensWith.empty() || GlobalData.isOpen(opensWith)) &&
           (menu.empty() || CellMainMenu::getPositionByKeyOut(menu).isTable());
  }
};

const Use uses[] = {
    {"SetUp"},
    {"Activity"},
    {"VIP1"},
    {"MonthCard"},
    {"Friend", "FRIEND_AddFriend"},  // he befriends the stranger who helps him in a stage
    {"OpenFund"},
    {"WishingWell"},
    {"Fashion", "PLAYER_ActivationFashion", {"btnAction_WndFashionSuit"}, "", 12},
    {"Mail", "MAIL_ReceiveMailItem", {"CellMail", "btnTake_WndMailbox"}},
    {"Badge", "MEDAL_ReceiveAchievement", {"btnReward_CellTabConBadgeInfo"}, "", 16},
    {"",
     "CHAT_SendMessage",
     {"conLine_CellChatMessage", "fieldText_WndChatRoom", "btnSend_WndChatRoom"},
     "",
     5},
    {"ShopTimeLimit", "TRATE_BuyItem", {"btnBuy_CellShopGoods"}},
    {"ShopVip"},
    {"LoginReward", "ACTIVITIES_Sign", {"btnTake_CellSignDay"}},
    {"Skill", "SKILL_UpSkill", {"btnMain"}},
    {"EquipUpLevel", "SMITHY_Upgrade", {"btnMain"}},
    {"Pet", "PET_CallPet", {"btnMain"}},
    {"Pet", "PET_DispatchPet", {"btnSecond"}},
    {"Gene", "PLAYER_CompoundGene", {"btnMain"}},
    {"Gem", "SMITHY_Inlay", {"btnMain"}},
    {"Vehicle", "PLAYER_AdvancedHorse", {"btnMain"}},
    {"Section", "POINTS_RaidsPoints", {"1_1001", "btn_Jump_WndPointDetail"}, "RaidsLevel"},
    {"Arena", "fought arena", {"btnArena_WndArenaMain", "btnChallenge_CellCompetitor"}},
    {"Arena",
     "fought crossarena",
     {"btnTiaozhan_WndArenaMain", "btnTiaozhan_CellArenaCrossServersRodeoPlayer"},
     "ArenaCrossServers"},
    {"Consortia", "CONSORTIA_ApplyJoinConsortia", {"btnApply_CellConsortia"}},
    {"Consortia", "CONSORTIA_Donate", {"checkDonation_WndConsortia", "btnDonateGold_WndConsortia"}},
    {"Consortia", "fought guild", {"btnBoss_WndConsortia", "btnFight_CellConsortiaBoss"}},
    {"Consortia", "fought war", {"btnWar_WndConsortia", "btnFight_WndConsortiasFlightPanel"}},
    {"Devil", "fought devils", {"btnChallenge_WndDevilPanel"}},
    {"Biobase", "fought bio", {"conCan_CellBiobaseBtn", "btnBegin_WndBiobaseGun"}},
    {"TDChallenge", "fought endless", {"btnEndlessMode_WndTDChallengePanel", "btnStart"}},
    {"TDChallenge", "fought dodge", {"btnAvoidMode_WndTDChallengePanel", "btnStart"}},
    {"Treasure", "fought mine", {"btnLook_CellMine", "btnFight_WndTreasurePop"}},
    {"Treasure",
     "fought plunder",
     {"btnStars_WndTreasure", "btnSearch_WndStarBattle", "btnPlunder_WndStarBattle"}},
    {"TDUltimate", "fought limits", {"btnGotoTD_CellLimitsMode"}}};

using Driver::middleOf;

/// The last element that shows in there and fits; null when there is none.
const HXUIElement* lastShown(const HXUIElement& in, const std::function<bool(const HXUIElement&)>& fits) {
  if (!in.getVisible()) return nullptr;
  const HXUIElement* found = fits(in) ? &in : nullptr;
  for (const auto& child : in.getChildren())
    if (const HXUIElement* inner = lastShown(*child, fits)) found = inner;
  return found;
}

/// Whether the role can wear that item of its bag and gains by it. A gun inherits what its rival was forged
/// to.
bool isBetter(const Table& role, const Table& owned) {
  const Ref<Table> item = Items::whole(owned);
  if (!Items::isGear(*item) || item->get("useLevel").integer() > role["nPlayerLevel"].integer()) return false;
  const Table* rival = Bag::rivalOf(role, owned);
  if (!rival) return true;
  const bool inherits = item->get("type") == GlobalDefine::ItemType::GUN;
  const Ref<Table> toBeat = Items::whole(inherits ? *table({{"id", rival->get("id")}}) : *rival);
  return item->get("combat").number() > toBeat->get("combat").number();
}

}  // namespace

// ---- the beginning

Life::Life(Temper temper) : Follower(std::function<void(Table&)>()), temper_(temper) {
  PopUp::unattended = false;
  signUp();
  playFirstBattle();
}

void Life::signUp() {
  Settings::set("testAccount", "newcomer");         // with which he signs in on later days
  const bool typesAccount = GlobalFunc::isWin32();  // on a phone the channel's SDK signs him in
  const char* button = typesAccount ? "btnRegister_SceneLogin" : "btnStart_SceneLogin";
  ASSERT_TRUE(runUntil([&] { return shows(button); }, 20)) << state();
  closeAll();
  if (typesAccount)
    for (auto [field, setting] :
         {std::pair("fieldAccount_SceneLogin", "newcomer"), {"fieldPassword_SceneLogin", "test"}}) {
      Driver::tap(field);
      Driver::type(setting);
    }
  tap(button);
  ASSERT_TRUE(runUntil([] { return shows("btnCreate_SceneCreateRole"); }, 20)) << state();
  tap("btnCreate_SceneCreateRole");
  ASSERT_TRUE(runUntil([] { return SpriteManage::isInBattleSceneEx(); }, 20)) << state();
  player = server.memory().roles().items().back()["sPlayerName"].text();
}

void Life::playFirstBattle() {
  constexpr int perSecond = 30, mostFrames = 300 * perSecond;
  Beginner beginner;
  for (int frame = 0; frame < mostFrames && (!isInTown() || CellTownIntroduction::isTownTeaching());
       ++frame) {
    Director::frame(1.0 / perSecond);
    server.pump();
    beginner.play();
  }
  beginner.letGo();
}

// ---- the life

bool Life::liveUntil(const std::function<bool()>& holds) {
  constexpr int mostMoves = 1500;
  playUntil([&] { return holds() || defeats_ >= mostTries; }, mostMoves);
  return holds();
}

std::vector<std::string> Life::unusedFeatures() {
  std::vector<std::string> names;
  for (const Use& use : uses)
    if (use.deed.empty() ? !tried_.contains(use.name()) : Deeds::total(role(), use.deed) == 0)
      names.push_back(use.name());
  return names;
}

std::string Life::report() const {
  std::string text = "stage level combat tries seconds life% day\n";
  for (const auto& [id, last] : stages) {
    char line[80];
    std::snprintf(line, sizeof line, "%5d %5d %6d %5d %7d %5d %3d%s\n", id, last.level, last.combat,
                  last.tries, last.seconds, last.lifeLeft, last.day, last.isWon ? "" : " lost");
    text += line;
  }
  return text;
}

// ---- battles

void Life::moveInBattle() {
  if (temper_ == Eager && Driver::tap("btnAdd_WndAddRecommendFriend")) return;
  if (PopUp* popUp = PopUp::top()) return close(*popUp);
  if (shows("WndBiobaseGun")) return takeAnotherGun();
  if (world().isBattleEnd()) {
    if (const std::string result = awaitResult(); !PopUp::top()) Driver::tap("btnBackTown_" + result);
    return;
  }
  if (world().ctrl.m_nBattleType != BT_TYPE_AUTO) return void(Driver::tap("checkBattleMode_CellOperation"));
  constexpr double longest = 900;
  const Value battle = role()["battle"], combat = role()["nCombat"];
  auto hasEnded = [&] { return !isInBattle() || world().isBattleEnd(); };
  ASSERT_TRUE(runUntil([&] { return hasEnded() || WndTalking::isExist() || topWindow(); }, longest))
      << "the battle goes on";
  if (isInBattle() && hasEnded() && world().mode() == BT_MODE_NORMAL)
    noteAttempt(battle["id"].integer(), combat.integer());
}

/// In the bio-base, when the gun is empty. He gives up when all are.
void Life::takeAnotherGun() {
  for (size_t gun = 0; gun < shown("CellBiobaseGun").size(); ++gun) {
    tap("CellBiobaseGun", gun);
    tap("btnBegin_WndBiobaseGun");
    agreeIfAsked();
  }
  if (!shows("WndBiobaseGun")) return;
  close(*topWindow());
  run(1);
  agreeIfAsked();
}

void Life::noteAttempt(int stageId, int combat) {
  Attempt& last = stages[stageId];
  if (last.isWon) return;
  const Actor& soldier = *world().role;
  last = {.level = soldier.m_nNpcLevel,
          .combat = combat,
          .tries = last.tries + 1,
          .seconds = static_cast<int>(world().battle->m_nCosumeTime),
          .lifeLeft = static_cast<int>(100 * soldier.getPro(PRO_HP) / soldier.getPro(PRO_MAX_HP)),
          .day = day_,
          .isWon = world().battle->isChallengeWin()};
  isBeaten_ = !last.isWon;
  defeats_ = last.isWon ? 0 : last.tries;
  hasEndedChapter_ = last.isWon && Campaign(role()).stage(stageId)["boss"].truthy();
}

// ---- windows

void Life::answerWindow(Window& window) {
  if (window.className() == "WndChangeEquip" && shows("btnWear_CellChangeEquip")) {
    tap("btnWear_CellChangeEquip");
    return agreeIfAsked();
  }
  if (window.className() == "WndShowTip") return isWorthAgreeing() ? agreeIfAsked() : close(window);
  Follower::answerWindow(window);
}

/// He does what a task's lesson has led to, unless it costs diamonds or is the advice to grow first.
bool Life::isWorthAgreeing() const {
  const std::string question = textOf("listText_WndShowTip");
  return followsOtherTask_ && question.find("钻石") == question.npos &&
         question.find("战斗力") == question.npos;
}

void Life::agreeIfAsked() {
  if (shows("btnRight_WndShowTip")) agree();
}

/// By its cross or the button that declines; else by a tap beside it, and if that doesn't do, its last
/// button.
void Life::close(Window& window) {
  const Ref<HXUIElement> root = &window.root();
  const HXUIElement* button = lastShown(*root, [](const HXUIElement& each) {
    return each.getName() == "conCloseBtn" || each.getName() == "btnLeft_WndShowTip";
  });
  if (button) return Driver::tap(middleOf(*button));
  Driver::tap(Point{5, Director::windowSize().h / 2});
  run(0.6);
  button = lastShown(*root, [](const HXUIElement& each) { return dynamic_cast<const HXUIButton*>(&each); });
  if (button && root->getParentElement()) Driver::tap(middleOf(*button));
}

/// Until a lesson takes over.
void Life::closeAll() {
  constexpr int mostTaps = 20;
  for (int taps = 0; topWindow() && !GlobalData.m_tTeach.m_bTeach; ++taps, run(0.6)) {
    ASSERT_LT(taps, mostTaps) << "no tap closes " << topWindow()->className();
    close(*topWindow());
  }
}

/// Drags a list until that row of it is in view. False when it has no such row.
bool Life::scrollTo(std::string_view list, std::string_view row, size_t which) {
  constexpr int mostDrags = 20, margin = 20;
  if (!shows(list)) return false;
  const HXUIElement& box = *shown(list).front();
  const Point middle = middleOf(box);
  const double reach = box.convertToWorldSpace({0, box.getContentSize().h}).y - middle.y - margin;
  if (which >= shown(row).size()) drag(middle, middle + Point{0, reach});  // rows are built as they come near
  for (int drags = 0; drags < mostDrags && which < shown(row).size(); ++drags) {
    const double away = middleOf(*shown(row)[which]).y - middle.y;
    if (std::abs(away) < reach) return true;
    drag(middle, middle - Point{0, std::clamp(away, -reach, reach)});
  }
  EXPECT_GE(which, shown(row).size()) << "no drag brings " << row << " into view";
  return false;
}

/// The finger rests before it is lifted, so the list doesn't run on.
void Life::drag(Point from, Point to) {
  constexpr int finger = 1;
  Touch::begin(finger, from);
  Touch::move(finger, (from + to) * 0.5);
  Touch::move(finger, to);
  run(0.3);
  Touch::end(finger, to);
  run(0.7);
}

// ---- errands

void Life::moveInTown() {
  followsOtherTask_ = false;
  if (wearBetterGear() || sleepWhenTired()) return;
  if (temper_ == Eager && (recoverFromDefeat() || followOtherTask() || tryNewFeature())) return;
  Follower::moveInTown();
}

/// What was too good for his level when he found it isn't offered again.
bool Life::wearBetterGear() {
  if (!hasDone(102)) return false;
  for (const Value& owned : Bag::of(role()).items())
    if (isBetter(role(), owned.table()) && tried_.insert("item " + owned["playerItemId"].toText()).second) {
      wearFromBag(Items::whole(owned.table())->get("name").toText());
      return true;
    }
  return false;
}

void Life::wearFromBag(const std::string& name) {
  tapMenu("Pack");
  for (size_t cell = 0; scrollTo("tabItems_WndBackpack", "CellPackItem", cell); ++cell) {
    tap("CellPackItem", cell);
    if (textOf("CellEquipmentSubPopupBox").find(name) != std::string::npos) {
      tap("btnWear_CellEquipmentSubPopupBox");
      agreeIfAsked();
      return closeAll();
    }
    close(*topWindow());
    run(0.3);
  }
  ADD_FAILURE() << "the bag doesn't show " << name;
}

bool Life::sleepWhenTired() {
  constexpr int dearestBattle = 12;
  if (!std::exchange(hasEndedChapter_, false) && ThePlayer::stamina() >= dearestBattle) return false;
  sleep();
  return true;
}

void Life::sleep() {
  ++day_;
  passDays(1);
  logInAgain();
  if (temper_ == Stubborn || GlobalData.m_tTeach.m_bTeach) return;
  tapMenu("LoginReward");
  tap("btnTake_CellSignDay");
  closeAll();
}

/// When growing hasn't helped, he comes back the next day.
bool Life::recoverFromDefeat() {
  if (!std::exchange(isBeaten_, false) || !grows) return false;
  if (defeats_ > 2) sleep();
  grow();
  return true;
}

/// He hands in what is finished, and follows each other task once a day: to take it on, then to do it.
bool Life::followOtherTask() {
  using namespace GlobalDefine;
  for (const Ref<Record>& task : TaskProcess::heldTasks()) {
    if (task->get("TaskType") == TaskType::MAINLINE) continue;
    const bool isFinished = TaskProcess::isFinished(*task);
    if (task->get("TaskType") == TaskType::GUILDGET) {
      if (isFinished) tap("conGoal_CellHeadAndTaskBtn");
      if (isFinished) return true;
      continue;
    }
    const std::string name = task->get("TaskName").toText();
    const std::string occasion = name + task->get("TaskStatus").toText() + " " + std::to_string(day_);
    if (!isFinished && !tried_.insert(occasion).second) continue;
    tapMenu("Task");
    for (size_t row = 0; scrollTo("conTable_WndTaskList", "CellTaskList", row); ++row) {
      if (textOf("txtName_CellTaskList", row) != name) continue;
      Driver::tap(middleOf(*shown("CellTaskList")[row]->getChildElement("btnGo_CellTaskList")));
      run(1);
      followsOtherTask_ = true;
      return true;
    }
    ADD_FAILURE() << "the list doesn't show the task " << name << "; " << state();
  }
  return false;
}

bool Life::tryNewFeature() {
  for (const Use& use : uses) {
    if (!use.isOpen() || !tried_.insert(use.name()).second) continue;
    if (!use.deed.empty() && Deeds::total(role(), use.deed) > 0) continue;  // in a lesson
    SCOPED_TRACE(use.name());
    if (!use.menu.empty()) tapMenu(use.menu);
    EXPECT_TRUE(topWindow() || use.menu.empty()) << "nothing opens";
    for (const std::string& element : use.taps) {
      runUntil([&] { return shows(element); }, 3);
      tap(element);
      if (element.starts_with("field")) Driver::type("大家好");
    }
    agreeIfAsked();
    run(1);
    if (isInTown() && !use.deed.starts_with("fought")) closeAll();
    return true;
  }
  return false;
}

// ---- growing

/// The gun comes first, then what takes materials or points; the gold that is left goes into the other gear.
void Life::grow() {
  forgeGun();
  constexpr size_t all = 99;
  constexpr int often = 30;
  const size_t worn = Bag::worn(role()).length();  // the forge lists it first
  const struct {
    const char *menu, *tab;
    size_t rows;
    int rounds;
  } visits[] = {{"Gem", "tab1", all, 1},
                {"Gene", "", 1, often},
                {"Pet", "tab1", all, often},
                {"Vehicle", "", 1, often},
                {"Skill", "tab1", all, 1},
                {"Skill", "tab2", all, 1},
                {"EquipUpLevel", "tab3", worn, 1},
                {"EquipUpLevel", "tab2", worn, 1},
                {"EquipUpLevel", "tab1", worn, often}};
  for (const auto& [menu, tab, rows, rounds] : visits) {
    if (!GlobalData.isOpen(menu) || GlobalData.m_tTeach.m_bTeach) continue;
    tapMenu(menu);
    if (shows(tab)) tap(tab);
    for (int round = 0; round < rounds && raiseEachRow(rows);) ++round;
    closeAll();
  }
}

void Life::forgeGun() {
  if (!GlobalData.isOpen("EquipUpLevel") || GlobalData.m_tTeach.m_bTeach) return;
  const auto worn = Bag::worn(role()).items();
  const Table* gun = Bag::wornOfType(role(), GlobalDefine::ItemType::GUN);
  const size_t row = std::ranges::find(worn, gun, &Value::tableOrNull) - worn.begin();
  tapMenu("EquipUpLevel");
  if (scrollTo("tabChoices", "CellGrowthChoice", row)) tap("CellGrowthChoice", row);
  if (textOf("txtLack").empty()) {
    tap("btnSecond");
    agreeIfAsked();
  }
  closeAll();
}

/// Presses the main button once for each row for which the window says that nothing lacks. False when there
/// was none. Where only one row counts, it is the one that the window suggests.
bool Life::raiseEachRow(size_t mostRows) {
  bool hasRaised = false;
  for (size_t row = 0; row < mostRows && !PopUp::top(); ++row) {
    if (mostRows > 1 && !scrollTo("tabChoices", "CellGrowthChoice", row)) break;
    if (mostRows > 1) tap("CellGrowthChoice", row);
    const bool costsDiamonds = textOf("btnMain") == LangMgr::get("GROWTH_BUYPOINTS");
    if (!shows("btnMain") || !textOf("txtLack").empty() || costsDiamonds) continue;
    tap("btnMain");
    hasRaised = true;
  }
  return hasRaised;
}
