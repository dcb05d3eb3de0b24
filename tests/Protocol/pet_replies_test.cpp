/*
 * Parses a made-up reply about pets and checks what the pet functions then find. The same reply is
 * stored for the player who is logged in or for somebody else, depending on the player id in it. A
 * battle of the first kind replaces the player's pets with one of its own, and the last test picks
 * a pet's animation out of an owner's look.
 */
#include "Global/State/BattleMode.h"
#include "Protocol/Player/ProtocolProcessorPET.h"

#include <gtest/gtest.h>

#include "Battle/BattleDefine.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/Player/PetProcess.h"
#include "core/registry.h"
#include "tests/support/controller.h"
#include "tests/support/player.h"

namespace {
/// Two pets: 12 with two skills and an effect, 7 with three skills and two effects of one type.
Ref<Table> petsOf(int player) {
  // Skills and effects of both pets lie end to end and are cut up by the counts. 2 and 3 skills
  // give 201 and 202 to pet 12 and the rest to pet 7; 1 and 2 effects give type 46 to pet 12 and
  // both of type 5 to pet 7.
  return serverRecord(ProtocolDefine::PET_GetPetSkillAttributeOk,
                      {{"nPlayerId", player},
                       {"vnPetId", list({12, 7})},
                       {"vsPetName", list({"Owl", "Fox"})},
                       {"vnAttack", list({100, 200})},
                       {"vnSkillCount", list({2, 3})},
                       {"vnSkillId", list({201, 202, 301, 302, 303})},
                       {"vnEffectCount", list({1, 2})},
                       {"vnEffectType", list({46, 5, 5})},
                       {"vnEffectValue", list({10, 20, 30})}});
}
}  // namespace

TEST(ProtocolProcessorPET, PetsComeWithTheirSkillsAndEffects) {
  logIn();
  ProtocolProcessorPET::parse_PET_GetPetSkillAttributeOk(*petsOf(7));
  EXPECT_TRUE(TableSync::isReady(TableSync::bPET_GetSkillAttribute));

  const auto pets = PetProcess::getPetList();
  ASSERT_EQ(pets.size(), 2u);
  // The list is not in the order of the reply: Fox was sent second and comes first, while Index
  // keeps the place it was sent in.
  EXPECT_EQ(shown(pets[0].get(), {"ItemId", "Index", "ItemName"}), "ItemId=7 Index=2 ItemName=Fox");
  EXPECT_EQ(shown(pets[1].get(), {"ItemId", "Index", "ItemName"}), "ItemId=12 Index=1 ItemName=Owl");
  EXPECT_EQ(pets[0]->child("ItemBuff")->child("AttrbuteBuff")->get("Attack"), Value(200));
  const Table& skills = *PetProcess::getPetSkillList(*pets[0]);
  ASSERT_EQ(skills.length(), 3);
  // Places in the table start at 1, SkillIndex at 0.
  EXPECT_EQ(shown(Record::from(skills[1]), {"SkillId", "SkillIndex"}), "SkillId=301 SkillIndex=0");
  const Table& effects = pets[0]->get("PetEffectPoolList").table();
  // Effects are keyed by type, so the later value 30 replaces 20.
  EXPECT_EQ(effects.count(), 1) << "one effect of each type";
  EXPECT_EQ(shown(Record::from(effects[5]), {"EffectValue", "EffectIndex"}), "EffectValue=30 EffectIndex=2");
}

TEST(ProtocolProcessorPET, OtherPlayersHaveTheirOwn) {
  logIn();
  // 8 is not the player who is logged in, so the pets must go to the list of other players and
  // leave the own list empty.
  ProtocolProcessorPET::parse_PET_GetPetSkillAttributeOk(*petsOf(8));
  EXPECT_TRUE(PetProcess::getPetList().empty());
  const Value other = GlobalData.m_tOtherPlayerPetList->get(8);
  EXPECT_EQ(PetProcess::getPetList(Record::create("PlayerPetBattle", &other.table()).get()).size(), 2u);
  EXPECT_TRUE(PetProcess::getPetList(nullptr).empty());
}

TEST(ProtocolProcessorPET, TheFirstBattleHasAPetOfItsOwn) {
  logIn();
  ProtocolProcessorPET::parse_PET_GetPetSkillAttributeOk(*petsOf(7));
  const auto battle = NotingController::start(BattleMode::BT_MODE_NEW);
  const auto pets = PetProcess::getPetList();
  // The two pets parsed above are not in the list while this battle runs.
  ASSERT_EQ(pets.size(), 1u);
  EXPECT_EQ(pets[0]->get("NpcType"), Value(2001));
  EXPECT_EQ(PetProcess::getPetSkillList(*pets[0])->length(), 2);
}

TEST(ProtocolProcessorPET, APetIsSeenInTheLookOfItsOwner) {
  // The entry wanted has dressedType 400, here written as text. The -1, which holds no entries,
  // and the gun of type 7 must be passed over.
  const Value codes[] = {
      "-1", R"([{"dressedType":7,"dressedAni":"gun"},{"dressedType":"400","dressedAni":"ani_ui_pet005"}])"};
  EXPECT_EQ(PetProcess::getPetAnimationByAni(codes), "ani_ui_pet005");
  EXPECT_EQ(PetProcess::getPetAnimationByAni({}), "");
}
