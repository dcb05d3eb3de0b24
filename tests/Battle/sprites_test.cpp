// Sprites come, act, are hit and go.
#include <gtest/gtest.h>

#include "Battle/Effects/Effects.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/State/GlobalData.h"
#include "server/GameTables.h"
#include "tests/support/world.h"

namespace {

/// Does exactly what its attack exceeds the defence by.
Actor& plainAttacker(TestWorld& battle, int templateId, double attack) {
  GlobalData.m_tSysSetUp->set("vnAccurateRate", list({0, 0, 0, 0, 100}));
  Actor& attacker = battle.spawn(templateId, {1500, 1000}, 10);
  // These are set after spawning, as they replace the values it has from its template and level.
  attacker.setPro(PRO_ATT, attack);
  attacker.setPro(PRO_CRI, 0);
  attacker.setPro(PRO_ACC, 0);
  return attacker;
}

TEST(Lives, TheNextOneGetsTheBodyAndNothingElse) {
  TestWorld battle;
  Weak<Actor> first = &battle.spawn(dummyMonster, {500, 300});
  // The test's own Ref keeps the body alive after its owner is gone, so that comparing it with
  // later ones means something.
  const Ref<HXUIElement> body = first->m_element;
  const size_t parts = body->getChildren().size();
  bool late = false;
  // From here on the first one is left as dirty as possible: a pending timer, a shield, a teleport
  // under way, faded, enlarged and with an effect attached. None of this may reach the next owner
  // of the body.
  first->after(1, [&late] { late = true; });
  first->setAbsorb(100);
  first->m_bStartTransfer = true;
  first->m_armature->setOpacity(10);
  body->setScale(1.5);
  Effects::addArmature(*body, "ani_effect_uief009_1");
  first->setState(ST_DEAD);
  EXPECT_NE(battle.spawn(dummyMonster, {900, 300}).m_element, body) << "the dead one may still be in use";
  // The body is handed back only in the frame after the death, when the actor itself is freed.
  battle.frame();
  EXPECT_FALSE(first);

  Actor& second = battle.spawn(dummyMonster, {600, 400});
  EXPECT_EQ(second.m_element, body);
  EXPECT_EQ(body->getChildren().size(), parts);
  EXPECT_EQ(body->getScaleX(), 1);
  EXPECT_EQ(second.m_armature->getOpacity(), 255);
  EXPECT_TRUE(body->getVisible() && second.canBeAttack() && !second.isAbsorb());
  // Goes past the second after which the first one's timer was due.
  battle.run(2);
  EXPECT_FALSE(late);
}

TEST(Lives, WhatBlocksTheWayOpensItWhereItStood) {
  TestWorld battle({.objects = {placed(dummyCrate, {620, 410})}});
  EXPECT_TRUE(world().map.tileAt({620, 420}).blocks());
  EXPECT_FALSE(world().map.tileAt({10, 10}).blocks());
  Actor& crate = *world().sprites.getActiveRoleTargetList().at(0);
  // Moved before it dies, so that the cell can be opened only from the remembered place and not
  // from where it is now. The cell is 600 to 640 by 400 to 440.
  crate.setPosition({900, 900});
  crate.setState(ST_DEAD);
  EXPECT_FALSE(world().map.tileAt({620, 420}).blocks());
}

TEST(Lives, RowsHoldWhileTheSceneRuns) {
  {
    TestWorld battle;
    const NpcTemplate* row = battle.spawn(dummyMonster, {}).m_row;
    // New rows arrive in mid-scene, but sprites hold pointers to the old ones, so these must stay
    // until the scene ends. A row pointer must not be kept any longer than that.
    BattleUtil::UpdateNpcTemplateConfig(Tables::rows(5), "later");
    EXPECT_EQ(BattleUtil::npcTemplate(dummyMonster), row);
  }
  EXPECT_FALSE(BattleUtil::npcTemplate(dummyMonster));
}

TEST(ActiveSet, SleepersWakeWhenTheCameraNears) {
  Ref<Table> far = placed(dummyMonster, {1800, 300});
  far->get("baseInf").table().set("flag", table({{"alwaysActive", false}}));
  TestWorld battle({.objects = {far}});
  battle.run(1);
  // The range would cover the 1500 to it easily; it isn't found because it sleeps.
  EXPECT_EQ(world().sprites.getNearestMonster(5000, CAMP_MONSTER), nullptr);
  battle.soldier().setPosition({1600, 300});
  battle.soldier().updateCamera();
  EXPECT_TRUE(battle.runUntil([] { return world().sprites.getNearestMonster(5000, CAMP_MONSTER); }));
}

TEST(Targets, AnOldOneStaysUnlessAnotherIsMuchNearer) {
  TestWorld battle;
  Actor &old = battle.spawn(dummyMonster, {590, 300}), &near = battle.spawn(dummyMonster, {550, 300});
  const SpriteManage& sprites = world().sprites;
  // The nearer one is exactly 250 away, and the limit itself is already out of range.
  EXPECT_EQ(sprites.getNearestMonster(250, CAMP_MONSTER, &old), nullptr);
  // The old one is 290 away, and the 40 the other is nearer are too little to change targets. At
  // 640 the old one is 340 away, and a lead of 90 is enough.
  EXPECT_EQ(sprites.getNearestMonster(500, CAMP_MONSTER, &old), &old);
  old.setPosition({640, 300});
  EXPECT_EQ(sprites.getNearestMonster(500, CAMP_MONSTER, &old), &near);
  // Those already hit are passed over, which leaves the farther one.
  const Weak<Actor> hit[] = {&near};
  EXPECT_EQ(sprites.getNearestMonster(500, CAMP_MONSTER, nullptr, 0, hit), &old);
  EXPECT_EQ(sprites.getFarestMonster(400, CAMP_MONSTER, {300, 300}), &old);
}

TEST(Hits, Damage) {
  // Attack 1000 less defence 200 gives the plain 800. The critical hit is 1.8 times that, the
  // better gun doubles it, and fire against fire leaves a tenth. Where nothing or less would
  // remain, a small hit of 10 to 20 is dealt. The shield of 1 swallows the entire 800.
  const struct {
    const char* what;
    void (*prepare)(Actor& attacker, Actor& target);
    double least, most;
  } cases[] = {
      {"plain", [](Actor&, Actor&) {}, 800, 800},
      {"the defence holds", [](Actor&, Actor& t) { t.setPro(PRO_DEF, 1000); }, 10, 20},
      {"critical", [](Actor& a, Actor&) { a.setPro(PRO_CRI, 10000), a.setPro(PRO_CRIT_HURT_DIR, 0.2); }, 1440,
       1440},
      {"a better gun", [](Actor& a, Actor&) { a.m_nWeaponAddtional = 20000; }, 1600, 1600},
      {"fire on fire",
       [](Actor& a, Actor& t) { a.m_nAttributeType = t.m_nAttributeType = AttributeType::FIRE; }, 80, 80},
      {"a skill",
       [](Actor& a, Actor&) {
         a.m_tAttInf = {
             .nAttType = ATT_TYPE_SKILL, .nSkillPara1 = 150, .nSkillPara2 = 50, .nSkillDamegeRate = 5};
       },
       1750, 1750},
      {"never heals", [](Actor&, Actor& t) { t.setPro(PRO_HURT_HDR, 3); }, 10, 20},
      {"a shield takes all of its last hit", [](Actor&, Actor& t) { t.setAbsorb(1); }, 0, 0},
      {"invincible", [](Actor&, Actor& t) { t.m_bIsInvincible = true; }, 0, 0},
  };
  TestWorld battle;
  for (const auto& one : cases) {
    // The battle is shared, but both fighters are new for each case, so what prepare changes
    // doesn't carry over.
    Actor &attacker = plainAttacker(battle, dummyTrap, 1000),
          &target = battle.spawn(dummyMonster, {500, 300});
    target.setPro(PRO_MAX_HP, 10000);
    target.setPro(PRO_HP, 10000);
    target.setPro(PRO_DEF, 200);
    // Comes after the common values so that a case can replace them, such as the defence of 200.
    one.prepare(attacker, target);
    attacker.hit(target);
    EXPECT_GE(10000 - target.getPro(PRO_HP), one.least) << one.what;
    EXPECT_LE(10000 - target.getPro(PRO_HP), one.most) << one.what;
    EXPECT_FALSE(target.isAbsorb());
  }
}

TEST(Hits, AreasReachFeetOrBodiesOfTheRightCamps) {
  TestWorld battle;
  auto hurt = [](const Actor& one) { return one.getPro(PRO_HP) < one.getPro(PRO_MAX_HP); };
  Actor &monster = battle.spawn(dummyMonster, {920, 300}), &crate = battle.spawn(dummyCrate, {800, 300});
  Actor &trap = plainAttacker(battle, dummyTrap, 100), &other = plainAttacker(battle, dummyMonster, 100);
  battle.frame();
  // The monster's feet are 120 from the centre, outside the radius of 100, but its body reaches
  // into it, and only AOE counts that.
  trap.AOEOnGround({800, 300}, 100);
  EXPECT_FALSE(hurt(monster));
  trap.AOE({800, 300}, 100);
  EXPECT_TRUE(hurt(monster));
  EXPECT_EQ(other.AOEOnGround({800, 300}, 100), nullptr);
  // The area is laid around the given point, so it doesn't matter that the attacker stands far
  // off. The soldier is 50 from it and is returned as the one hit.
  EXPECT_EQ(other.AOEOnGround({350, 300}, 100), &battle.soldier());
  EXPECT_FALSE(hurt(crate));
}

TEST(Hits, ATeleportingMonsterIsSafeUntilItIsBesideTheSoldier) {
  TestWorld battle;
  Actor& monster = battle.spawn(dummyMonster, {900, 500});
  monster.doTransfer();
  EXPECT_FALSE(battle.soldier().hit(monster));
  ASSERT_TRUE(battle.runUntil([&] { return monster.canBeAttack(); }));
  // The distance is compared as a square: it comes out of the teleport 100 from the soldier.
  EXPECT_NEAR(monster.getDisFromTarget(battle.soldier()), 100 * 100, 1);
  EXPECT_TRUE(monster.m_armature->getVisible());
}

}  // namespace

TEST(Targets, TheNearestOfSeveralCamps) {
  TestWorld battle;
  Actor &monster = battle.spawn(dummyMonster, {500, 300}), &crate = battle.spawn(dummyCrate, {400, 300});
  const Camp both[] = {CAMP_MONSTER, crate.m_nCamp};
  EXPECT_EQ(world().sprites.getNearestTarget(300, both), &crate);
  // Only the first camp of the span is passed, so the crate, though 100 nearer, is no longer
  // considered.
  EXPECT_EQ(world().sprites.getNearestTarget(300, std::span(both).first(1)), &monster);
  EXPECT_EQ(world().sprites.getNearestTarget(50, both), nullptr);
}

TEST(Sprites, AFloatingTextGoesByItself) {
  TestWorld battle;
  // A reference to the live list, whereas the number before is a copy; the text is there at 1.2
  // seconds and gone at 1.4.
  const auto& shown = world().map.getObjLayer().getChildren();
  const size_t before = shown.size();
  battle.soldier().showGeneralTextEffect("+1");
  battle.run(1.2);
  EXPECT_EQ(shown.size(), before + 1);
  battle.run(0.2);
  EXPECT_EQ(shown.size(), before);
}

TEST(Sprites, OneThatReboundsGoesBackAlongThatAxis) {
  TestWorld battle;
  MoveCtrl& mover = battle.spawn(dummyMonster, {500, 300}).m_tMoveCtrl;
  mover.setSpeed(100);
  mover.setAngle(1);
  const Point before = mover.getVXVY();
  mover.reBound(true, false);
  EXPECT_EQ(mover.getVXVY(), (Point{-before.x, before.y}));
}

TEST(Sprites, BodiesOfAWaveAreFreedAndThoseOfTheLivingStay) {
  constexpr int walker = 1001;
  TestWorld battle;
  Actor& fallen = battle.spawn(walker, {1500, 300});
  const Ref<HXUIElement> body = fallen.m_element, living = battle.spawn(walker, {1500, 900}).m_element;
  fallen.setState(ST_DEAD);
  // Gives the body of the fallen one time to go back to the store, since releaseTDEnemy must not
  // touch bodies still in use.
  battle.frame();
  world().factory.releaseTDEnemy();
  EXPECT_FALSE(body->getParentElement());
  EXPECT_TRUE(living->getParentElement());
  // The old body is still held here, so a new one can't happen to get its address.
  EXPECT_NE(battle.spawn(walker, {1500, 300}).m_element, body);
}

TEST(Walls, OneThatIsTakenAwayLeavesTheCellsAsTheyWere) {
  TestWorld battle({.plan = {"....", "...=", "...."}, .soldierAt = {20, 20}});
  GameMap& map = world().map;
  const auto flags = [&] {
    std::string text;
    // Rows and columns are counted from 1: i = 5 is row 2, column 2.
    for (int i = 0; i < 12; ++i) text += char('1' + map.tile({i / 4 + 1, i % 4 + 1}).flag);
    return text;
  };
  const std::string before = flags();
  const auto wall = map.createObjectBlock({50, 50, 50, 10}),
             shadow = map.createObjectBlockShadow({0, 90, 160, 30});
  EXPECT_NE(flags(), before);
  // Taken away in the reverse order of creation. The cell that was a wall in the plan must keep
  // its own flag.
  map.recoverMapBlock(shadow);
  map.recoverMapBlock(wall);
  EXPECT_EQ(flags(), before);
}
