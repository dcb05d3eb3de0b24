// The actors of the first battle, and the bubbles for beginners.
#include <gtest/gtest.h>

#include "Battle/Player/Role.h"
#include "Battle/Tutorial/BattleTeachManager.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/Tutorial/NewTeachingBoss.h"
#include "Battle/Tutorial/NewTeachingCar.h"
#include "Battle/Tutorial/NewTeachingEnemy.h"
#include "Battle/Tutorial/NewTeachingLocation.h"
#include "Battle/Tutorial/NewTeachingNPC.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Stages/MapProcess.h"
#include "Records/Record.h"
#include "UI/Teach/CellBattleTeach.h"
#include "platform/ui/widgets.h"
#include "tests/support/fight.h"
#include "tests/support/world.h"

namespace {
enum : int { companion = 303, zombie, car, airship, bump = 309 };

bool strike(Actor& victim, double attack) {
  AttInf blow = world().role->getAttInf();
  blow.nAtt = attack;
  return victim.beAttack(blow);
}

TEST(FirstBattleActors, AZombieDiesOfItsSixthHitHoweverHard) {
  TestWorld battle;
  for (double attack : {1.0, 1e9}) {
    auto& one = battle.spawn<NewTeachingEnemy>(zombie, {900, 600});
    int hits = 0;
    while (hits < 20 && strike(one, attack)) ++hits;
    EXPECT_EQ(hits, 6);
    EXPECT_EQ(one.m_nState, ST_DEAD);
  }
}

TEST(FirstBattleActors, TheCarClearsTheRoadAndTheCompanionHisGround) {
  TestWorld battle(
      {.size = {2560, 1280},
       .soldierAt = {2140, 220},
       .objects = {placed(car, {140, 220}), placed(companion, {2340, 140}),
                   placed(zombie, {800, 220}, table({{"isCollide", 1}})), placed(zombie, {1980, 300})}});
  battle.soldier().m_element->setVisible(battle.soldier().m_bVisible = false);
  cast().m_roleCar->startMove();
  ASSERT_TRUE(battle.runUntil([] { return cast().m_roleCar->hasLanded(); }, 4));
  ASSERT_EQ(battle.controller().m_nEnemyNum, 1);
  EXPECT_EQ(world().sprites.getActiveMonsterList().at(0)->m_tTarget.get(), cast().m_npc);
  cast().m_npc->startShot();
  EXPECT_TRUE(battle.runUntil([&] { return battle.controller().m_nEnemyNum == 0; }, 8));
}

TEST(FirstBattleActors, TheCarsWreckHarmsNobody) {
  TestWorld battle({.size = {2560, 1280}, .soldierAt = {2140, 220}, .objects = {placed(car, {140, 220})}});
  cast().m_roleCar->startMove();
  ASSERT_TRUE(battle.runUntil([] { return cast().m_roleCar->hasLanded(); }, 4));
  const auto& one = battle.spawn<NewTeachingEnemy>(zombie, cast().m_roleCar->m_position);
  battle.run(1);
  EXPECT_FALSE(one.isDying());
}

TEST(FirstBattleActors, TheBumpHasNoGapBetweenItsFields) {
  TestWorld battle({.objects = {placed(bump, {600, 500})}});
  for (double x = 405; x < 800; x += 5) EXPECT_TRUE(cast().m_location->isUnder({x, 500})) << x;
  for (Point beside : {Point{600, 470}, {600, 560}, {380, 500}})
    EXPECT_FALSE(cast().m_location->isUnder(beside));
}

TEST(FirstBattleActors, NoHitKillsTheBoss) {
  TestWorld battle({.soldierAt = {900, 600}, .objects = {placed(airship, {900, 1100})}});
  battle.soldier().m_bUpdateCamera = false;
  battle.soldier().setPro(PRO_MAX_HP, 1e6);
  battle.soldier().setPro(PRO_HP, 1e6);
  NewTeachingBoss& boss = *cast().m_boss;
  auto isWayClosed = [] { return world().map.tileAt({200, 1050}).blocks(); };
  battle.run(2);
  EXPECT_FALSE(strike(boss, 1e9)) << "it sleeps";
  EXPECT_TRUE(isWayClosed());

  boss.appear();
  ASSERT_TRUE(battle.runUntil([&] { return boss.m_bAppearEnd; }));
  EXPECT_TRUE(battle.runUntil([&] { return battle.soldier().getPro(PRO_HP) < 1e6; }, 30)) << "it fires";
  EXPECT_TRUE(strike(boss, 100));
  EXPECT_FALSE(boss.m_bZiBaoStatus);
  EXPECT_TRUE(strike(boss, 1e9));
  EXPECT_TRUE(boss.m_bZiBaoStatus);
  battle.run(3);
  EXPECT_FALSE(strike(boss, 1e9));
  EXPECT_EQ(battle.controller().m_nEnemyNum, 1);

  boss.setState(ST_DIE);
  EXPECT_FALSE(isWayClosed());
  battle.run(1.2);
  EXPECT_EQ(battle.controller().m_nEnemyNum, 0);
}

// ---- bubbles

struct Bubbles : BattleHud {
  void showHint(const BattleHint& hint, Point place, HXUIElement& parent) override {
    CellBattleTeach::openWnd(place, hint, parent);
  }
};

std::string hintOver(const GameSprite& sprite) {
  const auto* text = HXUILabel::scpTo(sprite.m_element->getChildElement("txtTip_CellBattleTeach"));
  return text ? std::string(text->getText()) : "";
}

TEST(BattleHints, PropsOfTheFirstChapterTellWhatTheyAreUntilTheyBreak) {
  const struct {
    int prop, chapter, mode;
    const char* text;
  } cases[] = {{201, 1, BT_MODE_NORMAL, "TEXT_NEWTEACHING_MUXIANG"},
               {261, 1, BT_MODE_NORMAL, "TEXT_NEWTEACHING_EXPLODEBUCKET"},
               {262, 1, BT_MODE_NORMAL, "TEXT_NEWTEACHING_CHANGEGUN"},
               {202, 1, BT_MODE_NORMAL, nullptr},
               {201, 2, BT_MODE_NORMAL, nullptr},
               {201, 1, BT_MODE_ELITE, nullptr}};
  for (const auto& [prop, chapter, mode, text] : cases) {
    Bubbles hud;
    TestWorld battle({.mode = mode, .battleData = table({{"nSectionId", chapter}}), .hud = &hud});
    Actor& thing = battle.spawn(prop, {700, 400});
    EXPECT_EQ(hintOver(thing), text ? LangMgr::get(text) : "") << prop;
    thing.setState(ST_DIE);
    EXPECT_EQ(hintOver(thing), "");
  }
}

TEST(BattleHints, StayOnTheScreen) {
  Bubbles hud;
  TestWorld battle({.hud = &hud});
  Actor& monster = battle.spawn(dummyMonster, {700, 400});
  BattleTeachManager::createTeachOver(BattleTeachManager::TEACH_GOLD_MONSTER, monster);
  const HXUIElement& text = *monster.m_element->getChildElement("txtTip_CellBattleTeach");
  const auto side = [&] {
    return !text.getVisible() ? "nowhere" : text.getPosition().x > 0 ? "right" : "left";
  };
  const Point corner = world().camera.getPosition();
  for (auto [x, expected] :
       {std::pair{60, "right"}, {900, "left"}, {1000, "nowhere"}, {480, "right"}, {-20, "nowhere"}}) {
    monster.setPosition(corner + Point{double(x), 300});
    battle.run(0.1);
    EXPECT_EQ(side(), std::string(expected)) << x;
  }
  const double lowerEdgeOfBars = Director::windowSize().h - 80;
  monster.setPosition(corner + Point{680, lowerEdgeOfBars - 60});
  battle.run(0.1);
  EXPECT_EQ(side(), std::string("left")) << "on the right it would lie under a button";
  const auto upperEdge = [&] { return text.convertToWorldSpace({0, text.getContentSize().h}).y; };
  EXPECT_LE(upperEdge(), lowerEdgeOfBars);
  constexpr double heightOfButton = 60;
  monster.setPosition(corner + Point{900, lowerEdgeOfBars - 120});
  battle.run(0.1);
  EXPECT_LE(upperEdge(), lowerEdgeOfBars - heightOfButton) << "its thing stands below the button";
}

TEST(BattleHints, OnlyATaskThatLeadsThroughAStageAsksForThem) {
  for (auto [type, subType, flag, expected] : {std::tuple{1, 0, 1, true},
                                               {3, 92, 1, true},
                                               {3, 91, 1, false},
                                               {2, 92, 1, false},
                                               {1, 0, 0, false}}) {
    GlobalData.m_tTaskGuideInfo = table({{"nType", type}, {"nSubType", subType}, {"nIsShowDrop", flag}});
    GlobalData.m_bTaskGuide = true;
    EXPECT_EQ(BattleTeachManager::isBulletBoxGuide(), expected) << type << " " << subType;
    EXPECT_FALSE(BattleTeachManager::isChangeGunGuide());
    GlobalData.m_bTaskGuide = false;
    EXPECT_FALSE(BattleTeachManager::isBulletBoxGuide());
  }
}

TEST(BattleHints, TheGoldenMonsterIsShownUntilItsStageIsWon) {
  Fight game;
  GlobalData.m_tSysSetUp->set("vnGoldGuidePointId", list({1001}));
  GlobalData.m_tSysSetUp->set("nBeginAppearGoldMonster", 0);
  ASSERT_TRUE(game.enterStage(1001));
  EXPECT_EQ(world().battle->m_nGoldGroupID, 1);
  auto& golden = *world().sprites.create<CommonEnemy>(1001, {.at = world().role->m_position + Point{300, 0}});
  golden.initGoldFeture();
  EXPECT_EQ(hintOver(golden), LangMgr::get("TEXT_NEWTEACHING_GOLDMENEY"));
  const Weak<CommonEnemy> handle = &golden;
  game.run(2);
  handle.get()->setState(ST_DIE);
  auto showsUpgrade = [] {
    bool shows = false;
    world().sprites.forEach(
        [&](GameSprite& one) { shows |= hintOver(one) == LangMgr::get("TEXT_NEWTEACHING_BULLETBUFF"); });
    return shows;
  };
  EXPECT_TRUE(game.runUntil(showsUpgrade, 2));
  MapProcess::getPoint(1, 1001)->set("Star", 1);
  EXPECT_FALSE(BattleTeachManager::isGoldMonsterGuide());
}
}  // namespace
