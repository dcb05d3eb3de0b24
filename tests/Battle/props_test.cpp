/*
 * Builds small worlds from placed objects and checks how breakable props, traps and barriers act
 * on map cells, actors and loot. Objects are found again by template id, and damage is read as
 * maximum life minus present life. Timing is checked by running the simulation to just before and
 * just after the expected event. The lookup helpers read the global world(), so a battle must
 * exist before they are called.
 */
#include <gtest/gtest.h>

#include "Battle/Guns/Weapon.h"
#include "Battle/Loot/BattleLoot.h"
#include "Battle/Player/Role.h"
#include "Battle/Props/BattleBarrier.h"
#include "Battle/Props/Trap.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/GameMap.h"
#include "ClientData/Tables/ServerTables.h"
#include "Protocol/Player/PlayerDress.h"
#include "tests/support/monsters.h"

namespace {
// Entries without a number count up from the one before, so bin is 202 and gunBox is 262. They
// must equal the sprites' m_nNpcTemplateId, or all() finds nothing.
enum : int { barrier = 102, effect, mouse, crate = 201, bin, obstacle = 204, fence = 207 };
enum : int { oilDrum = 261, gunBox, meteorites, meteorite, tornadoes, tornado, turret, thorn, thornLeader };

std::vector<GameSprite*> all(int templateId) {
  std::vector<GameSprite*> found;
  world().sprites.forEach([&](GameSprite& sprite) {
    if (sprite.m_nNpcTemplateId == templateId) found.push_back(&sprite);
  });
  return found;
}
// Throws std::out_of_range when no sprite has that id.
Actor& first(int templateId) { return *all(templateId).at(0)->asActor(); }
bool isBlocked(Point place) { return world().map.tileAt(place).blocks(); }
double lost(const Actor& actor) { return actor.getPro(PRO_MAX_HP) - actor.getPro(PRO_HP); }

// The box is an offset and a size counted from the object's own place: {0, 0, 200, 0} on a barrier
// at x 700 reaches to x 900.
Ref<Table> withBox(Ref<Table> placement, Rect box) {
  placement->get("baseInf").table().set("acitveBox", list({box.x, box.y, box.w, box.h}));
  return placement;
}

Actor& toughDummy(MonsterWorld& battle, Point at) {
  Actor& dummy = battle.spawn(dummyMonster, at);
  battle.toughen(dummy);
  return dummy;
}

/// In how many frames of that time it was hurt.
int countHits(MonsterWorld& battle, const Actor& victim, double seconds) {
  int hits = 0;
  double before = lost(victim);
  battle.runUntil(
      [&] {
        // exchange stores the present loss and returns the one of the frame before. If the loss
        // goes from 0 to 30, 0 != 30 adds one; the next frame compares 30 with 30 and adds
        // nothing. Two hits within one frame count as one.
        hits += std::exchange(before, lost(victim)) != lost(victim);
        return false;
      },
      seconds);
  return hits;
}

int warnings() {
  return std::ranges::count_if(world().map.getObjLayer().getChildren(), [](const auto& child) {
    const HXArmature* armature = HXArmature::scpTo(child.get());
    return armature && armature->getVisible() && armature->getArmatureName() == "ani_eskill_eskill001_3";
  });
}
}  // namespace

TEST(Props, TheyStandAsManyHitsAsTheGunFiresInTheirTime) {
  struct Case {
    int templateId;
    AttType type;
    int hits;
  };
  for (auto [templateId, type, hits] : {Case{bin, ATT_TYPE_NORMAL, 5},
                                        {fence, ATT_TYPE_NORMAL, 8},
                                        {obstacle, ATT_TYPE_NORMAL, 2},
                                        {bin, ATT_TYPE_SKILL, 3}}) {
    MonsterWorld battle({.objects = {placed(templateId, {700, 300})}});  // six shots a second
    AttInf hit{.tAttacker = &battle.soldier(), .nAttType = type};
    // beAttack answers false once the prop takes no more hits, so the count covers the accepted
    // ones.
    int taken = 0;
    while (first(templateId).beAttack(hit)) ++taken;
    EXPECT_EQ(taken, hits) << templateId;
  }
}

TEST(Props, DamageShowsStageByStageAndStays) {
  MonsterWorld battle({.objects = {placed(fence, {700, 300})}});
  Actor& prop = first(fence);
  for (int i = 0; i < 6; ++i) battle.strike(prop);
  battle.run(1);
  EXPECT_EQ(prop.m_armature->getPlayingIndex(), 1);
  battle.strike(prop);
  battle.run(1);
  EXPECT_EQ(prop.m_armature->getPlayingIndex(), 2);
}

TEST(Props, ABrokenOneOpensItsOwnCellsAndLeavesAmmunition) {
  MonsterWorld battle({.objects = {placed(crate, {700, 300}), placed(bin, {740, 300})}});
  Actor& prop = first(crate);
  EXPECT_TRUE(isBlocked({670, 310}));
  battle.soldier().hit(prop, 99);
  EXPECT_FALSE(isBlocked({670, 310}));
  // The bin stands 40 to the right and still holds this cell, so the crate may free its own cells
  // alone.
  EXPECT_TRUE(isBlocked({710, 310}));
  EXPECT_EQ(world().statistics.m_nAllBuild, 2);
  battle.run(1.2);
  // The cells open with the hit itself, while the building is counted off only during the
  // following 1.2 seconds.
  EXPECT_EQ(world().statistics.m_nAllBuild, 1);
  EXPECT_EQ(prop.m_nState, ST_DEAD);
  ASSERT_EQ(all(BattleLoot::TEMPLATE).size(), 1u);
  EXPECT_EQ(objectAs<BattleLoot>(*all(BattleLoot::TEMPLATE)[0]).m_tLooItemData.kind, LootKind::BulletBox);
}

TEST(Props, TheSoldierShootsAGunOutOfItsBox) {
  TestWorld battle(
      {.objects = {placed(gunBox, {500, 300},
                          table({{"gunId", "3"}, {"bulletCount", "9"}, {"animation", "ani_gun_gun003"}}))}});
  battle.role().attack();
  ASSERT_TRUE(battle.runUntil([] { return !all(BattleLoot::TEMPLATE).empty(); }));
  // The trigger is released before the gun is picked up; held down, it would fire the new gun and
  // spoil the count of nine bullets.
  battle.role().attackStop();
  battle.run(1);
  battle.role().setPosition(all(BattleLoot::TEMPLATE).at(0)->m_position);
  battle.frame();
  EXPECT_EQ(battle.role().gunInHand()->m_row.id, 3);
  EXPECT_EQ(battle.role().gunInHand()->m_nCurBulletNum, 9);
}

TEST(Props, OilDrumsSetEachOtherOffAndBurnMonstersOnly) {
  auto drum = [](Point at) {
    return placed(oilDrum, at, table({{"aoeArea", 150}, {"damageRatio", 50}, {"fireTime", 3}}));
  };
  // The drums are 140 apart, inside the area of 150, so the first sets off the second within the
  // same hit. The monster is 260 from the first and 120 from the second, so its damage proves the
  // chain. The crate is only 100 from the first drum and must still be spared.
  MonsterWorld battle({.objects = {drum({400, 300}), drum({540, 300}), placed(crate, {400, 400})}});
  Actor& monster = toughDummy(battle, {660, 300});
  battle.frame();
  battle.soldier().hit(first(oilDrum), 99);
  const double blast = lost(monster);
  EXPECT_GT(blast, 0);
  // A fireTime of 3 burns the monster three times, although the test watches for five seconds.
  EXPECT_EQ(countHits(battle, monster, 5), 3);
  EXPECT_LT(lost(monster) - blast, 2 * blast);
  EXPECT_TRUE(all(oilDrum).empty());
  EXPECT_TRUE(first(crate).canBeAttack());
  EXPECT_FALSE(battle.isSoldierHurt());
}

TEST(Traps, AMeteoriteWarnsForASecondAndIsAsStrongAsItsLevel) {
  auto damageAt = [](int level) {
    MonsterWorld battle(
        {.objects = {placed(meteorites, {350, 300},
                            table({{"interval", 2}, {"mode", 1}, {"range", 100}, {"level", level}})),
                     placed(meteorites, {300, 300})}});  // without an interval
    // The interval of 2 seconds and a warning of 1 second put the impact at about 3.0, between the
    // checks at 2.9 and 3.1. A single warning also shows that the second object, which has no
    // interval, stays idle.
    battle.run(2.9);
    EXPECT_EQ(warnings(), 1);
    EXPECT_FALSE(battle.isSoldierHurt());
    battle.run(0.2);
    EXPECT_EQ(warnings(), 0);
    return lost(battle.soldier());
  };
  const double weak = damageAt(1);
  EXPECT_GT(weak, 0);
  EXPECT_GT(damageAt(10), weak);
}

TEST(Traps, TornadoesKeepTheirNumberStayOnTheMapAndEndAtABarrier) {
  MonsterWorld battle(
      {.size = {960, 640},
       .objects = {
           placed(
               tornadoes, {300, 300},
               table({{"num", 2}, {"interval", 1}, {"range", 90}, {"speed", 200}, {"attackInterval", 0.2}})),
           withBox(placed(barrier, {600, 0}), {0, 0, 30, 640})}});
  BattleBarrier& gate = objectAs<BattleBarrier>(first(barrier));
  // The gate is opened first so that the tornadoes can roam the whole map; closing it later puts a
  // barrier in their way.
  gate.createOrDeleteMapBlock(false);
  battle.run(20);
  EXPECT_TRUE(battle.isSoldierHurt());
  ASSERT_EQ(all(tornado).size(), 2u);
  // The weak handle follows this one tornado and turns empty when it is gone, whatever number of
  // others exists by then.
  const Weak<GameSprite> one = all(tornado)[0];
  EXPECT_TRUE((Rect{0, 0, 960, 640}.contains(one->m_position)));
  gate.createOrDeleteMapBlock(true);
  EXPECT_TRUE(battle.runUntil([&] { return !one; }, 120));
  battle.controller().battleEnd(BT_END_BATTLE_WIN);
  battle.run(2);
  EXPECT_EQ(warnings(), 0);
}

TEST(Traps, AFlameBurnsAllInItsLineOnceABurst) {
  MonsterWorld battle(
      {.objects = {placed(turret, {500, 300}, table({{"interval", 2}, {"len", 2}, {"angle", 5}}))}});
  // The turret at x 500 fires to the left. The dummy 100 away is in reach, the one 300 away is
  // past the end of the flame, and the one at 600 stands at its back.
  Actor &inLine = toughDummy(battle, {400, 300}), &beyond = toughDummy(battle, {200, 300}),
        &behind = toughDummy(battle, {600, 300});
  // Five seconds hold two intervals of 2 seconds, and each burst may hurt a victim in one frame
  // only.
  EXPECT_EQ(countHits(battle, inLine, 5), 2);
  EXPECT_TRUE(battle.isSoldierHurt());
  EXPECT_EQ(lost(beyond) + lost(behind), 0);
}

TEST(Traps, SpikesStrikeToTheBeatOfTheirOwnLeader) {
  // The leader's id is text and the spike's is a number, yet they must match. The spike at x 700
  // follows leader 4, which is not placed, so the dummy on it is never hurt.
  MonsterWorld battle({.objects = {placed(thornLeader, {0, 0}, table({{"leaderId", "3"}, {"attCount", 2}})),
                                   placed(thorn, {300, 300}, table({{"leaderId", 3}})),
                                   placed(thorn, {700, 300}, table({{"leaderId", 4}}))}});
  Actor& spared = toughDummy(battle, {700, 300});
  battle.run(2);
  EXPECT_EQ(warnings(), 0);
  EXPECT_EQ(countHits(battle, battle.soldier(), 1.5), 0);
  EXPECT_EQ(warnings(), 1);
  // The warning seen at 3.5 seconds is followed by two strikes, as attCount says.
  EXPECT_EQ(countHits(battle, battle.soldier(), 3), 2);
  EXPECT_EQ(lost(spared), 0);
}

TEST(Props, ABarrierThatDiesTwiceOpensOnlyItsOwnCells) {
  MonsterWorld battle(
      {.objects = {withBox(placed(barrier, {700, 300}), {0, 0, 200, 0}), placed(crate, {700, 300})}});
  EXPECT_TRUE(isBlocked({880, 300}));
  // Both objects block the cell at 700, 300. If the second death freed the barrier's cells again,
  // it would also take away the crate's hold on that cell.
  for (int i = 0; i < 2; ++i) first(barrier).setState(ST_DIE);
  EXPECT_FALSE(isBlocked({880, 300}));
  EXPECT_TRUE(isBlocked({700, 300}));
}

TEST(Props, AnEffectIsBuiltOnceAndAMouseNeverLeavesOrSticks) {
  MonsterWorld battle(
      {.size = {960, 640},
       .objects = {
           placed(effect, {100, 100},
                  table({{"effectArmature", "ani_item_campfire001"}, {"effectXML", "-1"}, {"layerID", "6"}})),
           placed(mouse, {500, 300})}});
  EXPECT_EQ(all(effect).at(0)->m_element->getChildren().size(), 1u);
  const GameSprite& runner = *all(mouse).at(0);
  battle.run(60);
  EXPECT_TRUE((Rect{0, 0, 960, 640}.contains(runner.m_position)));
  // A mouse stuck in a corner would pass the check above, so it must also be seen moving after the
  // minute.
  EXPECT_TRUE(battle.runUntil([&] { return runner.isMoved(); }, 30));
}

TEST(GunBox, WithoutACountGivesAFullGunInItsBattleLook) {
  constexpr int box = 262;
  // No bulletCount is given here, so the gun must come with the ammunitionNum of its table row.
  MonsterWorld battle(
      {.objects = {placed(box, {600, 300}, table({{"gunId", 3}, {"animation", "ani_ui_gun003"}}))}});
  EXPECT_EQ(PlayerProcess::getGunAni(3, "ani_ui_gun003"), "ani_gun_gun003");
  battle.frame();
  battle.soldier().hit(first(box), 99);
  battle.run(1);
  battle.role().setPosition(all(BattleLoot::TEMPLATE).at(0)->m_position);
  battle.frame();
  ASSERT_EQ(battle.role().gunInHand()->m_row.id, 3);
  const Weapon& gun = *battle.role().gunInHand();
  EXPECT_EQ(gun.m_nCurBulletNum, gun.m_row.ammunitionNum);
}
