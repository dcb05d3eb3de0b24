/*
 * Runs tutorial lessons in a bare town scene and checks which taps get through, when a step gives
 * way to the next and what ends a lesson. CellTeach::openWnd starts a chain at a named step,
 * nextTeach moves on from the current one, and the progress stands in GlobalData.m_tTeach. The
 * fixture supplies its own steps and the place of their target, and a global counter records the
 * taps that reach the town. The last tests look for names without a counterpart in the real step
 * table and check the window that holds up the first battle.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Records/Record.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Teach/CellSkipForceUI.h"
#include "UI/Teach/CellTeach.h"
#include "UI/Teach/WndGuideStart.h"
#include "UI/Teach/teachData.h"
#include "UI/TownHud/CellMainMenu.h"
#include "core/registry.h"
#include "platform/io/files.h"
#include "platform/ui/director.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"
#include "tests/support/battle.h"
#include "tests/support/files.h"
#include "tests/support/scene.h"
#include "tests/support/windows.h"

namespace {
ON_LOAD(addWindows({{"WndGuideStart", WndGuideStart::openWnd}});)

int tapped = 0;

// Stands behind the lesson and counts the taps that get past it.
class Town : public Bindable {
  SCP_CLASS(Town, Bindable)
 public:
  void onTap() { ++tapped; }
};
// Makes onTap reachable by its name, which is how the touch handlers below refer to it.
SCP_METHODS(Town, onTap)

/// A town with a button that the chain "1-1" to "1-3" points at.
class CellTeachTest : public testing::Test {
 protected:
  // The button is where position points in a window of 960 by 640: 0.25 * 960 = 240 and 0.75 * 640
  // = 480. The other point lies outside the target area of each step.
  static constexpr Point button{240, 480}, elsewhere{700, 100};

  CellTeachTest() {
    // Step 1-1 forces a tap into a rectangle, 1-2 may be skipped, and 1-3 is weak and round and
    // ends the chain. 2-1 follows itself and has no target, so it only locks the screen. The
    // functions are written with a dot here and registered with a colon below.
    putFile("teach.json", R"({
      "1-1": {"m_nPassSizeX": 100, "m_nPassSizeY": 40, "m_sGetPosFunc": "Town.getButtonPos", "m_sNextStep": "1-2"},
      "1-2": {"m_sSkipFunc": "Town.isBought", "m_sNextStep": "1-3"},
      "1-3": {"m_nPassSizeX": 100, "m_nPassSizeY": 100, "m_bCircle": true, "m_bWeak": true, "m_sGetPosFunc": "Town.getButtonPos"},
      "2-1": {"m_sNextStep": "2-1", "m_sTextTip": "..."},
      "3-1": {"m_nPassSizeX": 90, "m_nPassSizeY": 90, "m_sTextTip": "A rather long hint", "m_sGetPosFunc": "Town.getButtonPos"}
    })");
    // Reads position at each call, so a test can move the target, or take it away with nil, while
    // the lesson runs.
    NamedFunctions::replace("Town:getButtonPos", callback([this] { return position; }));
    // Step 1-2 is skipped when the item passed to openWnd for it is 7.
    NamedFunctions::replace("Town:isBought", callback([](const Value& item) { return item == Value(7); }));
    HXUIFrame& town = showScene("SceneTown");
    town.setScpObjectIndex(make<Town>());
    // The handler sits on the whole map, so a tap counts wherever it lands, provided that the
    // lesson lets it through.
    GlobalFunc::getMapNode().setTouchHandler(HXUIElement::Touch::Tap, "onTap");
  }
  // Compares before and after because the counter is global and runs on through the tests.
  static bool isTapTaken(Point at) {
    const int before = tapped;
    tap(at);
    return tapped > before;
  }
  static const TeachState& state() { return GlobalData.m_tTeach; }

  Value position = list({0.25, 0.75});
};

TEST_F(CellTeachTest, GoesOnInTheWindowThatTheTapOpens) {
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
  GlobalData.m_tPlayerInfo->set("PlayerInfoBase", table({{"m_nPlayerId", 7}, {"m_nPlayerLevel", 20}}));
  for (const char* opener :
       {"WndAllShop:onOpenWnd", "WndLoginReward:onOpenWndLoginReward", "WndTaskList:openWnd",
        "WndPlayerInformation:openPackWnd", "WndSelectBigMap:openWnd"}) {
    // With item 7 the chain is 1-1, then 1-3. The window has to make the first move itself:
    // otherwise nextTeach below would only reach 1-3 and the lesson would still be on.
    CellTeach::openWnd("1-1", table({{"1-2", 7}}));
    Modules::call(opener);
    EXPECT_TRUE(PopUp::top()) << opener;
    CellTeach::nextTeach();  // ends the last step
    EXPECT_FALSE(state().m_bTeach) << opener;
    // A window left open would satisfy the check of PopUp::top for the next opener.
    GlobalFunc::clearAllWnd();
  }
}

TEST_F(CellTeachTest, TestersMaySkipAForcedStep) {
  putFile("project.conf", "<conf><ShowSkipUIForce>1</ShowSkipUIForce></conf>");
  CellSkipForceUI::addTo(*getRunningFrame());
  runFor(0.3);
  // The button is there for a forced step only, so without a lesson there is nothing to tap.
  EXPECT_FALSE(Driver::tap("btnSkip_CellSkipForceUI"));
  CellTeach::openWnd("1-1");
  runFor(0.3);
  EXPECT_TRUE(Driver::tap("btnSkip_CellSkipForceUI"));
  EXPECT_FALSE(state().m_bTeach);
}

TEST_F(CellTeachTest, LeadsThroughItsSteps) {
  // Without a lesson this must do nothing.
  CellTeach::nextTeach();
  CellTeach::openWnd("1-1", table({{"1-2", 7}}));
  EXPECT_TRUE(state().m_bTeach);
  EXPECT_EQ(state().m_nCurStep, 1);
  EXPECT_FALSE(isTapTaken(elsewhere));
  EXPECT_TRUE(isTapTaken(button));
  EXPECT_TRUE(state().m_bTeach);  // until the window that the tap opens says so

  CellTeach::nextTeach();  // "1-2" is not needed
  runFor(0.1);
  EXPECT_TRUE(isTapTaken(elsewhere));
  // This is about 57 from the centre, outside the circle with its radius of 50, though still
  // inside the square around it. A weak step lets such a tap through but goes on; only a tap
  // inside the circle ends it.
  EXPECT_TRUE(isTapTaken(button + Point{40, 40}));
  EXPECT_TRUE(state().m_bTeach);
  EXPECT_TRUE(isTapTaken(button));
  EXPECT_FALSE(state().m_bTeach);
}

TEST_F(CellTeachTest, EndsWhenThereIsNothingToTap) {
  CellTeach::openWnd("9-9");
  EXPECT_FALSE(state().m_bTeach);

  CellTeach::openWnd("1-1");
  // Twenty seconds with a target do no harm. The wait starts when the target is gone, and the
  // lesson gives up between 14 and 16 seconds later.
  runFor(20);
  EXPECT_TRUE(state().m_bTeach);
  position = nil;
  runFor(14);
  EXPECT_TRUE(isTapTaken(elsewhere)) << "it holds nobody back while it waits";
  EXPECT_TRUE(state().m_bTeach);
  runFor(2);
  EXPECT_FALSE(state().m_bTeach);
}

TEST_F(CellTeachTest, ALockEndsWithTheWalkOfTheGuide) {
  GlobalData.m_bTaskGuide = true;
  CellTeach::openWnd("2-1");
  // The step names itself as the next, so moving on leaves the lock in place. What ends it is the
  // end of the guide or, in the second half, a window that opens.
  CellTeach::nextTeach();
  runFor(1);
  EXPECT_FALSE(isTapTaken(elsewhere));
  GlobalData.m_bTaskGuide = false;
  runFor(0.1);
  EXPECT_FALSE(state().m_bTeach);
  EXPECT_TRUE(isTapTaken(elsewhere));

  GlobalData.m_bTaskGuide = true;
  CellTeach::openWnd("2-1");
  Modules::call("WndTaskList:openWnd");
  runFor(0.1);
  EXPECT_FALSE(state().m_bTeach) << "a window has opened on the way";
}

TEST_F(CellTeachTest, LetsTheAnswerToAMessageBoxThrough) {
  CellTeach::openWnd("1-1");
  WndShowTip::openWnd(Tips::Yes, "reconnect?");
  runFor(1);
  // The point lies just inside the button's own corner and is converted to the screen. It is
  // outside the lesson's target, yet the tap has to arrive.
  tap(WndShowTip::instance()->child("btnRight").convertToWorldSpace({5, 5}));
  EXPECT_FALSE(WndShowTip::isExist());
  runFor(0.1);
  EXPECT_FALSE(isTapTaken(elsewhere));
}

TEST_F(CellTeachTest, TheEndOfTheSceneEndsIt) {
  CellTeach::openWnd("1-1");
  showScene("SceneBattle");
  EXPECT_FALSE(state().m_bTeach);
  // Late calls from the old scene must find nothing left to do.
  CellTeach::nextTeach();
  CellTeach::closeTeach();
}

TEST_F(CellTeachTest, ItsTargetReactsOnTheWholeOfWhatLooksLikeIt) {
  auto bar = make<HXUIElement>();
  // Centred on the button, the bar covers 40 to 440 by 450 to 510, far more than the step's own
  // 100 by 40. The tap at (430, 505) is on the bar and counts; the one at (240, 520) is just
  // beyond its edge and does not.
  bar->setContentSize({400, 60});
  bar->setAnchorPointScpTo(0.5, 0.5);
  bar->setPosition(button);
  bar->setTouchHandler(HXUIElement::Touch::Tap, "onTap");
  GlobalFunc::getControlParentNode().addChild(bar);
  CellTeach::openWnd("1-1");
  EXPECT_FALSE(isTapTaken(button + Point{0, 40}));
  EXPECT_TRUE(isTapTaken(button + Point{190, 25}));
}

TEST_F(CellTeachTest, EndsWhenItsTargetDoesNothing) {
  CellTeach::openWnd("1-1");
  // No window answers these taps, so no next step comes. The lesson survives two of them and is
  // gone after the third, rather than holding the player for good.
  for (int taps = 0; taps < 3; ++taps) {
    EXPECT_TRUE(state().m_bTeach);
    tap(button);
  }
  EXPECT_TRUE(isTapTaken(elsewhere));
}

TEST_F(CellTeachTest, TheBubbleKeepsClearOfItsTargetAndWithinTheScreen) {
  for (Size frame : {Size{960, 640}, {2340, 1080}, {1024, 768}})
    for (Point place : {Point{0.03, 0.05}, {0.97, 0.05}, {0.03, 0.95}, {0.97, 0.95}, {0.5, 0.5}}) {
      Director::setFrameSize(frame);
      const Rect seen = Director::visiblePart();
      const Point target{seen.x + place.x * seen.w, seen.y + place.y * seen.h};
      // The place is chosen within the visible part, but position is a fraction of the whole
      // window, hence the division.
      position = list({target.x / Director::windowSize().w, target.y / Director::windowSize().h});
      CellTeach::openWnd("3-1");
      const HXUIElement& tip = *getRunningFrame()->getChildElement("conTip_CellTeach");
      const Size size = tip.getContentSize();
      const Point low = tip.convertToWorldSpace({0, 0}), high = tip.convertToWorldSpace({size.w, size.h});
      EXPECT_TRUE(seen.contains(low) && seen.contains(high)) << frame.w;
      // The bubble must lie wholly below or wholly above the target, at least 40 from its centre.
      EXPECT_TRUE(high.y < target.y - 40 || low.y > target.y + 40) << frame.w;
    }
}

// Searches the layouts as plain text. The closing quote belongs to the search, so that "btnGo" is
// not found in "btnGoto".
bool isInALayout(const std::string& element) {
  for (const auto& file : std::filesystem::directory_iterator(KEngine::getPackagePath() + "layouts")) {
    const auto layouts = HXFileUtil::getFileContent("layouts/" + file.path().filename().string());
    if (layouts->find("name=\"" + element + '"') != std::string::npos) return true;
  }
  return false;
}

TEST(teachDataTest, NamesOnlyWhatExists) {
  const teachData::Steps& steps = teachData::getTable();
  for (auto step : {"1-1", "1-2", "1-3", "1-4", "1-5"}) EXPECT_TRUE(steps.contains(step)) << step;
  for (const auto& [name, step] : steps) {
    // Empty names are allowed and mean that the step does without; a name that is given has to
    // lead somewhere.
    EXPECT_TRUE(step.m_sNextStep.empty() || steps.contains(step.m_sNextStep)) << name;
    for (const std::string& function : {step.m_sGetPosFunc, step.m_sSkipFunc})
      EXPECT_TRUE(function.empty() || NamedFunctions::find(function)) << name << ": " << function;
    EXPECT_TRUE(step.m_sBtnName.empty() || CellMainMenu::hasPlaceFor(step.m_sBtnName)) << name;
    EXPECT_TRUE(step.m_sElement.empty() || isInALayout(step.m_sElement)) << name;
  }
}

TEST(WndGuideStartTest, TheFirstBattleGoesOnOnceItIsRead) {
  TestBattle battle;
  // A reference, so the checks below see the controller's present count.
  const int& steps = battle.controller().lessons;
  WndGuideStart::openWnd();
  runFor(0.5);
  // Opening the window must not move the battle on; only closing it does, and by one step.
  EXPECT_EQ(steps, 0);
  WndGuideStart::instance()->onClose();
  EXPECT_EQ(steps, 1);
  EXPECT_FALSE(WndGuideStart::isExist());
}
}  // namespace
