/*
 * Gives the soldier or a pet a pool of effects, lets hits land, and checks what the pool sets off:
 * buffs, bullets, regained life or changed damage. givePool turns rows into a server record and
 * rebuilds the owner's manager from it. Some tests go through hit or beAttack, while others call
 * EffPoolManager::beAttackEffectPool directly, so that the damage is just the number they pass.
 * Except for the row with value type 2, values count in ten-thousandths: 10000 is the whole and
 * 1000 a tenth.
 */
#include <gtest/gtest.h>

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Player/Role.h"
#include "tests/support/monsters.h"
#include "tests/support/player.h"

namespace {
struct Row {
  EffectType type;
  int value;
  const char* cooldown = "";
  int valueType = 1;
};

// The list goes into the player's one record, so each call replaces the list before it, while
// other owners keep the manager they already have. Rows are numbered from 1 in the order given,
// which matters for pets.
void givePool(Actor& owner, const std::vector<Row>& rows) {
  auto records = list();
  for (int index = 0; const Row& row : rows)
    records->append(table({{"m_nEffectIndex", ++index},
                           {"m_nEffectType", int(row.type)},
                           {"m_nEffectValue", row.value},
                           {"m_sEffectAddValue", row.cooldown},
                           {"m_nValueType", row.valueType}}));
  playerRecord("PlayerInfo").set("PlayerEffectPool", table({{"m_tEffectPoolList", records}}));
  owner.m_tEffPoolMgr = std::make_unique<EffPoolManager>(
      owner, playerRecord("PlayerEffectPool").get("EffectPoolList").tableOrNull());
}

class EffPool : public testing::Test {
 protected:
  EffPool() { MonsterWorld::toughen(dummy); }
  size_t bullets() const { return world().bullets.getBulletList().size(); }
  Actor& addPet(const std::vector<Row>& rows) {
    // Camp, owner and properties are set before the pool is built, because what the owner gains is
    // a share of the pet's own values: a tenth of 1000 attack is 100.
    Actor& pet = battle.spawn(dummyTrap, {200, 200});
    pet.m_nCamp = CAMP_PET;
    pet.m_tOwner = &soldier;
    for (Property which : {PRO_MAX_HP, PRO_HP, PRO_ATT}) pet.setPro(which, 1000);
    givePool(pet, rows);
    return pet;
  }

  // Must stay the first member, since the two references below are initialised from it.
  MonsterWorld battle;
  Actor& soldier = battle.soldier();
  Actor& dummy = battle.spawn(dummyMonster, {700, 600});
};

TEST_F(EffPool, AReactionNeedsACooldownAndAWholePercent) {
  // Each row falls short in one point: no cooldown, less than one whole percent (100), or another
  // effect type. If 99 did count as 0.99%, 300 hits would show it in about 95 of 100 runs.
  for (const Row& row :
       {Row{EP_BEATTACK_INVICIBLE, 10000}, {EP_BEATTACK_INVICIBLE, 99, "0"}, {EffectType(900), 10000, "0"}}) {
    givePool(soldier, {row});
    for (int i = 0; i < 300; ++i) dummy.hit(soldier);
    EXPECT_FALSE(soldier.m_bIsInvincible);
  }
}

TEST_F(EffPool, BeingHitBringsAShieldAndIceArrowsWhichThenCoolDown) {
  givePool(soldier, {{EP_BEATTACK_INVICIBLE, 10000, "60"}, {EP_BEATTACK_ICE_ARROW, 10000, "10"}});
  // Eight arrows come per volley. The second hit at 3.0 and the one at 12.9 fall within the 10
  // seconds of cooldown; 13.0 is exactly its end and already counts. The clock is set by hand, so
  // the first eight are still in the list.
  for (auto [clock, arrows] : {std::pair{3.0, 8u}, {3.0, 8u}, {12.9, 8u}, {13.0, 16u}}) {
    world().clock = clock;
    dummy.hit(soldier);
    EXPECT_EQ(bullets(), arrows) << clock;
  }
  EXPECT_TRUE(soldier.m_bIsInvincible);
}

TEST_F(EffPool, HisShotsStunEnrageAndSendMissilesHisSkillsDont) {
  givePool(soldier,
           {{EP_STUN_ENEMY, 10000}, {EP_KILL_ENEMY_ENRAGE, 10000, "5"}, {EP_ENDLESS_BULLET, 10000, "5"}});
  // The skill must come first: what the normal shot sets off stays on the dummy, the soldier and
  // the bullet list, and would spoil the checks for the skill.
  for (AttType type : {ATT_TYPE_SKILL, ATT_TYPE_NORMAL}) {
    AttInf hit{.tAttacker = &soldier, .nAttType = type};
    dummy.beAttack(hit);
    EXPECT_EQ(dummy.m_bIsStun, type == ATT_TYPE_NORMAL);
    EXPECT_EQ(soldier.m_tBufferMgr.isExist(BUFF_WILD), type == ATT_TYPE_NORMAL);
    EXPECT_EQ(bullets() > 0, type == ATT_TYPE_NORMAL);
  }
}

TEST_F(EffPool, HeDrinksOnlyFromTheLivingAndUnshielded) {
  givePool(soldier, {{EP_HURT_TO_HP, 1000}});
  // Life starts at 1 each time, so the gain is what exceeds it. A tenth of 27 is 2.7, whereas a
  // tenth of 3 would be 0.3 and is raised to 1; the unbeatable buff brings the gain to 0 in spite
  // of that minimum.
  auto gainOf = [&](double damage) {
    soldier.setPro(PRO_HP, 1);
    EffPoolManager::beAttackEffectPool({.tAttacker = &soldier, .nAtt = damage, .bHurtToBlood = true}, dummy);
    return soldier.getPro(PRO_HP) - 1;
  };
  EXPECT_EQ(gainOf(3), 1);
  EXPECT_NEAR(gainOf(27), 2.7, 1e-9);
  BuffFactory::createBuff(dummy, BUFF_UNBEATABLE);
  EXPECT_EQ(gainOf(27), 0);
}

TEST_F(EffPool, ElitesTakeHisBossBonus) {
  givePool(soldier, {{EP_ADD_BOSS_HURT, 2, "", 2}});
  soldier.setPro(PRO_ACC_RATE, 0);
  dummy.setPro(PRO_DEF, 0);
  // beAttack writes the final damage back into the hit. A value of 2 with value type 2 adds twice
  // the damage, so an elite takes 1 + 2 = 3 times as much.
  auto damageTo = [&](bool elite) {
    dummy.m_bIsElite = elite;
    AttInf hit{.tAttacker = &soldier, .nAtt = 1000};
    dummy.beAttack(hit);
    return hit.nAtt;
  };
  EXPECT_EQ(damageTo(true), 3 * damageTo(false));
}

TEST_F(EffPool, PetsGiveTheirShareInTheServersOrderAndAllDrinkForHim) {
  const double attack = soldier.getPro(PRO_ATT);
  // Rows work in order: the attack first doubles to 2000, then a tenth of it, 200, goes to the
  // owner. The second pet below gives its tenth before doubling, hence only 100 more, and half of
  // its 1000 life.
  addPet({{EP_PET_ADD_ATT_CRI, 10000}, {EP_PET_OWNER_ADD_ATT, 1000}, {EP_PET_SUCK_BLOOD, 1000}});
  EXPECT_EQ(soldier.getPro(PRO_ATT), attack + 200);
  Actor& second = addPet({{EP_PET_OWNER_ADD_ATT, 1000},
                          {EP_PET_ADD_ATT_CRI, 10000},
                          {EP_PET_OWNER_ADD_HP, 5000},
                          {EP_PET_SUCK_BLOOD, 1000}});
  EXPECT_EQ(soldier.getPro(PRO_ATT), attack + 300);
  EXPECT_EQ(soldier.getPro(PRO_HP), 1e6 + 500);

  soldier.setPro(PRO_HP, 1);
  // Only the second pet strikes, yet both pets drink a tenth of 100 for the owner: 1 + 10 + 10 =
  // 21.
  EffPoolManager::beAttackEffectPool({.tAttacker = &second, .nAtt = 100}, dummy);
  EXPECT_EQ(soldier.getPro(PRO_HP), 21);
}

TEST_F(EffPool, ACriticalHitBringsABombOnTheNearestMonsterInView) {
  givePool(soldier, {{EP_CRIT_BOMB, 10000, "5"}});
  Actor& farther = battle.spawn(dummyMonster, {900, 600});
  EffPoolManager::beAttackEffectPool({.tAttacker = &soldier}, dummy);
  EXPECT_EQ(bullets(), 0);
  EffPoolManager::beAttackEffectPool({.tAttacker = &soldier, .bIsCri = true}, farther);
  // The Ref keeps the bomb alive for the comparison even if the list drops it. The critical hit
  // was on the farther monster, yet the bomb comes down on the nearer one.
  const Ref<Bullet> bomb = world().bullets.getBulletList().at(0);
  battle.runUntil([&] { return bomb->isDying(); });
  EXPECT_EQ(bomb->m_position, dummy.m_position);
}
}  // namespace
