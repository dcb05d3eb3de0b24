// Pets of the practice server's kinds, as a player's record holds them.
#pragma once

#include "platform/io/files.h"
#include "platform/io/json.h"

/// Templates.
enum : int { boar = 2001, turtle, thunderbird, piglet };

inline Value petKinds() { return parseJson(*HXFileUtil::getFileContent("server/pets.json"))["pets"]; }

/// Makes the data of a PetInfo record. An unknown kind has no skills.
inline Ref<Table> petInfo(int npcType, Ref<Table> effects = nullptr) {
  auto values = table({{"m_nAttack", 200}, {"m_nHp", 100}});
  auto pet = table({{"m_nNpcType", npcType},
                    {"m_tItemBuff", table({{"m_tAttrbuteBuff", values}})},
                    {"m_tPetEffectPoolList", effects}});
  for (const Value kinds = petKinds(); const Value& kind : kinds.table().items()) {
    if (kind["npcType"] != npcType) continue;
    auto skills = list();
    for (const Value& skill : kind["skills"].table().items())
      skills->append(table({{"m_nSkillId", skill["skillId"]},
                            {"m_nCurrLevel", 1},
                            {"m_nSkillType", skill["skillType"]},
                            {"m_nPetSkillType", skill["petSkillType"]},
                            {"m_nReleaseType", skill["releaseType"]}}));
    pet->set("m_tPetBattleSkillList", skills);
    pet->set("m_sItemName", kind["name"]);
    pet->set("m_sBattleIcon", kind["battleIcon"]);
    pet->set("m_nAngerReply", kind["angerReply"]);
    pet->set("m_nAngerAttackAdd", kind["angerAttackAdd"]);
  }
  return pet;
}

/// Makes the data of a PlayerPetBattle record.
inline Ref<Table> petBattle(std::initializer_list<Value> pets) { return table({{"m_tPetList", list(pets)}}); }
