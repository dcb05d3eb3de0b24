#include "Protocol/Player/ProtocolProcessorPET.h"

#include "Global/Save/ServerRows.h"
#include "Global/Scene/Playing.h"
#include "Global/State/GlobalData.h"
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
  const Ref<Table> bonuses = fromLists(reply, {"vnAttack", "vnDefense", "vnHp", "vnCrit", "vnAccurate"});
  Groups skills(fromLists(
      reply,
      {"vnSkillId", "vnSkillType", "vnPetSkillType", "vnReleaseType", {"vnSkillLevel", "m_nCurrLevel"}}));
  Groups effects(fromLists(reply, {"vnEffectType", "vnEffectValue", "vsEffectAddValue", "vnValueType"}));
  const Ref<Table> rows = fromLists(reply, {{"vnPetId", "m_nItemId"},
                                            "vnNpcType",
                                            {"vsPetName", "m_sItemName"},
                                            {"vnPetRank", "m_nItemQuality"},
                                            {"vnPetRankLevel", "m_nItemQualityLevel"},
                                            "vnActionType",
                                            "vnElementType",
                                            "vsBattleIcon",
                                            "vnAngerReply",
                                            "vnAngerAttackAdd",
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

void callPetsAnew() {
  if (OwnSoldier* soldier = Playing::soldier()) soldier->resetPetPet();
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
