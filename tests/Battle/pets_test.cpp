/*
 * Tests pets from being called to fighting, following and being dismissed. PetWorld writes pet
 * data into the player's info and has the role rebuild its pets from it, then lets battle time run
 * until a pet reaches the expected state. The anger gauges are observed through a HUD that records
 * them by slot. One test plays through town and stage with a whole game instead.
 */
#include <gtest/gtest.h>

#include <set>

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Pets/Pet.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/State/GlobalData.h"
#include "tests/support/fight.h"
#include "tests/support/monsters.h"
#include "tests/support/pets.h"

namespace {
struct GaugeHud : BattleHud {
  void initPetAnger(int slot, std::string_view) override { gauges[slot] = 0; }
  // at() throws for a slot that was never set up or is already removed, so an update out of order
  // fails the test.
  void updatePetAnger(int slot, double anger, double) override { gauges.at(slot) = anger; }
  void removePetAnger(int slot) override { gauges.erase(slot); }
  std::map<int, double> gauges;
};

// GaugeHud comes first among the bases, so the gauges exist before TestWorld receives this object
// as its HUD, and outlive it when the world is torn down.
struct PetWorld : GaugeHud, TestWorld {
  explicit PetWorld(std::initializer_list<Value> pets, std::vector<std::string> plan = {})
      : TestWorld({.plan = plan, .soldierAt = {600, 400}, .hud = this}) {
    Random::seed(1);
    MonsterWorld::toughen(soldier());
    give(pets);
  }
  void give(std::initializer_list<Value> pets) {
    GlobalData.m_tPlayerInfo->set("PlayerPetBattle", petBattle(pets));
    role().resetPetPet();
  }
  Pet& pet(size_t index = 0) { return *role().m_tPetManager.m_tPetList.at(index); }
  Actor& monster(Point at = {850, 450}) {
    Actor& dummy = spawn(dummyMonster, at);
    MonsterWorld::toughen(dummy);
    return dummy;
  }
  bool waitsOnItsPlace() {
    return pet().m_nBehavior == Pet::BEHAVIOR_WAIT && pet().m_position == pet().getTargetPoint();
  }
};

bool isHurt(const Actor& actor) { return actor.getPro(PRO_HP) < actor.getPro(PRO_MAX_HP); }

Ref<Table> effect(int index, EffectType type, int value) {
  return table({{"m_nEffectIndex", index},
                {"m_nEffectType", int(type)},
                {"m_nEffectValue", value},
                {"m_nValueType", 1}});
}
}  // namespace

TEST(Pets, TakeFourPlacesAndGiveThemUpForNewOnes) {
  PetWorld battle({petInfo(boar), petInfo(4711), petInfo(turtle), petInfo(piglet), petInfo(thunderbird)});
  // Five are offered for four places. The unknown 4711 uses one up and the fifth gets none, which
  // leaves three.
  ASSERT_EQ(battle.role().m_tPetManager.m_tPetList.size(), 3u);
  EXPECT_EQ(battle.pet(0).m_position, (Point{460, 530}));
  EXPECT_EQ(battle.pet(1).m_position, (Point{460, 360}));
  battle.role().resetPosition({1000, 800});
  EXPECT_EQ(battle.pet(2).m_position, (Point{1140, 760}));

  const Weak<Pet> old = &battle.pet();
  battle.give({petInfo(turtle)});
  battle.run(0.1);
  EXPECT_FALSE(old);
  EXPECT_EQ(battle.gauges.size(), 1u);
}

TEST(Pets, StartAtTheOwnersFeetWhenTheirPlaceIsInAWall) {
  std::vector<std::string> plan(20, std::string(30, '.'));
  // Counted from the bottom this is the 14th of 20 rows, y 520 to 560, which covers the pet's
  // place at {460, 530}.
  plan[6] = std::string(30, '#');
  PetWorld battle({petInfo(boar)}, plan);
  EXPECT_EQ(battle.pet().m_position, battle.soldier().m_position);
  EXPECT_TRUE(battle.runUntil([&] { return battle.waitsOnItsPlace(); }, 6));
}

TEST(Pets, FollowAtTheOwnersSpeedAndComeToRestAlsoAfterAShortStep) {
  PetWorld battle({petInfo(boar)});
  battle.role().move(0);
  battle.run(2);
  EXPECT_EQ(battle.pet().m_tMoveCtrl.getSpeed(), battle.soldier().getMoveSpeed());
  EXPECT_EQ(battle.pet().m_armature->getScaleX(), -1);
  battle.role().stand();
  EXPECT_TRUE(battle.runUntil([&] { return battle.waitsOnItsPlace(); }, 5));

  battle.give({petInfo(boar)});
  // Unlike resetPosition, this leaves the pet where it is, so it has a mere 30 units to walk.
  battle.soldier().setPosition(battle.soldier().m_position + Point{30, 0});
  EXPECT_TRUE(battle.runUntil([&] { return battle.waitsOnItsPlace(); }, 3));
}

TEST(Pets, EveryKindAttacksAndReleasesItsAnger) {
  std::set<int> kinds;
  // The value is held in the loop's own variable because the table's items would otherwise be read
  // after the temporary owning them is gone.
  for (const Value all = petKinds(); const Value& kind : all.table().items()) {
    const int id = kind["npcType"].integer();
    kinds.insert(id);
    SCOPED_TRACE(id);
    PetWorld battle({petInfo(id)});
    for (const Value& skill : kind["skills"].table().items())
      EXPECT_TRUE(Factory<PetSkill>::has(
          SkillProcess::getSkillInfo(skill["skillId"].integer(), 1).value().ScpTableName));
    Actor& monster = battle.monster({700, 500});
    EXPECT_TRUE(battle.runUntil([&] { return isHurt(monster); }, 5));
    EXPECT_GE(battle.gauges[1], kind["angerAttackAdd"].number());

    battle.pet().addAnger(500);
    EXPECT_EQ(battle.gauges[1], 100);
    ASSERT_TRUE(battle.runUntil([&] { return battle.pet().m_nState == ST_SKILL; }, 1));
    // Releasing the skill spends the gauge, though a little may have been gained again by the time
    // it is read.
    EXPECT_LT(battle.gauges[1], 5);
    // Keeps ordinary attacks out of the next two seconds, so that the loss of life measured there
    // comes from the skill.
    battle.pet().m_nAttackInterval = 100;
    const double life = monster.getPro(PRO_HP);
    battle.run(2);
    if (id == piglet)
      EXPECT_TRUE(battle.soldier().m_tBufferMgr.isExist(BUFF_CHANG_ATTACK));
    else
      EXPECT_LT(monster.getPro(PRO_HP), life - 200);
  }
  // The reverse check: a template in the pet camp that petKinds leaves out fails here, as does a
  // kind from another camp.
  for (const auto& [id, row] : BattleUtil::getNpcTempate())
    EXPECT_EQ(kinds.contains(id), row.NpcCamp == CAMP_PET) << id;
}

TEST(Pets, PreferTheOwnersTargetThenMonstersThenThings) {
  PetWorld battle({petInfo(boar)});
  const PetManager& pets = battle.role().m_tPetManager;
  EXPECT_EQ(pets.findTarget(), nullptr);
  Actor& crate = battle.spawn(dummyCrate, {650, 400});
  EXPECT_EQ(pets.findTarget(), &crate);
  Actor &near = battle.monster(), &far = battle.monster({1500, 400});
  EXPECT_EQ(pets.findTarget(), &near);
  battle.soldier().m_tTarget = &far;
  EXPECT_EQ(pets.findTarget(), &far);
  // The owner's target counts only while it lives; after that the choice falls back to the nearer
  // monster.
  far.setState(ST_DIE);
  EXPECT_EQ(pets.findTarget(), &near);
}

TEST(Pets, DontShootTheDead) {
  PetWorld battle({petInfo(boar)});
  Actor& first = battle.monster({850, 530});
  ASSERT_TRUE(battle.runUntil([&] { return battle.pet().m_nState == ST_ATTACK; }));
  first.setState(ST_DIE);
  EXPECT_FALSE(battle.runUntil([] { return !world().bullets.getBulletList().empty(); }, 3));

  Actor &second = battle.monster({850, 530}), &third = battle.monster({460, 100});
  ASSERT_TRUE(battle.runUntil([&] { return battle.pet().m_nState == ST_ATTACK; }));
  // The target dies after the attack has begun. With another monster about, the same attack is
  // expected to turn to it, whereas above, with none left, no bullet may appear.
  second.setState(ST_DIE);
  EXPECT_TRUE(battle.runUntil([&] { return isHurt(third); }, 1.2));
}

TEST(Pets, DoNothingWhileHiddenOrWithoutTheirOwner) {
  PetWorld battle({petInfo(boar)});
  Actor& monster = battle.monster();
  battle.role().m_tPetManager.setPetVisible(false);
  battle.run(4);
  battle.role().m_tPetManager.setPetVisible(true);
  battle.soldier().setState(ST_DIE);
  battle.run(4);
  EXPECT_FALSE(isHurt(monster));
  EXPECT_EQ(battle.pet().m_nAnger, 0);
}

TEST(Pets, OneWithoutSkillsKeepsFollowingAtFullAnger) {
  auto idle = petInfo(boar);
  // With no skill to spend it on, the anger stays at 100, and the pet must not get stuck trying to
  // release it.
  idle->remove("m_tPetBattleSkillList");
  PetWorld battle({idle});
  battle.monster();
  battle.pet().addAnger(100);
  battle.role().move(0);
  battle.run(1);
  battle.role().stand();
  EXPECT_TRUE(battle.runUntil([&] { return battle.waitsOnItsPlace(); }, 6));
  EXPECT_EQ(battle.pet().m_nAnger, 100);
}

TEST(Pets, AGuardPushesMonstersAwayAndAHealerNeedsNoTarget) {
  PetWorld battle({petInfo(turtle), petInfo(piglet)});
  battle.soldier().changePro(PRO_HP, -500000);
  // No monster exists yet, so the healing depends on time alone: nothing by 9.9 seconds, something
  // by 10.2.
  battle.run(9.9);
  EXPECT_EQ(battle.soldier().getPro(PRO_HP), 500000);
  battle.run(0.3);
  EXPECT_GT(battle.soldier().getPro(PRO_HP), 500000);

  Actor& monster = battle.spawn(walker, {640, 400});
  MonsterWorld::toughen(monster);
  battle.pet().addAnger(100);
  // getDisFromTarget gives the squared distance, so this asks for more than 130 units; the walker
  // starts 40 away.
  EXPECT_TRUE(battle.runUntil([&] { return monster.getDisFromTarget(battle.soldier()) > 130 * 130; }, 3));
}

TEST(Pets, OnePetsEffectSpeedsTheAngerOfAll) {
  PetWorld battle({petInfo(boar), petInfo(turtle, list({effect(1, EP_PET_ALL_ADD_ANGER, 5000)}))});
  // There is nothing to attack, so this anger comes from time alone. The effect belongs to the
  // second pet, yet the first must gain by it too.
  battle.run(2.5);
  EXPECT_EQ(battle.pet(0).m_nAnger, 6);
  EXPECT_EQ(battle.pet(1).m_nAnger, 9);
}

TEST(Pets, WearTheirNamesInTownAndGoIntoBattle) {
  Fight game;
  auto info = petInfo(boar);
  info->set("m_nItemQualityLevel", 3);
  GlobalData.m_tPlayerInfo->set("PlayerPetBattle", petBattle({info}));
  Role::current()->resetPetPet();
  // The pet is looked up afresh on each call, because changing between town and stage may replace
  // the role and its pets.
  auto pet = [] { return Role::current()->m_tPetManager.m_tPetList.at(0); };
  auto* label = dynamic_cast<HXUIStrokeTTF*>(pet()->m_element->getChildren().back().get());
  ASSERT_TRUE(label);
  EXPECT_EQ(label->getText(), "鼻鼻猪 +3");

  ASSERT_TRUE(game.enterStage(1001));
  world().ctrl.m_nBattleType = BT_TYPE_AUTO;
  EXPECT_TRUE(game.runUntil([&] { return pet()->m_nState == ST_ATTACK; }, 30));
  game.end(End::Won);
  game.awaitResult();
  ASSERT_TRUE(game.backToTown());
  EXPECT_LT(pet()->getDisFromTarget(*world().role), 200 * 200);
}

TEST(Pets, ThoseCalledAnewGiveTheirSharesOnce) {
  TestWorld battle;
  Role& owner = battle.role();
  const double attack = owner.getPro(PRO_ATT);
  const auto effects = list({table({{"m_nEffectType", EP_PET_OWNER_ADD_PRO},
                                    {"m_nEffectValue", 5000},
                                    {"m_nValueType", 1},
                                    {"m_nEffectIndex", 1}})});
  const Ref<Record> pets[] = {Record::create("PetInfo", petInfo(boar, effects))};
  owner.m_tPetManager.init(pets);
  // A slightly wounded owner lets a second init that heals or adds life show up in the comparison.
  owner.changePro(PRO_HP, -10);
  const auto values = [&] {
    return std::array{owner.getPro(PRO_ATT), owner.getPro(PRO_HP), owner.getPro(PRO_MAX_HP)};
  };
  const auto once = values();
  // Makes sure that a share was given at all; otherwise the equality below would prove nothing.
  ASSERT_GT(once[0], attack);
  owner.m_tPetManager.init(pets);
  EXPECT_EQ(values(), once);

  // With so little life left, taking the pet's share back must stop at 1 and not kill the owner.
  owner.setPro(PRO_HP, 2);
  owner.m_tPetManager.releasePet();
  EXPECT_EQ(owner.getPro(PRO_ATT), attack);
  EXPECT_EQ(owner.getPro(PRO_HP), 1);
}
