/*
 * Checks how monsters appear, find the soldier, attack, take hits and die, and how their strength
 * and abilities are worked out. A test builds a MonsterWorld, puts monsters in and lets time run
 * until a state, a behaviour or a wound shows up. Two values are watched: m_nState is what the
 * body is doing, m_nBehavior what the monster is after, and a monster in pursuit also has
 * m_tTarget. A freshly spawned monster is still appearing and cannot be hit, so tests of later
 * conduct start from appeared(). The parsing, drawing and level rules are called directly, without
 * a world.
 */
#include "tests/support/monsters.h"

#include <gtest/gtest.h>

#include <set>

#include "Battle/Effects/Effects.h"
#include "Battle/Monsters/BlastEnemy.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/GameMap.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "platform/device/bridges.h"
#include "tests/support/files.h"

using namespace BattleUtil;

TEST(Monster, AppearsWalksUpStrikesAndDies) {
  MonsterWorld battle;
  // A weak reference does not keep the monster alive, so the last check can tell that the world
  // has let go of it.
  Weak<CommonEnemy> monster = &battle.spawn<CommonEnemy>(walker, {800, 300});
  // While it appears it is hidden and a blow has no effect. It also keeps its place for that time,
  // as the check after 1.3 seconds shows.
  EXPECT_FALSE(battle.strike(*monster.get()));
  EXPECT_FALSE(monster->m_armature->getVisible());
  battle.run(1.3);
  EXPECT_EQ(monster->m_position, Point(800, 300));
  EXPECT_TRUE(battle.runUntil([&] { return battle.isSoldierHurt(); }, 20));

  EXPECT_TRUE(battle.strike(*monster.get()));
  EXPECT_EQ(world().statistics.m_nKillMonsterNum, 1);
  battle.run(0.1);
  EXPECT_FALSE(monster);
}

TEST(Monster, ItsBlowsReachAllRoundIt) {
  for (int degrees = 0; degrees < 360; degrees += 30) {
    // A new world for each direction, because a soldier once hurt would let the next direction
    // pass unseen.
    MonsterWorld battle;
    battle.appeared(walker, GetPointByAngle(degrees, battle.soldier().m_position, 85));
    EXPECT_TRUE(battle.runUntil([&] { return battle.isSoldierHurt(); }, 1)) << degrees;
  }
}

TEST(Monster, StrikesByItsIntervalAndMissesWhoHasLeft) {
  MonsterWorld battle;
  auto& monster = battle.appeared(walker, {380, 300});
  const auto strikes = [&] { return monster.m_nState == ST_ATTACK; };
  ASSERT_TRUE(battle.runUntil(strikes));
  const double first = world().clock;
  // He leaves after the blow has begun, so reach has to be judged when it lands and not when it
  // starts.
  battle.soldier().setPosition({460, 300});
  // Waits for the end of the first blow; without this the next wait would be over at once with the
  // same attack. The two seconds run from the start of one blow to the start of the next.
  battle.runUntil([&] { return !strikes(); });
  EXPECT_FALSE(battle.isSoldierHurt());
  ASSERT_TRUE(battle.runUntil(strikes));
  EXPECT_NEAR(world().clock - first, 2, 0.05);
}

TEST(Monster, ShowsThreeFacingsAndMirrorsTheRight) {
  MonsterWorld battle;
  auto& monster = battle.spawn<CommonEnemy>(walker, {800, 300});
  // Angles run from 0 at the right over 90 at the top. The right half is mirrored with scaleX -1,
  // but 90 and 270 themselves are not. Walking at 45 degrees has another id than at 0 and is
  // mirrored all the same, so the facing and the mirroring are chosen separately.
  for (auto [state, degrees, id, scaleX] : {std::tuple{ST_WALK, 0, 4, -1},
                                            {ST_STAND, 90, 0, 1},
                                            {ST_HURT, 270, 11, 1},
                                            {ST_ATTACK, 300, 8, -1},
                                            {ST_DIE, 200, 1, 1},
                                            {ST_WALK, 45, 3, -1}}) {
    const SpriteAction action = monster.getActionId(state, toRadians(degrees));
    EXPECT_EQ(action.id, id) << degrees;
    EXPECT_EQ(action.scaleX, scaleX) << degrees;
  }
}

TEST(Monster, ThoseWhoShootHitFromAfar) {
  for (int shooter : {gunman, wildPet}) {
    MonsterWorld battle;
    auto& monster = battle.appeared(shooter, {700, 300});
    EXPECT_TRUE(battle.runUntil([&] { return battle.isSoldierHurt(); }, 4)) << shooter;
    // Measured after the hit, so the monster has not walked up to him first.
    EXPECT_GT(distance(monster.m_position, battle.soldier().m_position), 300);
  }
}

TEST(Monster, ThoseWhoShootAlsoHitCloseBelowAndAboveAWall) {
  std::vector<std::string> plan(25, std::string(40, '.'));
  for (int row : {7, 8, 20, 21}) plan[row] = std::string(40, '#');  // from 640 to 720, and from 120 to 200
  for (int kind : {int(gunman), int(scorpion)})
    for (double y : {635, 205})
      for (Point at : {Point{860, y}, Point{340, y}, Point{700, 420}}) {
        // Without speed the monster cannot look for a better place and must hit from where it was
        // put.
        MonsterWorld battle({.plan = plan, .soldierAt = {600, y}});
        battle.appeared(kind, at).m_nMoveSpeed = 0;
        EXPECT_TRUE(battle.runUntil([&] { return battle.isSoldierHurt(); }, 15))
            << kind << " from " << at.x << "," << at.y << " at " << y;
      }
}

TEST(Monster, PatrolsUntilTheSoldierIsInSight) {
  MonsterWorld battle;
  auto& monster = battle.appeared(walker, {1700, 900});
  EXPECT_TRUE(battle.runUntil([&] { return monster.m_nBehavior == CommonEnemy::BEHAVIOR_PATROL; }, 5.1));
  // Patrolling and waiting take turns as long as nobody is in sight.
  EXPECT_TRUE(battle.runUntil([&] { return monster.m_nBehavior == CommonEnemy::BEHAVIOR_WAIT; }, 2));
  EXPECT_FALSE(monster.m_tTarget);
  // Now 500 away instead of far off: one frame is enough to begin the pursuit.
  battle.soldier().setPosition({1200, 900});
  battle.frame();
  EXPECT_EQ(monster.m_nBehavior, CommonEnemy::BEHAVIOR_TRACE);
}

TEST(Monster, FindsItsWayRoundAWall) {
  std::vector<std::string> plan(16, std::string(24, '.'));
  // The wall stands at x 480 to 520 and reaches from the bottom up to y 480, so the way round
  // leads over its top.
  for (int row = 4; row < 16; ++row) plan[row][12] = '#';
  MonsterWorld battle({.plan = plan, .soldierAt = {300, 100}});
  auto& shooter = battle.appeared(gunman, {700, 100});
  EXPECT_TRUE(
      battle.runUntil([&] { return shooter.m_nState == ST_ATTACK && shooter.m_position.y > 400; }, 40));
  battle.strike(shooter);
  battle.appeared(runner, {700, 100});
  EXPECT_TRUE(battle.runUntil([&] { return battle.isSoldierHurt(); }, 20));
}

TEST(Monster, ComesRoundABuildingToWhoStandsAtItsWallOrAtTheMapsEdge) {
  for (int kind : {int(runner), int(gunman)})
    for (double width : {1920, 940}) {
      // He stands at x 940 in both cases, 21 beyond the building's right side at 919. In the
      // narrow map the same place is also its edge, which leaves very little room to come round.
      // The monster starts on the other side.
      MonsterWorld battle({.size = {width, 1280}, .soldierAt = {std::min(width, 940.0), 600}});
      world().map.createObjectBlock({801, 401, 118, 398});
      battle.appeared(kind, {740, 600});
      EXPECT_TRUE(battle.runUntil([&] { return battle.isSoldierHurt(); }, 20)) << kind << " " << width;
    }
}

/// How often it hurts the soldier in half a minute. He may walk to and fro where one of its facings ends and
/// the next begins, and be slowed by what he burns.
int woundsBy(int kind, bool strafes, bool isSlowed) {
  MonsterWorld battle({.soldierAt = {600, 600}});
  auto& monster = battle.appeared(kind, {600, 600});
  int wounds = 0;
  for (int tenth = 0; tenth < 300; ++tenth) {
    // He changes sides every 0.2 seconds: tenths 0 and 1 at 160 degrees, 2 and 3 at 140, and so
    // on.
    const double degrees = strafes && tenth / 2 % 2 ? 140 : 160;
    // Put back to a distance of 80 each time, so that walking does not enter into the count.
    battle.soldier().setPosition(GetPointByAngle(degrees, monster.m_position, 80));
    monster.setFaceAngle(toRadians(degrees));
    // Laid on anew every 0.3 seconds, a hundred times in all, so an attack would hardly ever
    // finish if a change of speed restarted it.
    if (isSlowed && tenth % 3 == 0) BuffFactory::createBuff(monster, BUFF_REDUCE_SPEED, {.nBuffTime = 20});
    const double life = battle.soldier().getPro(PRO_HP);
    battle.run(0.1);
    // Adds one if he has lost life in this tenth; two hits within it would count as one.
    wounds += battle.soldier().getPro(PRO_HP) < life;
  }
  return wounds;
}

TEST(Monster, NeitherATurnNorASlowdownBeginsItsAttackAnew) {
  for (int kind : {walker, gunman}) {
    const int standing = woundsBy(kind, false, false);
    // Without a fair number of wounds as a measure, the two comparisons below would prove little.
    ASSERT_GT(standing, 5);
    EXPECT_NEAR(woundsBy(kind, true, false), standing, 2) << kind;
    // Slowness may cost some blows but not half of them: with 14 standing, more than 7 are wanted.
    EXPECT_GT(woundsBy(kind, false, true), standing / 2) << kind;
  }
}

TEST(Monster, TheFierceRushForThreeSeconds) {
  MonsterWorld battle;
  // Ten seconds pass before the monster comes, so the rush has to be timed from its own appearance
  // and not from the start of the battle.
  battle.run(10);
  auto& monster = battle.appeared(runner, {580, 300});
  const double walk = monster.m_nMoveSpeed;
  battle.run(0.2);
  // m_nMoveSpeed stays the plain speed; getMoveSpeed() adds the rush to it. After 3.2 seconds both
  // are the same again.
  EXPECT_NEAR(monster.getMoveSpeed(), walk * 1.6, 1e-6);
  battle.run(3);
  EXPECT_NEAR(monster.getMoveSpeed(), walk, 1e-6);
}

TEST(Monster, TheTimidRunAwayOnce) {
  MonsterWorld battle;
  auto& monster = battle.appeared(coward, {380, 300});
  battle.frame();
  battle.toughen(monster);
  // Set after toughen(), so that this is the life which counts. Blows of 1 hardly change it.
  monster.setPro(PRO_HP, 400000);
  for (int frames = 0; frames < 85; ++frames, battle.frame()) {
    battle.strike(monster, 1);
    // While it runs away a hit must not make it stagger, or it would stop under steady fire.
    ASSERT_EQ(monster.m_nState, ST_WALK);
  }
  // 85 frames at 30 a second are 2.83 seconds, covered at 1.3 times its usual speed.
  EXPECT_NEAR(distance(monster.m_position, {380, 300}), monster.m_nMoveSpeed * 1.3 * 85 / 30, 10);
  battle.run(0.3);
  // The flight is over after about 3.1 seconds, and another hit does not start a second one.
  battle.strike(monster, 1);
  EXPECT_NE(monster.m_nBehavior, CommonEnemy::BEHAVIOR_ESCAPE);
  EXPECT_NEAR(monster.getMoveSpeed(), monster.m_nMoveSpeed, 1e-6);
}

TEST(Monster, AStunnedOneOnlyFlinchesAndRunsAwayLater) {
  MonsterWorld battle;
  auto& monster = battle.appeared(coward, {380, 300});
  battle.frame();
  battle.toughen(monster);
  monster.setPro(PRO_HP, 400000);
  // Lasts through the first 2.3 seconds that are checked and has worn off after 5.3.
  BuffFactory::createBuff(monster, BUFF_STUN, {.nBuffTime = 500});
  const Point place = monster.m_position;
  for (int hits = 0; hits < 20; ++hits) battle.strike(monster, 1);
  ASSERT_EQ(monster.m_nState, ST_HURT);
  battle.run(2);
  const double pose = monster.m_armature->getProgress();
  battle.run(0.3);
  // The animation stands still as well as the body. A flinch under the stun must not use up the
  // one flight, which the next hit after it sets off.
  EXPECT_EQ(monster.m_armature->getProgress(), pose);
  EXPECT_EQ(monster.m_position, place);
  battle.run(3);
  battle.strike(monster, 1);
  EXPECT_EQ(monster.m_nBehavior, CommonEnemy::BEHAVIOR_ESCAPE);
}

TEST(Monster, TheSlyChangeTheirPlaceAndComeBack) {
  MonsterWorld battle;
  auto& monster = battle.appeared(swordsman, {380, 300});
  ASSERT_TRUE(battle.runUntil([&] { return monster.m_nBehavior == CommonEnemy::BEHAVIOR_MOVE_RANDOM; }, 30));
  ASSERT_TRUE(battle.runUntil([&] { return monster.m_nBehavior != CommonEnemy::BEHAVIOR_MOVE_RANDOM; }, 4.1));
  // More than 200 from where it stood, so it has really changed its place before it returns to
  // attack.
  EXPECT_GT(monster.m_position.x, 580);
  EXPECT_TRUE(battle.runUntil([&] { return monster.m_nState == ST_ATTACK; }, 20));
}

TEST(Monster, TurnsOnTheCalledFriendUntilHeIsGone) {
  MonsterWorld battle;
  auto& helper = battle.spawn(dummyTrap, {900, 300});
  battle.controller().m_tRoleFriend = &helper;
  auto& monster = battle.appeared(walker, {820, 300});
  battle.run(0.2);
  EXPECT_EQ(monster.m_tTarget, &helper);
  // The friend goes while the monster is still staggering. When it recovers it must not cling to
  // the target that has gone, but turn to the soldier.
  monster.setState(ST_HURT);
  helper.setState(ST_DEAD);
  EXPECT_TRUE(battle.runUntil([&] { return battle.isSoldierHurt(); }, 20));
}

TEST(Monster, OneWhoIsHurtCallsItsGroupOnly) {
  MonsterWorld battle;
  auto &hurt = battle.appeared(walker, {800, 300}), &mate = battle.appeared(walker, {1800, 1200}),
       &stranger = battle.appeared(walker, {1800, 1100});
  hurt.setEnemyGroupID(4);
  mate.setEnemyGroupID(4);
  // Both are far away and on patrol, so a target can reach them only by the call. The group's
  // number decides, not the distance: the stranger stands close to the mate.
  for (CommonEnemy* far : {&mate, &stranger}) far->setBehavior(CommonEnemy::BEHAVIOR_PATROL);
  hurt.setState(ST_HURT);
  battle.frame();
  EXPECT_EQ(mate.m_tTarget, &battle.soldier());
  EXPECT_FALSE(stranger.m_tTarget);
}

TEST(Monster, ElitesSeldomStaggerAndAreNeverThrownBack) {
  MonsterWorld battle;
  auto &plain = battle.appeared(walker, {1400, 300}), &elite = battle.appeared(walker, {1400, 900});
  elite.initEliteFeture();
  const auto staggers = [&](CommonEnemy& monster) {
    battle.toughen(monster);
    int count = 0;
    // Back to ST_STAND after each blow, so that every one of the thousand is a trial of its own.
    // About 51 in a hundred stagger the plain one and 5 the elite.
    for (int hits = 0; hits < 1000; ++hits, monster.setState(ST_STAND)) {
      battle.strike(monster, 1);
      count += monster.m_nState == ST_HURT;
    }
    monster.setPosition({1400, 600});
    // Thrown at angle 0, to the right. The plain one ends near 1400 + 250 = 1650, while the elite
    // does not even leave ST_STAND.
    monster.callFriHitBack(0, {});
    return count;
  };
  EXPECT_NEAR(staggers(plain), 510, 50);
  EXPECT_NEAR(staggers(elite), 52, 25);
  EXPECT_EQ(elite.m_nState, ST_STAND);
  battle.runUntil([&] { return plain.m_nState != CommonEnemy::ENEMY_HITBACK; });
  EXPECT_NEAR(plain.m_position.x, 1650, 20);
}

TEST(Monster, OneInAPetsShapeGetsOverAHit) {
  MonsterWorld battle;
  auto& monster = battle.appeared(wildPet, {1000, 300});
  monster.setState(ST_HURT);
  EXPECT_TRUE(battle.runUntil([&] { return monster.m_nState != ST_HURT; }, 1.3));
}

TEST(Monster, AnElitesBodyComesBackPlainAndItsBarGoes) {
  struct : BattleHud {
    void updateBossHp(const Actor& boss) override { shown = &boss; }
    void removeBossHpBar(const Actor&) override { shown = nullptr; }
    const Actor* shown = nullptr;
  } hud;
  MonsterWorld battle({.hud = &hud});
  auto& elite = battle.appeared(walker, {800, 300});
  // Held here so that it can be recognised when the next monster is given the same body.
  const Ref<HXUIElement> body = elite.m_element;
  const size_t parts = body->getChildren().size();
  elite.initEliteFeture();
  elite.initGoldFeture();
  EXPECT_EQ(elite.m_nAttackDis, 135);
  battle.run(0.5);
  battle.strike(elite, 1);
  EXPECT_EQ(hud.shown, &elite);
  battle.strike(elite);
  EXPECT_EQ(hud.shown, nullptr);

  // Gives the dead monster's body back. The next one of its kind gets it, so the scale, added
  // parts and colour of the elite must have been taken off.
  battle.frame();
  auto& next = battle.appeared(walker, {800, 300});
  ASSERT_EQ(next.m_element, body);
  EXPECT_EQ(body->getScaleX(), 1);
  EXPECT_EQ(body->getChildren().size(), parts);
  EXPECT_EQ(next.m_armature->getColor(), Color());
}

TEST(Monster, TheLastOneTopplesAndWinsTheBattle) {
  MonsterWorld battle({.enemyNum = 1});
  const size_t before = world().map.getObjLayer().getChildren().size();
  Weak<CommonEnemy> last = &battle.appeared(walker, {800, 300});
  // Marked as an extra enemy, so its death does not count towards the one that the stage expects,
  // and the battle goes on.
  auto* summoned = world().sprites.create<CommonEnemy>(walker, {.at = {900, 300}, .bExEnemy = true});
  summoned->setState(ST_DIE);
  EXPECT_FALSE(battle.controller().m_bBattleEnd);

  battle.strike(*last.get());
  EXPECT_TRUE(battle.controller().m_bBattleEnd);
  // The battle is already won, but the last body is still falling and the flag for its animation
  // is up. Seven seconds later it must be down, and the win reported exactly once.
  battle.run(0.6);
  EXPECT_EQ(last->m_nState, ST_DIE);
  EXPECT_TRUE(battle.controller().m_bLastMonsterDieAni);
  battle.run(7);
  EXPECT_FALSE(battle.controller().m_bLastMonsterDieAni);
  EXPECT_EQ(battle.plain().ends, std::vector<std::string>{"won"});
  // Nothing is left of their deaths but the two hidden bodies and the layer of the damage numbers.
  EXPECT_LE(world().map.getObjLayer().getChildren().size(), before + 3);
}

TEST(Monster, IsAsMuchStrongerAsModeAndServerWant) {
  GlobalData.m_tSysSetUp->set("vnLevelPress", list({400, 5, 800, 7, 10, 100}));
  // Gives the factors of attack and life as the two coordinates of a point, so that one distance
  // checks both. The life must also be full, since a raised maximum alone would leave the monster
  // wounded.
  const auto strength = [](int mode, const char* adjust) {
    MonsterWorld battle({.mode = mode, .battleData = table({{"sPropertyAjust", adjust}})});
    auto& monster = battle.spawn(walker, {800, 300}, battle.soldier().m_nNpcLevel + 7);
    EXPECT_EQ(monster.getPro(PRO_HP), monster.getPro(PRO_MAX_HP));
    return Point{monster.getPro(PRO_ATT) / monster.getOriPro(PRO_ATT),
                 monster.getPro(PRO_HP) / monster.getOriPro(PRO_HP)};
  };
  // Seven levels above the soldier add 0.43 to both factors. In the bio mode the server's text
  // decides instead: "10|-20|0" makes 1 + 0.10 and 1 - 0.20.
  EXPECT_LT(distance(strength(BT_MODE_NORMAL, ""), {1.43, 1.43}), 1e-9);
  EXPECT_LT(distance(strength(BT_MODE_BIO, "10|-20|0"), {1.1, 0.8}), 1e-9);
  EXPECT_LT(distance(strength(BT_MODE_NEW, ""), {11, 100}), 1e-9);
}

TEST(Monster, SuppressionGrowsWithTheGapOfLevels) {
  const auto steps = list({400, 5, 800, 7, 10, 2000});
  // A gap of 9 gives 0.10 more than one of 8. The gap is not everything: 28 against 20 gives 0.53,
  // while 27 against 19, just as far apart, gives nothing.
  for (auto [monster, player, share] :
       {std::tuple{20, 20, 0.0}, {23, 20, 0.05}, {24, 20, 0.22}, {28, 20, 0.53}, {29, 20, 0.63}, {27, 19, 0}})
    EXPECT_NEAR(levelSuppression(monster, player, steps->items()), share, 1e-9) << monster;
}

TEST(Monster, ElitesDrawTheirAbilitiesFromOnePool) {
  EXPECT_TRUE(parseFeatureSkills("-1").empty());
  // Read in pairs of id and level, so seven numbers give three abilities and the odd 5 at the end
  // is dropped. "-1" stands for none.
  FeatureSkillList pool = parseFeatureSkills("13_1_9_2_7_1_5");
  // A count of 0 takes the whole pool.
  EXPECT_EQ(drawFeatureSkills(pool, 0), (FeatureSkillList{{13, 1}, {9, 2}, {7, 1}}));
  std::set<int> drawn;
  // Each draw takes its ability out of the pool, so three elites differ. A fourth draw still finds
  // one, so an empty pool is filled again.
  for (int elites = 0; elites < 3; ++elites) drawn.insert(drawFeatureSkills(pool, 1).at(0).id);
  EXPECT_EQ(drawn.size(), 3u);
  EXPECT_EQ(drawFeatureSkills(pool, 1).size(), 1u);
}

TEST(Monster, AvengersAndSpidersKeepTheirOwnAbility) {
  MonsterWorld battle;
  for (auto [kind, ability] : {std::pair{walker, 13}, {avenger, 9}, {spider, 8}}) {
    auto& monster = battle.spawn<CommonEnemy>(kind, {800, 300});
    // Ability 999 is left out for the walker, although a count of 0 asks for everything. The other
    // two ignore the pool and have just their own.
    FeatureSkillList pool{{13, 1}, {999, 1}};
    monster.initFeatureSkill(pool, 0);
    EXPECT_EQ(monster.m_tSkillList, (FeatureSkillList{{ability, 1}}));
  }
}

TEST(Monster, ASpidersBlastReachesAsFarAsItWasTold) {
  // The soldier stands about 300 away: 290 falls short and 310 reaches him. A range of 0 hurts
  // nobody and does not mean boundless.
  for (auto [range, hurts] : {std::pair{0, false}, {290, false}, {310, true}}) {
    MonsterWorld battle;
    auto& monster = battle.appeared<BlastEnemy>(spider, {600, 300});
    monster.m_nAOERange = range;
    battle.strike(monster);
    EXPECT_EQ(monster.m_nState, ST_DEAD);
    EXPECT_EQ(battle.isSoldierHurt(), hurts) << range;
    // A spider that bursts is not counted as a kill.
    EXPECT_EQ(world().statistics.m_nKillMonsterNum, 0);
  }
}

TEST(Monsters, OneWithoutPropertiesGoesAndCountsAsGone) {
  MonsterWorld battle({.enemyNum = 1});
  auto& row = const_cast<NpcTemplate&>(*BattleUtil::npcTemplate(walker));
  // Changed before the spawn, so that the monster looks for properties that do not exist. It
  // cannot live, but must be counted as gone, or a stage with one enemy would never end.
  row.NpcAttribute = 999;
  battle.spawn<CommonEnemy>(walker, {600, 300});
  battle.run(3);
  EXPECT_EQ(battle.plain().ends, std::vector<std::string>{"won"});
}

TEST(Monsters, OnlyHumanoidMonstersRoar) {
  MonsterWorld battle;
  battle.run(1);
  EXPECT_FALSE(world().sprites.m_bExistHumenEnemy);
  battle.spawn<CommonEnemy>(walker, {600, 300});
  battle.run(1);
  EXPECT_TRUE(world().sprites.m_bExistHumenEnemy);
}

TEST(Monsters, MinorsSeeNoneBleedToDeath) {
  // Written before the world is made. It turns the rule on for the project, and the system's
  // setting then says whether it applies to this player.
  putFile("project.conf", "<project><NeedIndulge>1</NeedIndulge></project>");
  MonsterWorld battle;
  // The minor comes first: both share one world, and an effect left by the adult's kill would be
  // found in his turn.
  for (bool isMinor : {true, false}) {
    GlobalData.m_tSysSetUp->set("bNeedIndulge", isMinor);
    battle.strike(battle.appeared(walker, {600, 300}));
    const auto bleeds = [] {
      return world().map.getObjLayer().getChildElement("CellBattleDeadBleed_ani") != nullptr;
    };
    EXPECT_NE(battle.runUntil(bleeds, 3), isMinor);
  }
}

TEST(Monsters, VariantsShareTheirTexturePack) {
  TestWorld battle;
  // The trailing numbers after an underscore mark a variant and are cut off to find the pack. The
  // 7 in "ani_ogre7" belongs to the name and stays.
  for (auto [model, pack] :
       {std::pair{"ani_ogre_b_2_1", "ani_ogre_b.plist"}, {"ani_ogre7", "ani_ogre7.plist"}}) {
    Effects::loadMonsterArmature(model);
    EXPECT_EQ(Bridge::lastCall("HXDataFile", "loadArmatureFile")->args->get(2), pack);
  }
}
