/*
 * Turns the server's reply about battle pets into tables that the game reads. The reply holds
 * parallel lists with one entry for each pet, while the skills and effects of all pets stand one
 * after another in longer lists and are cut up by a count for each pet. The player's own pets go
 * into his record, those of others into GlobalData under the player's id. The handler works once
 * regAll has run, which is offered by name at load.
 */
#include "Protocol/ProtocolProcessorPET.h"

#include "Global/GlobalData.h"
#include "Global/Modules.h"
#include "Protocol/Groups.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/TableSync.h"
#include "core/registry.h"

namespace {
// Both regAll and unregAll use this one value, because unregOne removes the handler that equals
// it.
const Callback onAttributes = callback<&ProtocolProcessorPET::parse_PET_GetPetSkillAttributeOk>();

ON_LOAD(NamedFunctions::add("ProtocolProcessorPET:regAll", callback<&ProtocolProcessorPET::regAll>());)

Ref<Table> pet(const Table& reply, int i) {
  // These values end up two levels deep, in m_tAttrbuteBuff within m_tItemBuff.
  auto buff = table({{"m_nAttack", reply["vnAttack"][i]},
                     {"m_nDefense", reply["vnDefense"][i]},
                     {"m_nHp", reply["vnHp"][i]},
                     {"m_nCrit", reply["vnCrit"][i]},
                     {"m_nAccurate", reply["vnAccurate"][i]}});
  // The index is the pet's place in the reply, counted from 1. Status and item count are fixed at
  // 1 and don't come from the server.
  return table({{"m_nIndex", i},
                {"m_nItemId", reply["vnPetId"][i]},
                {"m_nNpcType", reply["vnNpcType"][i]},
                {"m_sItemName", reply["vsPetName"][i]},
                {"m_nItemQuality", reply["vnPetRank"][i]},
                {"m_nItemQualityLevel", reply["vnPetRankLevel"][i]},
                {"m_nActionType", reply["vnActionType"][i]},
                {"m_nElementType", reply["vnElementType"][i]},
                {"m_sBattleIcon", reply["vsBattleIcon"][i]},
                {"m_nAngerReply", reply["vnAngerReply"][i]},
                {"m_nAngerAttackAdd", reply["vnAngerAttackAdd"][i]},
                {"m_nCurStatus", 1},
                {"m_nItemCount", 1},
                {"m_nItemCombat", reply["vnPetCombat"][i]},
                {"m_tItemBuff", table({{"m_tAttrbuteBuff", buff}})}});
}

// Both Groups move on through the long lists as the pets are walked. With skill counts of 2 and 3,
// the first pet takes entries 1 and 2 and the second takes 3 to 5.
Ref<Table> petsOf(const Table& reply) {
  Groups skills(reply["vnSkillId"]), effects(reply["vnEffectType"]);
  auto pets = table();
  for (int i = 1; i <= reply["vnPetId"].table().length(); ++i) {
    Ref<Table> one = pet(reply, i);
    // Has to be called for each pet and in the order of the reply, or later pets would get the
    // skills of others. Here k is the entry in the long list and place the one within this pet;
    // the skill index is one less than that place.
    one->set("m_tPetBattleSkillList", skills.next(reply["vnSkillCount"][i], [&](int k, int place) {
      return table({{"m_nSkillIndex", place - 1},
                    {"m_nSkillId", reply["vnSkillId"][k]},
                    {"m_nSkillType", reply["vnSkillType"][k]},
                    {"m_nPetSkillType", reply["vnPetSkillType"][k]},
                    {"m_nReleaseType", reply["vnReleaseType"][k]},
                    {"m_nCurrLevel", reply["vnSkillLevel"][k]}});
    }));
    // Effects have counts of their own and so a second Groups. Unlike the skill index, the effect
    // index is the place itself.
    one->set("m_tPetEffectPoolList", effects.next(reply["vnEffectCount"][i], [&](int k, int place) {
      return table({{"m_nEffectIndex", place},
                    {"m_nEffectType", reply["vnEffectType"][k]},
                    {"m_nEffectValue", reply["vnEffectValue"][k]},
                    {"m_sEffectAddValue", reply["vsEffectAddValue"][k]},
                    {"m_nValueType", reply["vnValueType"][k]}});
    }));
    // The key is the pet id and not the place, so a second pet with the same id would replace the
    // first.
    pets->set(reply["vnPetId"][i], one);
  }
  return pets;
}

/// A soldier in battle calls his new pets; one in a town has none beside him.
void callPetsAnew() {
  Object* soldier = Modules::tell("SpriteManage:getRole").objectOrNull();
  if (soldier && soldier->findMethod("resetPetPet")) soldier->call("resetPetPet");
}
}  // namespace

void ProtocolProcessorPET::regAll() {
  ProtocolProcessorCommon::regOne(ProtocolDefine::PET_GetPetSkillAttributeOk, onAttributes);
}

void ProtocolProcessorPET::unregAll() {
  ProtocolProcessorCommon::unregOne(ProtocolDefine::PET_GetPetSkillAttributeOk, onAttributes);
}

void ProtocolProcessorPET::parse_PET_GetPetSkillAttributeOk(const Table& reply) {
  const Value pets = table({{"m_tPetList", petsOf(reply)}});
  if (reply["nPlayerId"] == playerRecord("PlayerInfoBase").get("PlayerId")) {
    // The list is stored before the soldier is told to call his pets, so that the new one is
    // already there.
    playerRecord("PlayerInfo").set("PlayerPetBattle", pets);
    callPetsAnew();
  } else {
    GlobalData.m_tOtherPlayerPetList->set(reply["nPlayerId"], pets);
  }
  TableSync::setReady(TableSync::bPET_GetSkillAttribute);
}
