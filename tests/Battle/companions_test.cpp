// The soldiers who copy other players: the opponent of a duel and the friend who is called.
#include <gtest/gtest.h>

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Pets/Pet.h"
#include "Battle/Player/PvPPlayer.h"
#include "Battle/Player/RoleFriend.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Skills/BlackHole.h"
#include "Battle/Skills/RoleSkill.h"
#include "Battle/World/GameMap.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalDefine.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/Stages/WndPointDetail.h"
#include "tests/support/fight.h"
#include "tests/support/monsters.h"
#include "tests/support/pets.h"
#include "tests/support/player.h"

namespace {
// The first three are templates that are placed or spawned on the map; nitrogenFreeze is the
// number of a skill.
constexpr int opponentTemplate = 3, dodgePoint = 203, oilDrum = 261, nitrogenFreeze = 127;

// A plain opponent with a gun that reaches 400, no skills and no pets. Each test names just the
// fields that matter to it: rival({{"nAttack", 0}}) still has a life of 100000 but does no harm
// with his shots.
Ref<Table> rival(Fields more = {}) {
  auto data = table(
      {{"sCompetitorName", "Bea"},
       {"nCompetitorLevel", 9},
       {"nCompetitorSex", 1},
       {"nAttack", 500},
       {"nDefense", 20},
       {"nHp", 100000},
       {"vsAnimationIndexCode",
        list(
            {R"([{"dressedType":7,"dressedPart":"gun","dressedAni":"ani_ui_gun002","gun_index":1,"shootRange":400}])"})}});
  for (const auto& [field, value] : more) data->set(field, value);
  return data;
}

// The dodge point lies far below the line on which both fighters stand, so a dodge shows as a
// change of y.
WorldSetUp duel(Ref<Table> data, Point at = {1200, 300}, int mode = BT_MODE_ARENA) {
  return {.mode = mode,
          .objects = {placed(opponentTemplate, at), placed(dodgePoint, {900, 900})},
          .battleData = data};
}

// Holds only while the world of a duel exists; there is nobody to refer to before or after it.
PvPPlayer& opponent() { return *PvPPlayer::current(); }

/// He stands near, never shoots, and uses his one skill when he is told to.
struct SkillDuel : TestWorld {
  // A shootSpeed of 0 keeps his gun quiet, so whatever hurts the soldier comes from the skill. The
  // mode is that of the mines because there he does not dodge, which would change the distances.
  explicit SkillDuel(int skillId)
      : TestWorld(
            duel(rival({{"vsAnimationIndexCode",
                         list({R"([{"dressedType":7,"dressedPart":"gun","gun_index":1,"shootSpeed":0}])"})},
                        {"vnSkillId", list({skillId})},
                        {"vnSkillLevel", list({1})},
                        {"vnSkillType", list({1})}}),
                 {600, 300}, BT_MODE_MINE_PVP)) {
    // The same seed for each test keeps chance from deciding whether a skill hits.
    Random::seed(1);
    // The soldier must outlive the skill. The tests take a life below 1e6 as the sign that he was
    // hurt.
    MonsterWorld::toughen(soldier());
    // Otherwise he could use the skill before the test does, and useSkill(1) would find it spent.
    opponent().m_tRoleSkillManager.m_bCanAutoUse = false;
    run(0.2);
  }
  void shootBlackHole() {
    // Builds the soldier's own black hole from the data of its first level, without a button or a
    // place in his kit.
    RoleSkill::create(role(), *SkillProcess::getSkillInfo(AllSkill::blackHole, 1))->use();
  }
};
}  // namespace

// Gives the opponent a full set of data and checks that each part arrives: speed, looks, gun,
// level, life, effects and skills.
TEST(Opponent, IsThePlayerWhomHeCopies) {
  MonsterWorld battle(duel(rival({{"vnSkillId", list({101, 120, 102})},
                                  {"vnSkillLevel", list({2, 1, 3})},
                                  {"vnSkillType", list({1, 2, 1})},
                                  {"vnEffectType", list({int(EP_ADD_CRIT_HURT), int(EP_CHANGE_SPEED)})},
                                  {"vnEffectValue", list({2500, 7000})},
                                  {"vsEffectAddValue", list({"", ""})},
                                  {"vnValueType", list({1, 1})}})));
  // Effect values count in ten-thousandths, as the critical hurt below shows: 2500 becomes 0.25.
  // The 7000 for speed would be 0.7 by that measure, yet 1.5 times the base speed is expected, so
  // the gain stops at half.
  EXPECT_DOUBLE_EQ(opponent().getMoveSpeed(), 1.5 * opponent().m_nMoveSpeed);
  EXPECT_EQ(opponent().m_armature->getArmatureName(), "ani_chara_girl001");
  EXPECT_EQ(*opponent().m_armature->getDisplayData("gun"), "ani_gun_gun002");
  EXPECT_EQ(opponent().m_tWeapon->m_nFireRange, 400);
  EXPECT_EQ(opponent().m_nNpcLevel, 9);
  EXPECT_EQ(opponent().getPro(PRO_MAX_HP), 100000);
  EXPECT_DOUBLE_EQ(opponent().getPro(PRO_CRIT_HURT_DIR), 0.25);
  EXPECT_GT(opponent().getPro(PRO_HURT_HDR), 0);
  EXPECT_EQ(opponent().m_kit.skills.at(2).id, 102);
  // The opponent is a role too, but he must not take the player's place as the world's role.
  EXPECT_EQ(&battle.role(), world().role);
}

// He starts 1200 to the right, out of his gun's reach of 400, so he has to walk first and keeps
// his fire until he is near.
TEST(Opponent, ClosesInShootsAndStopsWhenTheSoldierHasFallen) {
  MonsterWorld battle(duel(rival(), {1200, 300}, BT_MODE_MINE_PVP));
  battle.frame();
  EXPECT_TRUE(opponent().isWalking());
  EXPECT_FALSE(opponent().m_bShotSwitchOpen);
  EXPECT_TRUE(battle.runUntil([&] { return battle.isSoldierHurt(); }));

  battle.soldier().setState(ST_DIE);
  // The stamp changes with each shot. If it is the same a second later, he has not fired at the
  // fallen soldier.
  const double lastShot = opponent().m_tWeapon->m_nShotStamp;
  battle.run(1);
  EXPECT_EQ(opponent().m_tWeapon->m_nShotStamp, lastShot);
}

// His attack is 0, so the soldier lives through the three seconds in which he shoots.
TEST(Opponent, IsHitByBulletsAndDodgesInTheArenaAlone) {
  for (int mode : {BT_MODE_ARENA, BT_MODE_MINE_PVP}) {
    TestWorld battle(duel(rival({{"nAttack", 0}}), {600, 300}, mode));
    battle.role().attack();
    battle.run(3);
    EXPECT_LT(opponent().getPro(PRO_HP), 100000);
    EXPECT_TRUE(opponent().m_hpBar->getVisible());
    // Both sides are conditions: he must have left y = 300 for the dodge point in the arena, and
    // must not have done so in the mine duel.
    EXPECT_EQ(opponent().m_position.y > 350, mode == BT_MODE_ARENA);
  }
}

TEST(Opponent, UsesHisSkillsByHimselfUntilHeCeasesFire) {
  for (bool ceases : {false, true}) {
    TestWorld battle(duel(rival({{"nAttack", 0},
                                 {"vnSkillId", list({103})},
                                 {"vnSkillLevel", list({1})},
                                 {"vnSkillType", list({1})}}),
                          {600, 300}, BT_MODE_MINE_PVP));
    MonsterWorld::toughen(battle.soldier());
    if (ceases) opponent().ceaseFire();
    // runUntil tells whether the beam came within 25 seconds. Once he has ceased fire it has to
    // run the whole time and give false.
    EXPECT_EQ(battle.runUntil([&] { return battle.soldier().m_bAttackByLaser; }, 25), !ceases);
  }
}

TEST(Opponent, HasATurretThatShootsAtTheSoldierAlone) {
  SkillDuel battle(AllSkill::pulse);
  ASSERT_TRUE(opponent().useSkill(1));
  // His gun is quiet in SkillDuel, so the loss of life is the turret's work. The next line sees to
  // it that the turret spares its owner.
  EXPECT_TRUE(battle.runUntil([&] { return battle.soldier().getPro(PRO_HP) < 1e6; }));
  EXPECT_EQ(opponent().getPro(PRO_HP), 100000);
}

TEST(Opponent, HisBlastsHurtTheSoldierAlone) {
  for (int skill : {int(AllSkill::storm), int(AllSkill::blackHole), nitrogenFreeze}) {
    SkillDuel battle(skill);
    // Brings the soldier within 100 of the opponent, so that blasts with a small reach get him as
    // well.
    battle.soldier().setPosition({500, 300});
    ASSERT_TRUE(opponent().useSkill(1));
    EXPECT_TRUE(battle.runUntil([&] { return battle.soldier().getPro(PRO_HP) < 1e6; })) << skill;
    EXPECT_EQ(opponent().getPro(PRO_HP), 100000);
  }
}

TEST(Opponent, WithoutASkillStaysWhereBothCanHit) {
  MonsterWorld battle(duel(rival(), {1200, 300}, BT_MODE_MINE_PVP));
  battle.run(8);
  // The distance is given as its square, hence 200 * 200. He starts far off and has to come
  // closer, but not so close that the two stand in each other.
  EXPECT_GT(opponent().getDisFromTarget(battle.soldier()), 200 * 200);
}

TEST(Opponent, DragsTheSoldierToHisBlackHoleForAWhile) {
  SkillDuel battle(AllSkill::blackHole);
  ASSERT_TRUE(opponent().useSkill(1));
  ASSERT_TRUE(battle.runUntil([&] { return battle.soldier().m_bAttractByBlackHole; }));
  // First the pull has to begin, then to end. A speed of 0 afterwards means that the drag does not
  // leave the soldier gliding on.
  ASSERT_TRUE(battle.runUntil([&] { return !battle.soldier().m_bAttractByBlackHole; }));
  EXPECT_EQ(battle.soldier().m_tMoveCtrl.getSpeed(), 0);
}

TEST(Opponent, StaysAtHisBeamWhenABlackHoleOpensAndComesToRestWhenHeHasWon) {
  SkillDuel battle(AllSkill::laser);
  // The soldier's black hole is under way before the beam starts, so that it opens while the
  // opponent is still bound to his laser.
  battle.shootBlackHole();
  ASSERT_TRUE(opponent().useSkill(1));
  const Point stood = opponent().m_position;
  ASSERT_TRUE(battle.runUntil([&] { return BlackHole::openOf(world().role); }));
  battle.run(0.1);
  ASSERT_TRUE(opponent().m_tLaser);
  // As long as he has a beam he must not be drawn in; the pull may take hold only later, which the
  // next wait shows.
  EXPECT_EQ(opponent().m_position, stood);

  ASSERT_TRUE(battle.runUntil([&] { return opponent().m_bAttractByBlackHole; }));
  // Ceasing fire in the midst of a pull must also end the movement, or he would slide on after his
  // victory.
  opponent().ceaseFire();
  EXPECT_EQ(opponent().m_tMoveCtrl.getSpeed(), 0);
}

TEST(Opponent, IsWeakInThePlayersFirstDuelAlone) {
  // Set once, before the loop: the first duel has to use the flag up, so that the second one is
  // fought with full values. In the first, his attack of 500 is cut to 50 and the soldier gets
  // 1000 more defence.
  GlobalData.m_bFirstArena = true;
  for (bool first : {true, false}) {
    TestWorld battle(duel(rival()));
    EXPECT_EQ(opponent().getPro(PRO_ATT), first ? 50 : 500);
    EXPECT_EQ(battle.soldier().getPro(PRO_DEF) - battle.soldier().getOriPro(PRO_DEF), first ? 1000 : 0);
  }
}

TEST(Opponent, BringsPetsThatShootAtTheSoldier) {
  // With a gun that never fires, only the pet can be the one that hurts the soldier.
  auto harmless = list({R"([{"dressedType":7,"dressedPart":"gun","gun_index":1,"shootSpeed":0}])"});
  MonsterWorld battle(
      duel(rival({{"vsAnimationIndexCode", harmless}, {"m_tPlayerPetBattle", petBattle({petInfo(boar)})}}),
           {650, 300}));
  EXPECT_EQ(opponent().m_tPetManager.m_tPetList.at(0)->m_nCamp, CAMP_ARENA_OTHER_PET);
  EXPECT_TRUE(battle.runUntil([&] { return battle.isSoldierHurt(); }));
  EXPECT_EQ(opponent().getPro(PRO_HP), 100000);
}

TEST(Opponent, FightsWithinLimitsWhateverHisPlayerHasTold) {
  // A rate and a reach of fire beyond all measure, and a window's name where the wings' animation
  // belongs.
  const Value wild =
      R"([{"dressedType":7,"dressedPart":"gun","gun_index":1,"shootSpeed":1e30,"shootRange":1e30},
                         {"dressedType":)" +
      std::to_string(GlobalDefine::DressedType::WING) + R"(,"dressedAni":"WndBattlePause"}])";
  {
    // Values out of range, lists of unequal length, entries that are no JSON objects and a skill
    // and a pet that may not fit. The battle must still start, with each value brought within its
    // limits or left out.
    MonsterWorld battle(duel(rival({{"sCompetitorName", "a\n" + std::string(5000, 'b')},
                                    {"nCompetitorSex", 7},
                                    {"nHp", -5},
                                    {"vsAnimationIndexCode", list({wild, 3, "["})},
                                    {"vnSkillId", list({101, 102, 99999})},
                                    {"vnSkillLevel", list({-1})},
                                    {"vnSkillType", list({1, 1})},
                                    {"vnEffectType", list({8, 9})},
                                    {"m_tPlayerPetBattle", petBattle({petInfo(1), petInfo(walker)})}})));
    const Actor& soldier = *world().sprites.getAllSpriteList()[0]->asActor();
    // The line break is dropped and the name cut to 16 letters: one a and 15 times b.
    EXPECT_EQ(opponent().m_kit.name, "a" + std::string(15, 'b'));
    EXPECT_EQ(opponent().getPro(PRO_HP), 1);
    EXPECT_EQ(opponent().m_tWeapon->m_nFireRate, 30);
    EXPECT_EQ(opponent().m_kit.look.wings, std::vector<std::string>{""});
    // A pet from the data must not turn up as a monster, nor may anybody but the soldier become
    // the world's role.
    EXPECT_TRUE(battle.monsters().empty());
    EXPECT_EQ(world().role, &soldier);
    battle.run(1);
  }
  const Value unknownGun = R"([{"dressedType":7,"dressedPart":"gun","gun_index":777}])";
  // Even with no data at all, or with a gun that no table knows, he gets a weapon that can hurt
  // the soldier.
  for (Ref<Table> data : {table(), rival({{"vsAnimationIndexCode", list({unknownGun})}})}) {
    MonsterWorld battle(duel(data));
    EXPECT_TRUE(battle.runUntil([&] { return battle.isSoldierHurt(); }));
  }
}

namespace {
struct FriendWorld : MonsterWorld {
  FriendWorld()
      : MonsterWorld({.battleData = table(
                          {{"tInviteFrindData", table({{"name", "Cid"}, {"sex", 0}, {"nAttack", 1000}})}})}) {
  }
  // The friend does not come at once, so this waits up to 0.8 seconds for him. The reference is
  // good only until he leaves, after which the controller lets go of him.
  RoleFriend& call() {
    role().useCallFriSkill();
    EXPECT_TRUE(runUntil([&] { return bool(controller().m_tRoleFriend); }, 0.8));
    return objectAs<RoleFriend>(*controller().m_tRoleFriend.get());
  }
};
}  // namespace

TEST(Friend, GoesForTheMonstersAndIsHurtByNothing) {
  FriendWorld battle;
  Actor& monster = battle.spawn(dummyMonster, {850, 300});
  battle.toughen(monster);
  battle.spawn(oilDrum, {500, 500});  // nearer, but only the soldier can hit it
  RoleFriend& helper = battle.call();
  // Of the 1000 attack that the friend brings, 300 count, and a tenth of the soldier's is added: a
  // soldier with 200 makes it 320.
  EXPECT_DOUBLE_EQ(helper.getPro(PRO_ATT), 300 + battle.soldier().getPro(PRO_ATT) / 10);
  EXPECT_TRUE(battle.runUntil([&] { return monster.getPro(PRO_HP) < 1e6; }, 3));
  EXPECT_FALSE(helper.isWalking());
  // He has shot by now, and his magazine is still full: his bullets are not counted down.
  EXPECT_EQ(helper.m_tWeapon->m_nCurBulletNum, helper.m_tWeapon->m_nBulletNumMax);

  // A hit on him is refused, and a stun does not take hold.
  EXPECT_FALSE(monster.hit(helper));
  BuffFactory::createBuff(helper, BUFF_STUN);
  EXPECT_FALSE(helper.m_bIsStun);
}

TEST(Friend, FollowsBehindTheSoldier) {
  FriendWorld battle;
  RoleFriend& helper = battle.call();
  battle.role().resetPosition({900, 700});
  battle.run(4);
  // The soldier is set down at 900, and the friend's place is 100 to the left of him. Four seconds
  // are enough to walk there, and 60 is the play allowed.
  EXPECT_LT(BattleUtil::distance(helper.m_position, {800, 700}), 60);
  EXPECT_FALSE(helper.isWalking());
}

TEST(Friend, LeavesAfterTenSecondsWhateverStrengthensHim) {
  FriendWorld battle;
  // The second round puts him into the soldier's own camp, so that his leaving does not depend on
  // the camp he came with.
  for (int call = 0; call < 2; ++call) {
    RoleFriend& helper = battle.call();
    if (call == 1) helper.m_nCamp = CAMP_ROLE;
    BuffFactory::createBuff(helper, BUFF_CHANG_ATTACK, {.nBuffTime = 100});
    // The buff would last 100 seconds and must not prolong his stay: he is still there after 9.8
    // seconds and gone after 10.4.
    battle.run(9.8);
    EXPECT_TRUE(helper.canUpdate());
    battle.run(0.6);
    EXPECT_FALSE(battle.controller().m_tRoleFriend);
  }
  EXPECT_FALSE(world().map.getObjLayer().getChildElement("ani_effect_par035_1")) << "a tombstone";
  // His leaving looks like a role's end, but must not end the battle.
  EXPECT_TRUE(battle.plain().ends.empty());
}

TEST(Friend, WhoIsPickedBeforeAStageComesAtThePadsCall) {
  Fight game(20);
  // Opens the friends' part of the menu, without which a role need not be offered the window for
  // choosing a friend.
  GlobalData.m_tMenuOpenStatus["Friend"] = true;
  WndPointDetail::onOpenWnd(1, 1001);
  // The order is that of the windows: the stage's button leads to the choice of a friend, and the
  // button there starts the battle.
  for (const char* button : {"btn_BattleNow_WndPointDetail", "con_BtnFightNow_WndCallFriendIntoBattle"}) {
    game.run(1);
    ASSERT_TRUE(Driver::tap(button)) << button;
  }
  ASSERT_TRUE(game.awaitBattle());
  CellOperation::getInstance()->callFriHelpByHandShank();
  game.run(1);
  ASSERT_TRUE(world().battle->m_tRoleFriend);
  const RoleKit& kit = objectAs<Role>(*world().battle->m_tRoleFriend.get()).m_kit;
  // The friend on the field must be the one stored with the battle's data, and the life above 100
  // shows that he came with real values.
  EXPECT_EQ(world().battleData()["tInviteFrindData"]["name"], kit.name);
  EXPECT_GT(kit.hp, 100);
}
