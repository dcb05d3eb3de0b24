#include <gtest/gtest.h>

#include "ClientData/Record.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Teach/CellSkipForceUI.h"
#include "UI/Teach/CellTeach.h"
#include "UI/Teach/WndGuideStart.h"
#include "UI/Teach/teachData.h"
#include "core/registry.h"
#include "platform/io/files.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"
#include "tests/support/scene.h"
#include "tests/support/windows.h"

namespace {
ON_LOAD(addWindows({{"WndGuideStart", WndGuideStart::openWnd}});)

int tapped = 0;

class Town : public Bindable {
  SCP_CLASS(Town, Bindable)
 public:
  void onTap() { ++tapped; }
};
SCP_METHODS(Town, onTap)

/// A town with a button that the chain "1-1" to "1-3" points at.
class CellTeachTest : public testing::Test {
 protected:
  static constexpr Point button{240, 480}, elsewhere{700, 100};

  CellTeachTest() {
    HXFileUtil::writeStringToFile("teach.json", R"({
      "1-1": {"m_nPassSizeX": 100, "m_nPassSizeY": 40, "m_sGetPosFunc": "Town.getButtonPos", "m_sNextStep": "1-2"},
      "1-2": {"m_sSkipFunc": "Town.isBought", "m_sNextStep": "1-3"},
      "1-3": {"m_nPassSizeX": 100, "m_nPassSizeY": 100, "m_bCircle": true, "m_bWeak": true, "m_sBtnName": "Shop"},
      "2-1": {"m_sNextStep": "2-1", "m_sTextTip": "..."}
    })",
                                  false);
    NamedFunctions::replace("Town:getButtonPos", callback([this] { return position; }));
    NamedFunctions::replace("Town:isBought", callback([](const Value& item) { return item == Value(7); }));
    NamedFunctions::replace("CellMainMenu:getPositionByKeyOut", callback([this](std::string_view key) {
                              return key == "Shop" ? position : nil;
                            }));
    HXUIFrame& town = showScene("SceneTown");
    town.setScpObjectIndex(make<Town>());
    GlobalFunc::getMapNode().setTouchHandler(HXUIElement::Touch::Tap, "onTap");
  }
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
    CellTeach::openWnd("1-1", table({{"1-2", 7}}));
    Modules::call(opener);
    EXPECT_TRUE(PopUp::top()) << opener;
    CellTeach::nextTeach();  // ends the last step
    EXPECT_FALSE(state().m_bTeach) << opener;
    GlobalFunc::clearAllWnd();
  }
}

TEST_F(CellTeachTest, TestersMaySkipAForcedStep) {
  HXFileUtil::writeStringToFile("project.conf", "<conf><ShowSkipUIForce>1</ShowSkipUIForce></conf>", false);
  CellSkipForceUI::addTo(*getRunningFrame());
  runFor(0.3);
  EXPECT_FALSE(Driver::tap("btnSkip_CellSkipForceUI"));
  CellTeach::openWnd("1-1");
  runFor(0.3);
  EXPECT_TRUE(Driver::tap("btnSkip_CellSkipForceUI"));
  EXPECT_FALSE(state().m_bTeach);
}

TEST_F(CellTeachTest, LeadsThroughItsSteps) {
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
  EXPECT_TRUE(isTapTaken(button + Point{40, 40}));
  EXPECT_TRUE(state().m_bTeach);
  EXPECT_TRUE(isTapTaken(button));
  EXPECT_FALSE(state().m_bTeach);
}

TEST_F(CellTeachTest, EndsWhenThereIsNothingToTap) {
  CellTeach::openWnd("9-9");
  EXPECT_FALSE(state().m_bTeach);

  CellTeach::openWnd("1-1");
  runFor(20);
  EXPECT_TRUE(state().m_bTeach);
  position = nil;
  runFor(14);
  EXPECT_TRUE(state().m_bTeach);
  runFor(2);
  EXPECT_FALSE(state().m_bTeach);
}

TEST_F(CellTeachTest, ALockEndsWithTheWalkOfTheGuide) {
  GlobalData.m_bTaskGuide = true;
  CellTeach::openWnd("2-1");
  CellTeach::nextTeach();
  runFor(1);
  EXPECT_FALSE(isTapTaken(elsewhere));
  GlobalData.m_bTaskGuide = false;
  runFor(0.1);
  EXPECT_FALSE(state().m_bTeach);
  EXPECT_TRUE(isTapTaken(elsewhere));
}

TEST_F(CellTeachTest, LetsTheAnswerToAMessageBoxThrough) {
  CellTeach::openWnd("1-1");
  WndShowTip::openWnd(Tips::Yes, "reconnect?");
  runFor(1);
  tap(WndShowTip::instance()->child("btnRight").convertToWorldSpace({5, 5}));
  EXPECT_FALSE(WndShowTip::isExist());
  runFor(0.1);
  EXPECT_FALSE(isTapTaken(elsewhere));
}

TEST_F(CellTeachTest, TheEndOfTheSceneEndsIt) {
  CellTeach::openWnd("1-1");
  showScene("SceneBattle");
  EXPECT_FALSE(state().m_bTeach);
  CellTeach::nextTeach();
  CellTeach::closeTeach();
}

TEST_F(CellTeachTest, HandsInTheGoalTaskWhenNobodyIsThere) {
  GlobalData.m_tPlayerInfo =
      Record::create("PlayerInfo", table({{"m_tPlayerTask", table({{"m_nPlayerCurGuildTaskId", 12}})}}));
  int committed = 0;
  NamedFunctions::replace("TaskProcess:getTaskById", callback([](int id) { return table({{"id", id}}); }));
  NamedFunctions::replace("TaskProcess:commitTask",
                          callback([&](const Value& task) { committed = task["id"].integer(); }));
  PopUp::unattended = true;
  CellTeach::openWnd("1-5");
  EXPECT_EQ(committed, 12);
  EXPECT_FALSE(state().m_bTeach);
}

TEST(teachDataTest, TheTownsStepsAreThere) {
  for (auto step : {"1-1", "1-2", "1-3", "1-4", "1-5"})
    EXPECT_TRUE(teachData::getTable().contains(step)) << step;
}

TEST(WndGuideStartTest, TheFirstBattleGoesOnOnceItIsRead) {
  int steps = 0;
  NamedFunctions::replace("NewTeachingManage:setNextStep", callback([&] { ++steps; }));
  showScene("SceneBattle");
  WndGuideStart::openWnd();
  runFor(0.5);
  EXPECT_EQ(steps, 0);
  WndGuideStart::instance()->onClose();
  EXPECT_EQ(steps, 1);
  EXPECT_FALSE(WndGuideStart::isExist());
}
}  // namespace
