// Chains of tutorial steps and "go there" buttons, played with fingers.
#include "Battle/World/World.h"
#include "Global/View/Tips.h"
#include "UI/Announce/WndUpgradeGuide.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/Growth/WndEquipment.h"
#include "UI/Stages/WndSection.h"
#include "UI/Task/TaskGuide.h"
#include "UI/Teach/CellTeach.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "platform/ui/touch.h"
#include "server/DataFiles.h"
#include "server/TaskBook.h"
#include "tests/support/follower.h"
#include "tests/support/phone.h"

namespace {
using namespace ProtocolDefine;

/// The classes of the windows that are open, but for notices.
std::string openWindows() {
  // The names are joined without a gap. One open window gives its bare name and none gives an
  // empty text, so comparing with a single name also proves that no second window is open.
  std::string names;
  for (const auto& element : GlobalFunc::getWndParentNode().getChildren())
    if (auto* window = boundTo<Window>(element.get()); window && window->className() != "WndShowAutoTip")
      names += window->className();
  return names;
}

/// Has begun at level 1, and so has only what levels and tasks have given him.
struct Pupil : Follower {
  Pupil() : Follower(1) {}

  // Grows by experience and not by setting the level, so that each level hands out its gifts. Who
  // is already that far just has his windows closed. Otherwise he logs in again, so that the
  // client starts from the new level.
  void growTo(int level) {
    closeWindows();
    if (role()["nPlayerLevel"].integer() >= level) return;
    while (role()["nPlayerLevel"].integer() < level)
      Roles::reward(*server.visitorOf(role()), 0, role()["nNextExp"].integer());
    logInAgain();
  }
  // The level comes first, because growing may log him in again, and that would end a lesson
  // already begun.
  void begin(int taskId) {
    growTo(TaskBook::find(taskId)->get("level").integer());
    TaskProcess::doTask(TaskProcess::getTaskById(taskId));
    run(0.5);
  }
  // Plays the steps before this one and stops with it still waiting to be tapped.
  void followTo(std::string_view step) {
    ASSERT_TRUE(playUntil([&] { return CellTeach::currentStep() == step; }, 10)) << CellTeach::currentStep();
  }
  // A task that the client does not know counts as unfinished.
  static bool hasFinished(int taskId) {
    const Record* task = TaskProcess::getTaskById(taskId);
    return task && TaskProcess::isFinished(*task);
  }
};

/// The chains that neither the main line nor the lessons of growth meet, each by the script that starts it.
TEST(Lessons, ArePlayedToTheirEnds) {
  // Each script stands with the step that must be tapped last. The chain's number need not be the
  // subType: 14 ends with 6-1, for example.
  const std::pair<const char*, const char*> lastSteps[] = {
      {R"([{"type": 3, "subType": 14}])", "6-1"},
      {R"([{"type": 3, "subType": 9}])", "12-2"},
      {R"([{"type": 3, "subType": 37}])", "15-3"},
      {R"([{"type": 3, "subType": 18}])", "18-2"},
      {R"([{"type": 3, "subType": 25}])", "25-2"},
      {R"([{"type": 3, "subType": 28}])", "28-2"},
      {R"([{"type": 3, "subType": 6}])", "2-4"},
      {R"([{"type": 3, "subType": 7}])", "8-3"},
      {R"([{"type": 3, "subType": 36}])", "36-2"},
      {R"([{"type": 3, "subType": 19}])", "19-5"},
      {R"([{"type": 3, "subType": 34}])", "34-3"},
      {R"([{"type": 3, "subType": 4}])", "13-3"},
      {R"([{"type": 3, "subType": 3}])", "7-3"},
      {R"([{"type": 3, "subType": 31}])", "11-3"},
      {R"([{"type": 3, "subType": 24}])", "24-2"},
      {R"([{"type": 3, "subType": 12, "bossId": 50002}])", "66-3"},
      {R"([{"type": 9, "subType": 95, "chapterId": 1}])", "95-1"},
      {R"([{"type": 9, "subType": 17, "limitLevel": 99}])", "55-6"}};
  const Phone device;
  Follower player([](Table& role) {
    role.set("nPlayerLevel", 30);
    Roles::addItem(role, 9002, 1);
  });
  // One player goes through all the chains, so each turn ends in the town with its windows closed,
  // ready for the next script.
  for (auto [script, last] : lastSteps) {
    player.tap("btnPush_CellMainMenu");  // folds the menu
    player.server.cut();
    player.standStill(600);
    player.run(2);
    ASSERT_TRUE(TaskProcess::doChkGuideScript(script)) << script;
    player.run(0.3);
    // He does nothing for a while after the lesson has begun, and it must still be there to be
    // followed to its end.
    player.standStill(20);
    EXPECT_TRUE(player.followSteps()) << script << " waits at " << CellTeach::currentStep();
    // Needed beside the check above, since a chain that broke off early would also leave no step
    // waiting.
    EXPECT_TRUE(player.tappedSteps.contains(last)) << script;
    player.run(2);
    if (!player.isInTown()) {  // the last step has begun a battle
      ASSERT_TRUE(player.runUntil([] { return SpriteManage::isInBattleSceneEx(); }, 30)) << player.state();
      player.logInAgain();
    }
    player.closeWindows();
  }
}

TEST(Lessons, PointAtTheTaskAndCoverTheRestOfEveryScreen) {
  Follower player(5);
  CellTeach::openWnd("1-1");
  // From an almost square screen to a very long one: 1024 by 768 is about 1.33, 2520 by 1080 about
  // 2.33.
  for (Size frame : {Size{1024, 768}, {960, 640}, {2340, 1080}, {2520, 1080}}) {
    SCOPED_TRACE(frame.w / frame.h);
    Director::setFrameSize(frame);
    for (int moment = 0; moment < 8; ++moment) {  // the finger moves to and fro
      player.run(0.1);
      // Asks which control a touch at the finger's tip would reach. It has to be the task's button
      // at each moment of the movement, so the cover must let touches through there.
      EXPECT_EQ(Touch::controlAt(*CellTeach::pointedAt())->getName(), "conMain_CellHeadAndTaskBtn");
    }
    Tips::showLoading();
    // Two opposite corners of what can be seen are enough: an upright rectangle that holds both
    // holds all between them. The loading notice is shown just so that its cover can be measured
    // as well.
    const Rect seen = Director::visiblePart();
    for (auto cover : {"touch_CellTeach", "WndShowLoadingTip"})
      for (Point corner : {Point{seen.x, seen.y}, {seen.x + seen.w, seen.y + seen.h}})
        EXPECT_TRUE(Driver::findShown(*Director::runningScene(), cover)->containsWorldPoint(corner)) << cover;
    Tips::hideLoading();
  }
}

TEST(Lessons, WaitAtTheirStepWhenANewDayBegins) {
  Follower player(30);
  ASSERT_TRUE(TaskProcess::doChkGuideScript(R"([{"type": 3, "subType": 12, "bossId": 50002}])"));
  ASSERT_TRUE(player.playUntil([] { return CellTeach::currentStep() == "66-2"; }, 10));
  // The day changes in the middle of the chain, and the run after it is long enough for the client
  // to hear of it. The lesson must neither end nor move on.
  player.passDays(1);
  player.run(11);  // the next heartbeat
  EXPECT_EQ(CellTeach::currentStep(), "66-2");
}

// Leads to a stage on the map, to which the soldier first has to walk. Both tests below interrupt
// that walk.
constexpr auto toFirstStage = R"([{"type": 3, "subType": 92, "chapterId": 1, "pointsId": 1001}])";

TEST(Lessons, GoOnAfterALookAtAnotherApp) {
  Follower player(5);
  ASSERT_TRUE(TaskProcess::doChkGuideScript(toFirstStage));
  player.run(0.5);
  // The clock jumps by a minute with no frames in between. The map must still open afterwards, and
  // the finger must find its target on it.
  Clock::advance(60);  // while the soldier walks
  ASSERT_TRUE(player.runUntil([] { return WndSection::isExist(); }, 10));
  player.run(1);
  EXPECT_TRUE(CellTeach::pointedAt());
}

TEST(Lessons, LetABoxBeAnsweredThatCameBeforeTheirMapOpened) {
  Follower player(5);
  ASSERT_TRUE(TaskProcess::doChkGuideScript(toFirstStage));
  player.run(0.5);
  // Opened during the walk, so the box is older than the map and the lesson's cover. It has to
  // take his answer all the same, and the lesson goes on after it.
  Tips::tell("...");
  ASSERT_TRUE(player.runUntil([] { return WndSection::isExist(); }, 10));
  player.run(1);
  player.agree();
  EXPECT_FALSE(Tips::isBoxShown());
  EXPECT_TRUE(player.followSteps());
}

TEST(Lessons, OfGrowthFinishTheirTasksWithWhatLevelsAndTasksGive) {
  // These three need more than following the steps: two are answered with a box at the end, and
  // one is played several times.
  constexpr int decomposing = 524, strengthening = 527, allStars = 538;
  const std::pair<int, const char*> lastSteps[] = {
      {521, "5-4"},  {522, "2-4"},  {523, "30-5"},           {decomposing, "93-3"},
      {525, "26-4"}, {526, "32-4"}, {strengthening, "41-3"}, {528, "41-24"},
      {536, "33-4"}, {537, "40-3"}, {allStars, "41-13"},     {539, "27-4"}};
  // The same pupil does all the tasks in this order, so what one level or task gives him is there
  // for the next.
  Pupil player;
  Roles::addItem(player.role(), 9002, 1);
  for (auto [id, last] : lastSteps) {
    SCOPED_TRACE(id);
    if (id == allStars)  // these he must earn
      Roles::give(player.role(), parseJson(R"([{"id": 6001, "count": 90}, {"id": 6002, "count": 18},
                                               {"id": 1003, "count": 9000}])")
                                     .table());
    // This lesson is played three times before its task is asked to be finished; the others once.
    // The goods for all three rounds were handed over before the first.
    for (int times = id == allStars ? 3 : 1; times > 0; --times) {
      player.begin(id);
      ASSERT_TRUE(player.followSteps()) << "waits at " << CellTeach::currentStep();
    }
    EXPECT_TRUE(player.tappedSteps.contains(last));
    if (id == decomposing) {
      EXPECT_NE(player.agree().find("新兵"), std::string::npos) << "the weakest piece, not his spare gun";
    }
    if (id == strengthening) player.agree();  // to the price of all levels
    ASSERT_TRUE(player.hasFinished(id));
    player.closeWindows();
    // Hands the finished task in, as its reward may be what a later lesson works with.
    TaskProcess::commitTask(*TaskProcess::getTaskById(id));
    player.run(1);
  }
}

TEST(Lessons, InABattleHoldTheControlsBackForAMoment) {
  Follower player([](Table& role) {
    role["skills"].table().append(table({{"id", 103}, {"level", 1}, {"slot", 2}}));
  });
  // Type, skill and whether the controls wait. The first case holds them back; the others change
  // one value each, the skill to 102 or the type to 1, and must leave them visible at once.
  for (auto [type, skill, waits] : {std::tuple{3, 103, true}, {3, 102, false}, {1, 103, false}}) {
    // Set by hand in place of a real task, and before the stage is entered, since the battle looks
    // at it when it begins.
    GlobalData.m_tTaskGuideInfo = table({{"nType", type}, {"nSubType", 92}, {"nSkillId", skill}});
    GlobalData.m_bTaskGuide = true;
    ASSERT_TRUE(player.enterStage(1001));
    EXPECT_EQ(CellCompass::getVisible(), !waits) << type << " " << skill;
    // The wait must be over by then. In the other cases the controls simply stay.
    player.run(3.1);
    EXPECT_TRUE(CellCompass::getVisible());
    player.logInAgain();
  }
}

// ---- nobody gets stuck

constexpr int strengthening = 522;

TEST(ABrokenLesson, WithoutItsTargetLetsHimLeave) {
  Pupil player;
  player.role().set("bag", list());  // no armour to point at
  player.growTo(4);
  TaskProcess::doChkGuideScript(R"([{"type": 3, "subType": 41}])");
  player.followTo("41-2");
  // Gives the lesson time to notice that its target is missing. After that the close button must
  // be within his reach, although the step still stands.
  player.run(2.5);
  player.tap("conCloseBtn");
  EXPECT_EQ(openWindows(), "");
  EXPECT_TRUE(player.runUntil([] { return !GlobalData.m_tTeach.m_bTeach; }, 15));
}

TEST(ABrokenLesson, WhoseButtonDoesNothingEnds) {
  Pupil player;
  player.growTo(8);
  // Looked up after he has grown, because the row must already be in the bag. With a single
  // fragment left, the button of 26-3 can do nothing.
  Table& fragments = *rowWhere(player.role()["bag"].table(), "id", 12001);
  fragments.set("count", 1);
  player.begin(525);
  EXPECT_TRUE(player.playUntil([] { return !GlobalData.m_tTeach.m_bTeach; }, 15));
  EXPECT_TRUE(player.tappedSteps.contains("26-3"));
  // The chain normally ends with 26-4. It must end by itself without getting there, instead of
  // pointing at the dead button for good.
  EXPECT_FALSE(player.tappedSteps.contains("26-4"));
  while (PopUp::top()) PopUp::top()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL);
  player.run(0.5);
  player.tap("conCloseBtn");
  EXPECT_EQ(openWindows(), "");
}

TEST(ABrokenLesson, CanBeBegunAgain) {
  const std::pair<const char*, std::function<void(Pupil&)>> mishaps[] = {
      {"a refusal",
       [](Pupil& player) {
         player.server.refuse(SMITHY_GetUpgradeInfo, "busy");
         player.followSteps();
         EXPECT_EQ(player.agree(), "busy");
         player.server.refuse(SMITHY_GetUpgradeInfo, "");
       }},
      {"a lost connection",
       [](Pupil& player) {
         // Silent from before step 2-4, so what is asked on the way there gets no answer. The
         // server speaks again only after the cut, so that the new connection works.
         player.server.setSilent(true);
         player.followTo("2-4");
         player.server.cut();
         player.server.setSilent(false);
         EXPECT_TRUE(player.runUntil([] { return !GlobalData.m_tTeach.m_bTeach; }, 20));
       }},
      {"a closed program", [](Pupil& player) { player.logInAgain(); }}};
  Pupil player;
  for (const auto& [name, mishap] : mishaps) {
    SCOPED_TRACE(name);
    player.begin(strengthening);
    // Each mishap strikes in the middle of the chain, one step before its last.
    player.followTo("2-3");
    mishap(player);
    // No step of the broken chain may be left over, and the task stays open, which lets the next
    // round begin it again.
    EXPECT_FALSE(CellTeach::currentStep().starts_with("2-"));
    EXPECT_FALSE(player.hasFinished(strengthening));
  }
  // After three mishaps the same pupil, without a fresh start, must be able to play it to the end.
  player.begin(strengthening);
  EXPECT_TRUE(player.followSteps());
  EXPECT_TRUE(player.hasFinished(strengthening));
}

// ---- buttons that lead somewhere

TEST(GoButtons, OfTheWaysToGrowOpenTheirWindows) {
  const std::vector<std::string> byGoal[] = {
      {"WndSection", "WndTaskList"},
      {"CellBuyGold", "WndTDChallengePanel", "WndSection"},
      {"WndEquipment", "WndGem", "WndPlayerInformation", "WndSkillPanel"},
      {"WndElite", "WndEquipment", "WndSection"}};
  Finger player(30);
  // Goals count from 1 and so go up before use, while rows count from 0: the third button of goal
  // 2 must open the section's window.
  for (int goal = 0; const auto& windows : byGoal) {
    ++goal;
    for (size_t row = 0; row < windows.size(); ++row) {
      WndUpgradeGuide::onOpenWnd(goal);
      player.run(1);
      player.tap("btnGo_CellUpgradeGuide", row);
      EXPECT_EQ(openWindows(), windows[row]);
      player.closeWindows();
    }
  }
}

TEST(GoButtons, OfTheWaysToGrowAreThoseThatHaveOpened) {
  Finger player(3);
  WndUpgradeGuide::onOpenWnd(WndUpgradeGuide::Stronger);
  player.run(1);
  // Gems have not opened at level 3, so their way is left out, and the first of the remaining ones
  // must still lead somewhere.
  EXPECT_EQ(player.textOf("WndUpgradeGuide").find("宝石"), std::string::npos);
  player.tap("btnGo_CellUpgradeGuide");
  EXPECT_NE(openWindows(), "");
}

/// Adds all guides in that data which open a window, as scripts.
void collectScripts(const Table& data, std::set<std::string>& scripts) {
  // Types from 6 upwards are taken for guides that open a window. A guide without a type counts as
  // 0 and is left out. It is wrapped in a list because scripts are lists, and equal ones fall
  // together in the set.
  if (data["guide"].isTable() && data["guide"]["type"].integerOr(0) >= 6)
    scripts.insert(toJson(list({data["guide"]})));
  // Goes down into each nested table, so a guide is found at whatever depth it stands.
  for (const auto& [key, part] : data)
    if (part.isTable()) collectScripts(part.table(), scripts);
}

TEST(GoButtons, OfTasksAndBadgesOpenAWindow) {
  std::set<std::string> scripts;
  for (auto file : {"server/tasks.json", "server/badges.json"})
    collectScripts(DataFiles::kept(file), scripts);
  std::set<std::string> opened;
  Finger player(30);
  for (const std::string& script : scripts) {
    EXPECT_TRUE(TaskProcess::doChkGuideScript(script)) << script;
    player.run(1);
    EXPECT_NE(openWindows(), "") << script;
    opened.insert(openWindows());
    // The lesson is ended before the windows are closed, so that nothing of this script reaches
    // into the next.
    CellTeach::closeTeach();
    player.closeWindows();
  }
  // Shows that the scripts lead to different places. The names were stored joined, so each of
  // these windows must have been open alone at least once.
  for (auto window : {"WndDevilPanel", "WndConsortiaList", "WndBiobase", "WndArenaMain", "WndOpenLimitsMode"})
    EXPECT_TRUE(opened.contains(window)) << window;
}
}  // namespace
