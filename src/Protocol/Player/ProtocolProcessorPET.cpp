#include "Protocol/Player/ProtocolProcessorPET.h"

#include "Global/GlobalData.h"
#include "Global/Modules.h"
#include "Global/ServerRows.h"
#include "Protocol/Groups.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace {
ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "PET", {{ProtocolDefine::PET_GetPetSkillAttributeOk,
                     callback<&ProtocolProcessorPET::parse_PET_GetPetSkillAttributeOk>()}});)

Ref<Table> petsOf(const Table& reply) {
  using ServerRows::fromLists;
  const Ref<Table> bonuses = fromLists(reply, {{"vnAttack", "m_nAttack"},
                                               {"vnDefense", "m_nDefense"},
                                               {"vnHp", "m_nHp"},
                                               {"vnCrit", "m_nCrit"},
                                               {"vnAccurate", "m_nAccurate"}});
  Groups skills(fromLists(reply, {{"vnSkillId", "m_nSkillId"},
                                  {"vnSkillType", "m_nSkillType"},
                                  {"vnPetSkillType", "m_nPetSkillType"},
                                  {"vnReleaseType", "m_nReleaseType"},
                                  {"vnSkillLevel", "m_nCurrLevel"}}));
  Groups effects(fromLists(reply, {{"vnEffectType", "m_nEffectType"},
                                   {"vnEffectValue", "m_nEffectValue"},
                                   {"vsEffectAddValue", "m_sEffectAddValue"},
                                   {"vnValueType", "m_nValueType"}}));
  const Ref<Table> rows = fromLists(reply, {{"vnPetId", "m_nItemId"},
                                            {"vnNpcType", "m_nNpcType"},
                                            {"vsPetName", "m_sItemName"},
                                            {"vnPetRank", "m_nItemQuality"},
                                            {"vnPetRankLevel", "m_nItemQualityLevel"},
                                            {"vnActionType", "m_nActionType"},
                                            {"vnElementType", "m_nElementType"},
                                            {"vsBattleIcon", "m_sBattleIcon"},
                                            {"vnAngerReply", "m_nAngerReply"},
                                            {"vnAngerAttackAdd", "m_nAngerAttackAdd"},
                                            {"vnPetCombat", "m_nItemCombat"}});
  auto pets = table();
  for (int i = 1; i <= rows->length(); ++i) {
    Table& pet = rows->get(i).table();
    pet.set("m_nIndex", i);
    pet.set("m_nCurStatus", 1);
    pet.set("m_nItemCount", 1);
    pet.set("m_tItemBuff", table({{"m_tAttrbuteBuff", bonuses->get(i)}}));
    pet.set("m_tPetBattleSkillList", skills.next(reply["vnSkillCount"][i], "m_nSkillIndex", 0));
    pet.set("m_tPetEffectPoolList", effects.next(reply["vnEffectCount"][i], "m_nEffectIndex"));
    pets->set(pet["m_nItemId"], &pet);
  }
  return pets;
}

/// A soldier in battle calls his new pets; one in a town has none beside him.
void callPetsAnew() {
  Object* soldier = Modules::tell("SpriteManage:getRole").objectOrNull();
  if (soldier && soldier->findMethod("resetPetPet")) soldier->call("resetPetPet");
}
}  // namespace

void ProtocolProcessorPET::parse_PET_GetPetSkillAttributeOk(const Table& reply) {
  const Value pets = table({{"m_tPetList", petsOf(reply)}});
  if (reply["nPlayerId"] == playerRecord("PlayerInfoBase").get("PlayerId")) {
    playerRecord("PlayerInfo").set("PlayerPetBattle", pets);
    callPetsAnew();
  } else {
    GlobalData.m_tOtherPlayerPetList->set(reply["nPlayerId"], pets);
  }
  TableSync::setReady(TableSync::bPET_GetSkillAttribute);
}
