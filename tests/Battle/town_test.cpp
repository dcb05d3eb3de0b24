#include "tests/support/town.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "Battle/Sprite/Actor.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Util/Modules.h"
#include "Protocol/Stages/ProtocolProcessorPOINTS.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/Talk/WndTalking.h"
#include "core/registry.h"
#include "platform/ui/touch.h"

namespace {

/// Modules that are not part of the test: what they were told, in order.
struct Told {
  std::vector<std::string> names;
  void listen(const std::string& name, Value answer = nil) {
    NamedFunctions::replace(name, callback([this, name, answer] {
                              names.push_back(name);
                              return answer;
                            }));
  }
  int count(std::string_view name) const { return static_cast<int>(std::ranges::count(names, name)); }
};

struct TownTest : testing::Test {
  Town town;
  Told told;

  Point place() const { return SpriteManage::getRole()->position(); }
  void walk(double angle, double seconds) {
    for (int tenth = 0; tenth < std::lround(seconds * 10); ++tenth) {
      SpriteManage::getRole()->move(angle);
      town.run(0.1);
    }
    SpriteManage::getRole()->stand();
  }
};
constexpr double right = 0, up = M_PI / 2;

}  // namespace

// ---- coming and going

TEST_F(TownTest, QueuesAreSteppedOnceTheTownIsThere) {
  std::vector<bool> builtWhenCalled;
  auto look = callback([&] { builtWhenCalled.push_back(GameSceneTown::getInstance()->m_bInitGameFinish); });
  GlobalFuncOrder::insertRecord({.sName = "town", .work = look});
  GlobalFuncOrder::delayStartRecord();
  GlobalFuncOrder::insertRecordSpecial({.sName = "special", .work = look});
  GlobalFuncOrder::startRecordSpecial();
  town.run(1);
  EXPECT_TRUE(builtWhenCalled.empty());
  town.enter();
  EXPECT_EQ(builtWhenCalled, (std::vector{true, true}));
}

TEST_F(TownTest, WindowsWaitForThePlayerAtTheFirstEntryOnly) {
  bool activityOpen = false;
  NamedFunctions::replace("WndActivity:onOpenWnd", callback([&] { activityOpen = true; }));
  NamedFunctions::replace("WndActivity:isExist", callback([&] { return activityOpen; }));
  told.listen("WndLoginReward:onOpenWndLoginReward");
  GlobalData.m_tIsNew->set("bNewLoginReward", true);

  town.enter();
  EXPECT_TRUE(activityOpen);
  EXPECT_EQ(told.count("WndLoginReward:onOpenWndLoginReward"), 0) << "the activities are still open";
  activityOpen = false;
  town.run(0.2);
  EXPECT_EQ(told.count("WndLoginReward:onOpenWndLoginReward"), 1);

  town.enter();
  EXPECT_FALSE(activityOpen);
  EXPECT_EQ(told.count("WndLoginReward:onOpenWndLoginReward"), 1);
}

TEST_F(TownTest, NothingOfATownRemains) {
  Weak<GameSceneTown> scene = &town.enter();
  Weak<GameControllBase> controller = SpriteManage::getCurGameCtrl();
  GlobalData.m_tNPCTalkInfo.emplace();
  ASSERT_TRUE(SpriteManage::getRole());

  Director::runScene(Director::newScene());
  town.run(0.1);
  EXPECT_FALSE(scene);
  EXPECT_FALSE(controller);
  EXPECT_FALSE(SpriteManage::getRole());
  EXPECT_FALSE(GameSceneBase::current());
  EXPECT_FALSE(CellCompass::getInstance());
  EXPECT_FALSE(GlobalData.m_tNPCTalkInfo);
  EXPECT_TRUE(GlobalData.m_bNotFirstIntoGame);
}

TEST_F(TownTest, AnnouncedBattlesLeaveTheTownAsItIs) {
  GameSceneTown& scene = town.enter();
  nextScene() = {{.m_nSceneId = 1001, .m_nBattleMode = 3}};
  EXPECT_EQ(scene.m_nSceneId, 1);
  EXPECT_TRUE(scene.m_bIsTown);
  EXPECT_FALSE(SpriteManage::isInBattleSceneEx());
}

TEST_F(TownTest, TheWayBackFromABattleEndsBesideThePortal) {
  told.listen("WndSection:onOpenWnd");
  town.enter({{"bFromBattle", true}});
  EXPECT_EQ(place(), (Point{1550, 270}));
  EXPECT_EQ(told.count("WndSection:onOpenWnd"), 0);
}

// ---- walking

TEST_F(TownTest, WallsStopTheSoldier) {
  town.enter();
  Point start = place();
  walk(right, 1);
  EXPECT_NEAR(place().x - start.x, 220, 15);
  EXPECT_EQ(place().y, start.y);
  walk(up, 3);
  EXPECT_LT(place().y, 440) << "there are houses";
}

TEST_F(TownTest, GuidedWalksLeadAwayFromWhereverHeGets) {
  town.enter();
  GameMap& map = world().map;
  for (int row = 1; row <= map.rows(); ++row)
    for (int col = 1; col <= map.columns(); ++col) {
      const GridCell cell{row, col};
      const std::vector<GridCell>& way = map.finder.placeTarget(place(), map.centreOf(cell), true);
      if (way.empty() || way.back() != cell) continue;
      EXPECT_TRUE(map.IsInMap(map.centreOf(cell)))
          << "they begin there, in row " << row << ", column " << col;
    }
}

TEST_F(TownTest, KeysSteerAndEndTheGuidedWalk) {
  town.enter();
  GlobalData.m_bTaskGuide = true;
  SpriteManage::getRole()->setShowAutoRoute(true);
  const auto words = [] { return world().role->m_element->getChildElement("actsByHimself"); };
  EXPECT_TRUE(words());
  Point start = place();
  Keyboard::send(Keyboard::keyDown, 'W');
  Keyboard::send(Keyboard::keyDown, 39);
  town.run(0.2);
  EXPECT_GT(place().x, start.x);
  EXPECT_GT(place().y, start.y);
  EXPECT_FALSE(GlobalData.m_bTaskGuide || words());
  Keyboard::send(Keyboard::keyUp, 38);
  Keyboard::send(Keyboard::keyUp, 'D');
  Point end = place();
  town.run(0.2);
  EXPECT_EQ(place(), end);
}

TEST_F(TownTest, KeysDoNotSteerBehindAFullScreenWindow) {
  town.enter();
  Modules::call("WndAllShop:onOpenWnd");
  const Point start = place();
  Keyboard::send(Keyboard::keyDown, 'D');
  town.run(0.2);
  EXPECT_EQ(place(), start);
}

TEST_F(TownTest, TestersRunFaster) {
  auto quickRun = [](bool on) {
    ProtocolProcessorPOINTS::parse_POINTS_SendRunChart(*table({{"bIsOpen", on}}));
  };
  auto stepToTheRight = [&] {
    const double from = place().x;
    walk(right, 0.2);
    return place().x - from;
  };
  quickRun(true);
  town.enter();
  const double quick = stepToTheRight();
  quickRun(false);
  EXPECT_NEAR(quick / stepToTheRight(), 3.5, 0.1);
}

// ---- people and portals

TEST_F(TownTest, WhoeverComesNearIsTalkedTo) {
  GameSceneTown& scene = town.enter();
  EXPECT_FALSE(GlobalData.m_tNPCTalkInfo);
  scene.goToNpc("1_1");
  town.run(2);
  ASSERT_TRUE(GlobalData.m_tNPCTalkInfo);
  EXPECT_EQ(GlobalData.m_tNPCTalkInfo->m_sNPCID, "1_1");
  ASSERT_TRUE(scene.root().getChildElement("WndTalkingShort"));
  scene.goToNpc("1_3");
  town.run(1.5);
  EXPECT_FALSE(GlobalData.m_tNPCTalkInfo && GlobalData.m_tNPCTalkInfo->m_sNPCID == "1_1");
}

TEST_F(TownTest, AGuidedWalkEndsInTheTalk) {
  GameSceneTown& scene = town.enter();
  GlobalData.m_tTaskGuideInfo = newTaskGuideInfo();
  GlobalData.m_tTaskGuideInfo->set("sNPCID", "1_1");
  GlobalData.m_bTaskGuide = true;
  scene.goToNpc("1_1");
  town.run(2);
  EXPECT_TRUE(WndTalking::isExist());
  EXPECT_FALSE(GlobalData.m_bTaskGuide);
  Point npc{560, 350};
  EXPECT_GT(std::hypot(place().x - npc.x, place().y - npc.y), 50) << "he doesn't run into him";
}

TEST_F(TownTest, ThePortalOpensTheMapOnceForEachVisit) {
  told.listen("GameSceneTown:createMap");
  GameSceneTown& scene = town.enter();
  scene.goToNpc("1_98");
  town.run(6);
  EXPECT_EQ(told.count("GameSceneTown:createMap"), 1);
  town.run(1);
  scene.armPortal(false);
  town.run(0.1);
  EXPECT_EQ(told.count("GameSceneTown:createMap"), 2) << "a task has led him here";
  scene.placeAtPortal();
  town.run(1);
  EXPECT_EQ(told.count("GameSceneTown:createMap"), 2);
  scene.goToNpc("1_98");
  town.run(3);
  EXPECT_EQ(told.count("GameSceneTown:createMap"), 3);
}

TEST_F(TownTest, TheWorldMapOpensOnceForEachPassToTheLeft) {
  told.listen("WndSelectBigMap:openWnd");
  town.enter();
  walk(M_PI, 4);
  EXPECT_EQ(told.count("WndSelectBigMap:openWnd"), 1);
  EXPECT_EQ(place().x, 0) << "the map ends here";
  walk(right, 0.6);
  walk(M_PI, 0.6);
  EXPECT_EQ(told.count("WndSelectBigMap:openWnd"), 2);
}
