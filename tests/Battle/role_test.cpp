/*
 * Drives the player's soldier through small simulated battles and checks his values, looks,
 * walking, camera, shooting, injuries, entrance and exit, and his play under automatic control. A
 * TestWorld builds the map, the role and the controller; a test gives orders to the role, advances
 * time by frames or seconds, and reads the state back. Player records are changed before the world
 * is built, so that the new role starts with them. Several checks bracket a time limit with one
 * reading on either side of it.
 */
#include "Battle/Player/Role.h"

#include <gtest/gtest.h>

#include "Battle/Effects/Effects.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Player/RoleEludePointManger.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "ClientData/Tables/ServerTables.h"
#include "ClientData/Tables/SkillProcess.h"
#include "Global/State/BattleMode.h"
#include "core/random.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/LevelPlan.h"
#include "tests/support/player.h"
#include "tests/support/world.h"

using BattleUtil::PI;

namespace {
struct NotingHud : BattleHud {
  void updateRoleHP(double hp, double) override { life = hp; }
  void bulletNumUpdate(double left, double) override { bullets = left; }
  // Calls back at once, so the fight goes on without waiting for a banner to finish.
  void showFight(const Callback& over) override { ++banners, over(); }
  double life = 0, bullets = 0;
  int banners = 0;
};

/// One who outlasts the test.
Actor& sturdy(TestWorld& battle, Point at, int kind = dummyMonster) {
  Actor& dummy = battle.spawn(kind, at);
  dummy.m_tPro.resetPro(PRO_MAX_HP, 1e9);
  dummy.m_tPro.resetPro(PRO_HP, 1e9);
  return dummy;
}
bool isHurt(const Actor& actor) { return actor.getPro(PRO_HP) < actor.getPro(PRO_MAX_HP); }
// Animations are stored nine to a pose, one for each facing, so the whole-number division drops
// the facing: index 22 is pose 2 with facing 4.
int poseOf(const Role& role) { return role.m_armature->getPlayingIndex() / 9; }
std::string gunShown(const Role& role) { return *role.m_armature->getDisplayData("gun"); }
// The view is 960 by 640, so half of it is added to the camera's corner.
Point middleOfView() { return world().camera.getPosition() + Point{480, 320}; }
}  // namespace

// ---- what he brings

TEST(Role, FightsWithThePlayersValuesAsTheModeHasThem) {
  logIn().child("PlayerAttribute")->setIn("PlayerAttributeProvisionalConsortia", "Attack", 50);
  // The records give 71 attack and 73 life. BT_MODE_NEW multiplies both by 100, and
  // BT_MODE_CONSORTIA adds the provisional 50 to attack, 71 + 50 = 121. Defence stays 72 in all
  // three.
  for (auto [mode, attack, life] :
       {std::tuple{BT_MODE_NORMAL, 71, 73}, {BT_MODE_NEW, 7100, 7300}, {BT_MODE_CONSORTIA, 121, 73}}) {
    NotingHud hud;
    TestWorld battle({.mode = mode, .hud = &hud});
    const Role& role = battle.role();
    EXPECT_EQ(role.m_nNpcLevel, 12);
    EXPECT_EQ(role.getOriPro(PRO_ATT), attack);
    EXPECT_EQ(role.getPro(PRO_DEF), 72);
    EXPECT_EQ(role.getPro(PRO_MAX_HP), life);
    EXPECT_EQ(hud.life, life);
  }
}

TEST(Role, GainsFromHisEffectsAndPassiveSkills) {
  auto effect = [](int type, int value) {
    return table({{"m_nEffectType", type}, {"m_nEffectValue", value}, {"m_nValueType", 1}});
  };
  auto skill = [](int id, int type, int slot) {
    return table({{"m_nSkillId", id}, {"m_nSkillType", type}, {"m_nSkillIndex", slot}, {"m_nCurrLevel", 1}});
  };
  Record& player = logIn();
  player.set("PlayerEffectPool", table({{"m_tEffectPoolList", list({effect(12, 1000), effect(46, 9000)})}}));
  player.setIn("PlayerInfoBattle", "PlayerAllSkillList",
               list({skill(113, 2, 0), skill(110, 2, 0), skill(1, 1, 3)}));
  TestWorld battle;
  const Role& role = battle.role();
  // Effect values are in ten-thousandths, so 1000 gives 0.1, and the passive skill 113 adds its
  // own Para2 on the same scale.
  EXPECT_NEAR(role.getPro(PRO_FIRE_HDR), 0.1 + SkillProcess::getSkillInfo(113, 1)->Para2 / 10000, 1e-9);
  EXPECT_EQ(role.getPro(PRO_FIRE_HIR), 0);
  EXPECT_EQ(role.m_nBaoTouAddHurt, SkillProcess::getSkillInfo(110, 1)->Para2);
  // The bonus shows in getMoveSpeed, while m_nMoveSpeed keeps the base value.
  EXPECT_EQ(role.getMoveSpeed(), role.m_nMoveSpeed * 1.5);
  EXPECT_EQ(role.m_kit.skills.at(3).id, 1);
}

TEST(Role, RemembersHisPeaks) {
  logIn();
  TestWorld battle;
  // This frame runs while attack is still 71, so the peak can be noted before the value drops to
  // 10. Defence goes the other way and must raise its peak to 500.
  battle.frame();
  battle.role().setPro(PRO_ATT, 10);
  battle.role().setPro(PRO_DEF, 500);
  battle.run(5.1);
  EXPECT_EQ(world().statistics.m_tHighestProList[PRO_ATT], 71);
  EXPECT_EQ(world().statistics.m_tHighestProList[PRO_DEF], 500);
}

// ---- looks

TEST(RoleLook, HasNineFacingsAndMirrorsTheRightHalf) {
  // Facings go from 0 for straight up through 4 for level to 8 for straight down, in steps of 22.5
  // degrees: 45 degrees is two steps from 90 and gives 2. The right half uses the same pictures
  // with mirror -1; exactly 90 and 270 count as left.
  for (auto [degrees, facing, mirror] : {std::tuple{0, 4, -1},
                                         {180, 4, 1},
                                         {100, 0, 1},
                                         {80, 0, -1},
                                         {260, 8, 1},
                                         {45, 2, -1},
                                         {90, 0, 1},
                                         {270, 8, 1},
                                         {360, 4, -1},
                                         {315, 6, -1}}) {
    EXPECT_EQ(RoleLook::actionOf(RoleLook::SHOT, BattleUtil::toRadians(degrees)), 18 + facing) << degrees;
    EXPECT_EQ(RoleLook::mirrorOf(BattleUtil::toRadians(degrees)), mirror) << degrees;
  }
}

TEST(RoleLook, ARiderStandsOnHisMountAndStaysWhereHeIs) {
  TestWorld battle;
  Role& role = battle.role();
  PlayerLook riding = role.m_kit.look;
  riding.vehicle = "ani_mount_001";
  role.m_look.resetAllAni(riding);
  role.move(0);
  battle.run(0.5);
  // He is moving, but the mount does the walking, so his own pose stays STAND. The lift is on the
  // armature inside the element, which leaves the element at his map position.
  EXPECT_EQ(poseOf(role), RoleLook::STAND);
  EXPECT_EQ(role.m_element->getPosition(), role.m_position);
  EXPECT_GT(role.m_armature->getPositionY(), 0);
  role.resetLookAni();
  EXPECT_FALSE(role.m_look.rides());
  EXPECT_EQ(role.m_armature->getPositionY(), 0);
}

// ---- walking and the camera

TEST(Role, WalksFromTheNextFrameAndTheCameraLooksAheadUntilHeStops) {
  // The map is much larger than the view, so the camera is not held back by an edge and can centre
  // on him.
  TestWorld battle({.size = {4000, 1280}, .soldierAt = {600, 640}});
  Role& role = battle.role();
  EXPECT_EQ(middleOfView(), role.m_position);
  role.move(0);
  battle.frame();
  // One frame is a thirtieth of a second, so he covers a thirtieth of his speed.
  EXPECT_NEAR(role.m_position.x, 600 + role.m_nMoveSpeed / 30, 1e-6);
  EXPECT_EQ(poseOf(role), RoleLook::WALK);
  battle.run(4);
  EXPECT_NEAR(middleOfView().x, role.m_position.x + 160, 1);

  role.stand();
  const Point rests = middleOfView();
  battle.spawn(dummyMonster, role.m_position - Point{300, 0});
  battle.run(1);
  EXPECT_EQ(middleOfView(), rests);
  // With one monster 300 to the left, the average lies halfway, at 150.
  EXPECT_NEAR(role.m_cameraFollow.getAveragePosition(role).x, role.m_position.x - 150, 1e-6);
  for (int i = 0; i < 4; ++i) battle.spawn(dummyMonster, role.m_position - Point{500, 0});
  // The plain mean of these six places would lie about 383 to the left, (300 + 4 * 500) / 6. The
  // shift stops at 240, a quarter of the view's width, which keeps him in the picture.
  EXPECT_NEAR(role.m_cameraFollow.getAveragePosition(role).x, role.m_position.x - 240, 1e-6);
}

TEST(Role, TakesThePictureAlongWhenHeBlinksOutOfIt) {
  TestWorld battle({.size = {4000, 1280}, .soldierAt = {600, 640}});
  battle.role().m_transferPoint = {1500, 640};
  battle.role().doTransfer();
  // No frame has run since the blink: the camera must jump along within doTransfer, because 900 to
  // the right is outside the old picture.
  EXPECT_EQ(middleOfView(), (Point{1500, 640}));
}

TEST(Role, ThePlayersHandEndsAWalkOfHisOwn) {
  TestWorld battle;
  Role& role = battle.role();
  role.walkTo({900, 300});
  battle.run(0.5);
  // Taken before he reaches 900, 300. The old walk must neither turn him back nor stop him when
  // its time is up, hence the check two seconds later.
  role.move(PI / 4);
  battle.run(2);
  EXPECT_EQ(role.m_nMoveAngle, PI / 4);
  EXPECT_EQ(role.m_nState, ST_WALK);
}

// ---- shooting

TEST(Role, ShootsAtTheNearestAndLowersHisGunAfterwards) {
  TestWorld battle;
  Role& role = battle.role();
  // Taken from 300, 300, the crate is 200 away and the monster 300, yet the monster is chosen:
  // crates come last.
  Actor &first = sturdy(battle, {600, 300}), &crate = sturdy(battle, {300, 100}, dummyCrate);
  battle.run(1);
  EXPECT_FALSE(role.m_tTarget);
  role.attack();
  battle.frame();
  EXPECT_EQ(role.m_nState, Role::ST_STAND_SHOT);
  EXPECT_TRUE(battle.runUntil([&] { return isHurt(first); }, 1));

  Actor& second = sturdy(battle, {300, 550});
  battle.run(1);
  // The second monster is nearer, 250 against 300, but that is not enough to give up the present
  // target. At 200 it is.
  EXPECT_EQ(role.m_tTarget.get(), &first);
  second.setPosition({300, 500});
  battle.frame();
  EXPECT_EQ(role.m_tTarget.get(), &second);
  first.setState(ST_DEAD);
  second.setState(ST_DEAD);
  battle.frame();
  EXPECT_EQ(role.m_tTarget.get(), &crate);

  role.attackStop();
  battle.run(1);
  EXPECT_FALSE(role.m_tTarget);
  // The gun stays raised for a while after the trigger is released: still up after 1 second, down
  // after 1.6.
  EXPECT_EQ(role.m_nState, Role::ST_STAND_SHOT_WAIT);
  battle.run(0.6);
  EXPECT_EQ(role.m_nState, ST_STAND);
}

TEST(Role, KeepsThePlayersAimWhileHeRunsBackwards) {
  TestWorld battle({.soldierAt = {900, 300}});
  Role& role = battle.role();
  sturdy(battle, {900, 500});
  battle.run(1);
  role.setShotMode(ShotMode::Manual);
  role.setFaceAngle(0);
  role.attack();
  role.move(PI);
  battle.frame();
  EXPECT_EQ(role.m_nFaceAngle, 0);
  // Index 31 is 3 * 9 + 4, pose 3 with the level facing. The scale of -1 mirrors it to the right,
  // so he looks along his aim while his legs carry him left.
  EXPECT_EQ(role.m_armature->getPlayingIndex(), 31);
  EXPECT_EQ(role.m_armature->getScaleX(), -1);
}

TEST(Role, TurnsWithTheStickAgainAfterAnAutomaticBattle) {
  TestWorld battle;
  Role& role = battle.role();
  role.setShotMode(ShotMode::Manual);
  // A target left over from automatic play must not keep hold of his face once the player steers
  // again.
  role.m_tTarget = &sturdy(battle, {600, 300});
  role.setAutoBattle(false);
  role.move(PI);
  EXPECT_EQ(role.m_nFaceAngle, PI);
}

TEST(Role, WalksTheOtherWayWhileHeIsConfused) {
  TestWorld battle;
  BuffFactory::createBuff(battle.role(), BUFF_CONFUSION);
  battle.role().move(0);
  battle.run(0.2);
  EXPECT_LT(battle.role().m_position.x, 300);
}

TEST(Role, UsesAFoundGunUntilItIsEmpty) {
  NotingHud hud;
  TestWorld battle({.hud = &hud});
  Role& role = battle.role();
  const std::string own = gunShown(role);
  role.changeGun({3, "ani_gun_gun003", false, 2});
  EXPECT_EQ(gunShown(role), "ani_gun_gun003");
  EXPECT_EQ(role.m_nAttributeType, AttributeType::FIRE);
  EXPECT_EQ(hud.bullets, 2);
  role.attack();
  ASSERT_TRUE(battle.runUntil([&] { return hud.bullets == 1; }));
  EXPECT_EQ(poseOf(role), RoleLook::HEAVY_SHOT);
  // The same gun without a count must not refill the one in his hand, so one bullet remains.
  role.changeGun({3, "ani_gun_gun003"});
  EXPECT_EQ(hud.bullets, 1);

  // m_tTempWeapon becomes null with the last bullet; his own gun, its look and its attribute then
  // come back without any call from the test.
  ASSERT_TRUE(battle.runUntil([&] { return !role.m_tTempWeapon; }));
  EXPECT_EQ(gunShown(role), own);
  EXPECT_EQ(role.m_nAttributeType, AttributeType::NONE);
  battle.run(0.5);
  EXPECT_LT(hud.bullets, role.m_tWeapon->m_nBulletNumMax) << "the trigger is still held";
  role.pickUpBulletBox();
  EXPECT_EQ(hud.bullets, role.m_tWeapon->m_nBulletNumMax);
  // The 2 belongs to the gun he found. Writing it into the shared table row would change every
  // later gun of this kind.
  EXPECT_NE(BattleUtil::gunFeature(3)->ammunitionNum, 2);
}

// ---- being hit

TEST(Role, ShootsBackWhileThePlayerIsIdleUntilTheAttackerFalls) {
  TestWorld battle({.shootsBack = true});
  Role& role = battle.role();
  Actor& monster = sturdy(battle, {100, 300});
  // Moving and stopping starts the idle time afresh. The hit after 0.9 seconds is too early to
  // make him shoot back, the one after 1.1 seconds is late enough.
  role.move(0);
  role.stand();
  battle.run(0.9);
  monster.hit(role);
  EXPECT_FALSE(role.m_bShotSwitchOpen);
  battle.run(0.2);
  monster.hit(role);
  EXPECT_TRUE(battle.runUntil([&] { return isHurt(monster); }, 1));
  EXPECT_EQ(world().statistics.m_nBeHitNum, 2);
  monster.setState(ST_DIE);
  battle.frame();
  EXPECT_FALSE(role.m_bShotSwitchOpen);
}

TEST(Role, TakesVenomOnceASecond) {
  TestWorld battle;
  Actor& pool = battle.spawn(dummyMonster, {900, 900});
  // Venom is tried every 0.6 seconds. After a hit, the next try comes too early at 0.6 and the one
  // after it counts at 1.2, so tries 1, 3, 5 and 7 hurt him: four of eight.
  for (int i = 0; i < 8; ++i) {
    battle.run(0.6);
    AttInf venom = pool.getAttInf();
    battle.role().beAttackByVenom(venom);
  }
  EXPECT_EQ(world().statistics.m_nBeHitNum, 4);
}

TEST(Role, LeavesAStoneAndStaysDead) {
  TestWorld battle;
  Role& role = battle.role();
  Actor& monster = battle.spawn(dummyMonster, {900, 900});
  monster.setPro(PRO_ATT, 1e9);
  monster.hit(role);
  // None of these orders may bring him back once he has been killed.
  role.move(0);
  role.attack();
  role.setState(ST_STAND);
  battle.run(0.5);
  EXPECT_EQ(role.m_nState, ST_DEAD);
  EXPECT_TRUE(battle.controller().isRoleDie());
  EXPECT_TRUE(world().map.getObjLayer().getChildElement("ani_effect_par035_1"));
}

// ---- coming and going

TEST(Role, ComesOutOfTheLightAndThenTheFightBegins) {
  NotingHud hud;
  TestWorld battle({.hud = &hud});
  Role& role = battle.role();
  role.m_element->setVisible(false);
  battle.controller().showRoleAni();
  // An order to stand during his entrance must not end it early, or he could be hit before he has
  // appeared.
  role.stand();
  EXPECT_FALSE(role.canBeAttack());
  battle.run(0.3);
  EXPECT_TRUE(role.m_element->getVisible());
  EXPECT_EQ(hud.banners, 0);
  battle.run(1);
  EXPECT_EQ(hud.banners, 1);
  EXPECT_TRUE(role.canBeAttack() && role.canUpdate());
}

TEST(Role, LeavesInTheLightAfterAWin) {
  struct Leaving : PlainBattle {
    void roleDisappearCallback() override { ends.push_back("gone"); }
  };
  TestWorld battle({.controller = make<Leaving>()});
  battle.controller().onClickBackTownPro();
  // The second click must not start another exit: only one "gone" is expected at the end.
  battle.controller().onClickBackTownPro();
  battle.run(0.5);
  EXPECT_FALSE(battle.role().m_element->getVisible());
  EXPECT_TRUE(battle.plain().ends.empty());
  battle.run(0.5);
  EXPECT_EQ(battle.plain().ends, std::vector<std::string>{"gone"});
}

// ---- by himself

TEST(AutoBattle, FindsItsWayToEveryMonsterWhateverStandsBetween) {
  const std::vector<std::vector<std::string>> plans = {
      {"..............................", "..............................", "......########................",
       ".............#................", ".............#................", ".............#....#####.......",
       ".............#....#...........", "......########....#...........", "..................#####.......",
       ".............................."},
      {"..............................", "..............................", "........#####################.",
       "........#.....................", "........#...######============", "........#...#.................",
       "........#...#.................", "........#...#.....#########...", "........#.........#...........",
       "........#.........#..........."}};
  std::vector<std::string> longWayRound(40, std::string(60, '.'));
  // Cells are 40 wide, so this wall at column 15 stands at x 600 to 640, between him and two of
  // the monsters. Only rows 0 to 2 are open, which forces a long detour.
  for (size_t row = 3; row < longWayRound.size(); ++row) longWayRound[row][15] = '#';
  for (const auto& plan : {plans[0], plans[1], longWayRound})
    for (int gun : {1, 2, 3}) {
      TestWorld battle({.plan = plan, .soldierAt = {300, 180}, .enemyNum = 3, .gun = gun});
      for (Point place : {Point{820, 140}, Point{1100, 60}, Point{60, 60}}) battle.spawn(dummyMonster, place);
      battle.controller().m_nBattleType = BT_TYPE_AUTO;
      EXPECT_TRUE(battle.runUntil([&] { return battle.controller().m_nEnemyNum == 0; }, 90))
          << "gun " << gun << " in " << plan[2] << " at " << battle.role().m_position.x << ","
          << battle.role().m_position.y;
    }
}

TEST(AutoBattle, ClearsWholeLevels) {
  const Value stage = parseJson(R"({"level": 1, "monsters": [1001, 1002], "boss": 1051})");
  for (auto [name, gun] : {std::pair{"map_grass", 1}, {"map_sand", 8}, {"map_snow", 6}}) {
    // Seeding before the level is expanded makes each run repeat the same random choices.
    Random::seed(gun);
    const Value level =
        parseJson(HXFileUtil::getFileContent("levels/" + std::string(name) + ".json").value());
    TestWorld battle({.sceneFile = LevelPlan::expand(level.table(), stage.table()), .gun = gun});
    // He can't die here, so the test measures whether he finds and clears everything within 180
    // seconds, not whether he survives.
    battle.role().m_bIsInvincible = true;
    battle.controller().m_nBattleType = BT_TYPE_AUTO;
    EXPECT_TRUE(battle.runUntil([&] { return battle.controller().m_nAllEnemyCount == 0; }, 180)) << name;
  }
}

TEST(AutoBattle, GoesOnToTheNextSpawnPointWithoutShooting) {
  TestWorld battle;
  // No monster has been spawned yet, so the only thing to walk to is the centre of this call.
  battle.controller().addCallEnemy(1, {.centre = {1500, 900}, .position = {}, .bMainConjure = true});
  battle.controller().m_nBattleType = BT_TYPE_AUTO;
  EXPECT_TRUE(battle.runUntil([&] {
    return BattleUtil::distance(battle.role().m_position, {1500, 900}) < 30;
  }));
  EXPECT_FALSE(world().statistics.m_bIsUseGun);
}

TEST(DodgePoints, LieOnOpenGround) {
  // With cells of 40, the point at 60, 60 falls on the blocked cell in column 1 of the middle row,
  // while 140, 20 is open. Ten calls must all avoid the blocked one.
  TestWorld battle({.plan = {"....", ".#..", "...."},
                    .soldierAt = {20, 20},
                    .objects = {placed(203, {60, 60}), placed(203, {140, 20})}});
  for (int i = 0; i < 10; ++i) EXPECT_EQ(RoleEludePointManger::getEludePoint(), (Point{140, 20}));
}

TEST(Role, TheCameraStopsWhenHeFalls) {
  TestWorld battle({.soldierAt = {900, 600}});
  const auto seen = [] {
    // Gives the place of the object layer's origin inside the map container. It moves left as the
    // camera follows him to the right, so an unchanged x means a resting camera.
    return Effects::convert(world().map.getObjLayer(), {}, world().map.getMapContainer());
  };
  const Point atStart = seen();
  battle.role().move(0);
  battle.run(0.3);
  battle.role().setState(ST_DIE);
  const Point atDeath = seen();
  EXPECT_LT(atDeath.x, atStart.x);
  battle.run(0.5);
  EXPECT_EQ(seen().x, atDeath.x);
}

TEST(Role, HisTargetArrowStartsAnewOverTheNextTarget) {
  TestWorld battle;
  battle.role().attack();
  const auto arrowOver = [&](Point place) {
    battle.spawn(dummyMonster, place);
    battle.frame();
    battle.frame();
    // The Ref keeps the old arrow alive. Otherwise a new one could get the same address, and
    // comparing the pointers would prove nothing.
    return Ref(world().map.getObjLayer().getChildElement("ani_effect_par046_1"));
  };
  // The second monster is nearer than the first, so he changes his target while both live. The
  // third comes after his target has died, the other way to change.
  const auto first = arrowOver({700, 300}), second = arrowOver({300, 500});
  ASSERT_TRUE(first && second);
  EXPECT_NE(first, second);
  battle.role().m_tTarget->setState(ST_DIE);
  battle.frame();
  const auto third = arrowOver({400, 300});
  ASSERT_TRUE(third);
  EXPECT_NE(second, third) << "also when the last one has died";
}

TEST(Role, AFrostGunmansBulletHoldsHimAwayFromIce) {
  constexpr int frostVolley = 25;
  TestWorld battle;
  // The buff is taken from the bullet group's own row, so the test covers the table entry as well
  // as its effect on him.
  BuffFactory::createBuff(battle.role(), BattleUtil::bulletGroup(frostVolley)->bulletBuff);
  battle.run(0.4);
  EXPECT_TRUE(battle.role().m_bIsImprison);
}
