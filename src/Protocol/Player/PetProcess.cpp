#include "Protocol/Player/PetProcess.h"

#include "ClientData/Tables/ServerTables.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Player/PlayerDress.h"

namespace {
Ref<Record> petOfFirstBattle() {
  constexpr int coolingSkill = 4, angerSkill = 8;  // ways in which a pet comes to use a skill
  auto skill = [](int index, int id, int type, int kind) {
    return table({{"m_nSkillIndex", index},
                  {"m_nSkillId", id},
                  {"m_nSkillType", type},
                  {"m_nPetSkillType", kind},
                  {"m_nReleaseType", 1},
                  {"m_nCurrLevel", 1}});
  };
  auto bonus =
      table({{"m_nAttack", 1000}, {"m_nHp", 1000}, {"m_nDefense", 1}, {"m_nCrit", 1}, {"m_nAccurate", 1}});
  return Record::create("PetInfo", table({{"m_nItemId", 1},
                                          {"m_nIndex", 1},
                                          {"m_sItemName", LangMgr::get("TEACH_PET")},
                                          {"m_nNpcType", 2001},
                                          {"m_nItemQuality", 1},
                                          {"m_nItemQualityLevel", 0},
                                          {"m_nItemCount", 1},
                                          {"m_nCurStatus", 1},
                                          {"m_nActionType", 1},
                                          {"m_nElementType", 1},
                                          {"m_sBattleIcon", "battle/hud/headicon_pet001.png"},
                                          {"m_nAngerReply", 1},
                                          {"m_nAngerAttackAdd", 5},
                                          {"m_nItemCombat", 811},
                                          {"m_tItemBuff", table({{"m_tAttrbuteBuff", bonus}})},
                                          {"m_tPetBattleSkillList", list({skill(0, 217, coolingSkill, 1),
                                                                          skill(1, 218, angerSkill, 2)})}}));
}
}  // namespace

std::vector<Ref<Record>> PetProcess::getPetList() { return getPetList(findPlayerRecord("PlayerPetBattle")); }

std::vector<Ref<Record>> PetProcess::getPetList(const Record* playerPetBattle) {
  if (PlayerProcess::isFirstBattle()) return {petOfFirstBattle()};
  std::vector<Ref<Record>> pets;
  const Table* held = playerPetBattle ? playerPetBattle->get("PetList").tableOrNull() : nullptr;
  if (held)
    for (const Value& pet : held->items()) pets.emplace_back(Record::from(pet));
  return pets;
}

Table* PetProcess::getPetSkillList(const Record& pet) { return pet.get("PetBattleSkillList").tableOrNull(); }

std::string PetProcess::getPetAnimation(const Record& pet) {
  const NpcTemplate* npc = BattleUtil::npcTemplate(pet.get("NpcType").integerOr(0));
  return npc ? npc->NpcModel : "";
}

std::string PetProcess::getPetAnimationByAni(std::span<const Value> codes) {
  std::string armature;
  PlayerProcess::eachDressEntry(codes, [&](int type, const Table& entry) {
    if (type == GlobalDefine::DressedType::PET && armature.empty()) armature = entry["dressedAni"].toText();
  });
  return armature;
}
