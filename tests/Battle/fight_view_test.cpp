// What a player can tell at a glance in a fight, and the keys that he holds while it begins.
#include <gtest/gtest.h>

#include "Battle/Guns/BulletGroup.h"
#include "Battle/Player/PvPPlayer.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Stages/WndPointDetail.h"
#include "platform/ui/armature.h"
#include "platform/ui/director.h"
#include "platform/ui/shaders.h"
#include "platform/ui/touch.h"
#include "tests/support/finger.h"
#include "tests/support/world.h"

namespace {
// Counts the visible armatures drawn with the hostile shader, going down the tree. A hidden
// element returns 0 at once, because its children don't show either.
int crimsonIn(const HXUIElement& element) {
  if (!element.getVisible()) return 0;
  auto* armature = dynamic_cast<const HXArmature*>(&element);
  int count = armature && armature->getShader() == Shaders::hostile;
  for (const auto& child : element.getChildren()) count += crimsonIn(*child);
  return count;
}

TEST(FightView, OnlyShotsAgainstTheSoldierAreCrimsonThoughBodiesAreUsedAgain) {
  constexpr int rifleShot = 1;
  Fight game;
  ASSERT_TRUE(game.enterStage(1001));
  // Hostile and friendly camps alternate, so a body that is used again has to lose the shader and
  // get it back. The count is compared with a bool, so a hostile shot must give exactly 1. The 1.2
  // seconds let each shot vanish before the next is counted.
  for (Camp camp : {CAMP_MONSTER, CAMP_ROLE, CAMP_PVP_PLAYER, CAMP_PET}) {
    ShotInf shot = ShotInf::of(*world().role);
    shot.nCamp = camp;
    BulletGroup::fire(rifleShot, world().role->m_position + Point{150, 0}, 0, shot);
    EXPECT_EQ(crimsonIn(world().map.getBulletLayer()), camp == CAMP_MONSTER || camp == CAMP_PVP_PLAYER)
        << camp;
    game.run(1.2);
  }
}

TEST(FightView, ADuelShowsTheOpponentsLifeFromItsStart) {
  Fight player(30);
  ASSERT_TRUE(player.enter("arena"));
  ASSERT_TRUE(player.runUntil([] { return Finger::shows("CellBossHpBar"); }, 10));
  EXPECT_TRUE(Finger::textOf("txt_BossName_CellBossHpBar").starts_with(PvPPlayer::current()->m_kit.name));
  PvPPlayer& opponent = *PvPPlayer::current();
  // The change of life is followed by _hpChangeUpdate, as in the alarm test below, before the
  // screen is looked at. Half of the maximum must read as 50 percent.
  opponent.setPro(PRO_HP, opponent.getPro(PRO_MAX_HP) / 2);
  opponent._hpChangeUpdate();
  auto* bar = HXUIProgress::scpTo(getRunningFrame()->getChildElement("progGreen_CellBossHpBar"));
  EXPECT_NEAR(bar->getPercentage(), 50, 1);
}

TEST(FightView, TheAlarmOfLowLifeEndsWithTheBattle) {
  Fight player;
  ASSERT_TRUE(player.enterStage(1001));
  Role& soldier = *Role::current();
  soldier.setPro(PRO_HP, soldier.getPro(PRO_MAX_HP) / 10);
  soldier._hpChangeUpdate();
  EXPECT_TRUE(Finger::shows("ScreenRedFlash_CellBattleScreen"));
  // His life stays at a tenth, so it is the end of the battle, not healing, that has to put out
  // the flash.
  player.end(End::Won);
  ASSERT_EQ(player.awaitResult(), Outcomes::stars);
  EXPECT_FALSE(Finger::shows("ScreenRedFlash_CellBattleScreen"));
}

TEST(FightView, APhoneShowsMoreThanTheFeetOfABossFromTheStart) {
  // The frame is set before the fight begins, so that the opening view is already laid out for the
  // wide screen, which shows less of the height.
  Director::setFrameSize({2340, 1080});
  Fight player(30);
  ASSERT_TRUE(player.enter("guildboss"));
  const HXArmature& boss = *world().sprites.getActiveMonsterList().at(0)->m_armature;
  const Rect seen = Director::visiblePart();
  // Screen y grows upwards: the point half the boss's height above its origin must lie below the
  // upper edge of what is seen.
  EXPECT_LT(boss.convertToWorldSpace({0, boss.getContentSize().h / 2}).y, seen.y + seen.h);
}

TEST(FightView, TheSoldierShowsWholeAtTheMapsSides) {
  // Covers a map wider than the screen and one of just 960, on two screen shapes. He is put right
  // on the map's side but must show 40 inside the visible edge: at 960x640 that is x = 40 on the
  // left and x = 920 on the right.
  for (const Size screen : {Size{960, 640}, Size{1024, 768}})
    for (const Size map : {Size{1920, 1280}, Size{960, 640}})
      for (double side : {0.0, map.w}) {
        Director::setFrameSize(screen);
        TestWorld battle({.size = map, .soldierAt = {side, 300}});
        // Taken before any frame runs, so the last check proves that the camera starts in its
        // final place instead of drifting there.
        const double view = world().camera.getPosition().x;
        battle.run(0.1);
        const Rect seen = Director::visiblePart();
        const double x = battle.role().m_element->convertToWorldSpace({}).x;
        EXPECT_NEAR(x, side == 0 ? seen.x + 40 : seen.x + seen.w - 40, 1) << screen.w << " " << map.w;
        EXPECT_EQ(world().camera.getPosition().x, view);
      }
}

TEST(FightView, KeysHeldThroughTheOpeningBannerActOnceItIsOver) {
  Finger player;
  WndPointDetail::onOpenWnd(1, 1001);
  player.run(1);
  WndPointDetail::requestBattleNow();
  ASSERT_TRUE(player.runUntil([] { return Finger::shows("CellBattleFight"); }, 30));
  const Point start = world().role->m_position;
  // Each key goes down once and is never sent again, so the later walking and firing can only come
  // from keys remembered as held, through both the banner and the pause window.
  for (int key : {'D', ' '}) Keyboard::send(Keyboard::keyDown, key);
  WndBattlePause::openWnd();
  player.run(0.5);
  WndBattlePause::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  player.run(0.5);
  // After a whole second the clock still stands at 0: closing the pause window must not cut the
  // banner short.
  EXPECT_EQ(world().clock, 0) << "going on starts nothing early";
  player.run(2.5);
  EXPECT_GT(world().role->m_position.x, start.x + 50);
  EXPECT_TRUE(world().statistics.m_bIsUseGun);
}

TEST(TownMenu, AVeteransButtonsLeaveTheMiddleFreeAndEachOtherAlone) {
  Finger player(30);
  player.picture("town");
  // Holds the buttons checked so far, from all five places, so that each new one is compared with
  // its predecessors and no pair is tested twice.
  std::vector<Rect> taken;
  for (std::string place : {"conPlayer", "conModes", "conEvents", "conChance", "conCorner"})
    for (const auto& button : getRunningFrame()->getChildElement(place + "_CellMainMenu")->getChildren()) {
      const Size size = button->getContentSize();
      const Point corner = button->convertToWorldSpace({});
      // Two boxes meet when each starts before the other ends, on both axes. The 0.5 forgives
      // rounding: a button from 100 to 150 and a neighbour from 150 on may touch, and even overlap
      // by half a unit.
      auto meets = [&](Rect other) {
        return corner.x + 0.5 < other.x + other.w && other.x + 0.5 < corner.x + size.w &&
               corner.y + 0.5 < other.y + other.h && other.y + 0.5 < corner.y + size.h;
      };
      constexpr Rect middle{60, 80, 840, 450}, chatLine{10, 17, 330, 32};
      EXPECT_FALSE(meets(middle) || meets(chatLine) || std::ranges::any_of(taken, meets)) << place;
      taken.push_back({corner.x, corner.y, size.w, size.h});
    }
  // Without this, places with few or no buttons would pass unnoticed.
  EXPECT_GT(taken.size(), 20u);
}
}  // namespace
