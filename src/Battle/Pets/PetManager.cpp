/*
 * Makes up to four pets for one owner and keeps them together in m_tPetList until releasePet. init
 * dismisses the old pets first, then tries the first four records in turn. A pet's place follows
 * from the index of its record, so a record that is skipped leaves its place empty and moves no
 * other pet up.
 */
#include "Battle/Pets/PetManager.h"

#include "Battle/BattleDesign.h"
#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Pets/Pet.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Records/Record.h"

namespace {
constexpr Point slots[] = {{-140, 130}, {140, 130}, {-140, -40}, {140, -40}};

/// Records come from other players, too, and must bring no monster or second soldier onto the map.
bool isPetTemplate(int id) {
  const NpcTemplate* row = BattleUtil::npcTemplate(id);
  const Table* params = row ? BattleUtil::npcExParam(row->ExParam) : nullptr;
  return params && params->get("ScpTableName") == "Pet";
}
}  // namespace

PetManager::PetManager(Actor& owner) : m_tOwner(owner) {}
PetManager::~PetManager() = default;

void PetManager::init(std::span<const Ref<Record>> records) {
  releasePet();
  for (size_t i = 0; i < std::min(records.size(), std::size(slots)); ++i) {
    const int templateId = records[i] ? records[i]->get("NpcType").integerOr(0) : 0;
    if (!isPetTemplate(templateId)) continue;
    // From an owner at (500, 300) the first slot is (360, 430). If the map is blocked there, the
    // pet starts on the owner's own place.
    const Point home = m_tOwner.m_position, slot = home + slots[i];
    Pet* pet = world().sprites.create<Pet>(templateId,
                                           {.at = world().map.IsBarrier(slot) ? home : slot, .level = 1});
    if (!pet) continue;
    pet->initPetData(*this, *records[i], slots[i], static_cast<int>(i) + 1);
    if (!m_bVisible) pet->setVisible(false);
    m_tPetList.emplace_back(pet);
    if (const double more = pet->getEffPoolProperty(EP_PET_ALL_ADD_ANGER); more != 0 && pet->isPlayers())
      m_nPetAngerDelta = more;
  }
  // This waits until the pets are made, because the one that brings the effect may come last. With
  // 0.2 a rate of 5 becomes 6.
  for (const Ref<Pet>& pet : m_tPetList) pet->m_nNaturalAngerRate *= 1 + m_nPetAngerDelta;
}

void PetManager::releasePet() {
  // The member list is empty before the first pet dies, so whatever setState sets off finds no
  // pets in it. The list taken out holds its references until the loop ends.
  for (const Ref<Pet>& pet : std::exchange(m_tPetList, {})) {
    if (pet->m_tEffPoolMgr) pet->m_tEffPoolMgr->takeBackShares();
    pet->setState(ST_DEAD);
  }
}

void PetManager::setPetVisible(bool visible) {
  m_bVisible = visible;
  for (const Ref<Pet>& pet : m_tPetList) pet->setVisible(visible);
}

void PetManager::resetPosition() const {
  for (const Ref<Pet>& pet : m_tPetList) pet->setPosition(pet->getTargetPoint());
}

void PetManager::setFaceAngle(double angle) const {
  for (const Ref<Pet>& pet : m_tPetList) pet->setFaceAngle(angle);
}

Actor* PetManager::findTarget() const {
  constexpr double anywhere = 1e9;
  if (Actor* aimedAt = m_tOwner.m_tTarget.get(); aimedAt && aimedAt->canBeAttack()) return aimedAt;
  // Without a target to share, the pets of other owners get null here.
  if (&m_tOwner != world().role) return nullptr;
  const bool isDuel = world().design.FindCamp == CAMP_PVP_PLAYER;
  Actor* enemy = world().sprites.getNearestMonster(anywhere, isDuel ? CAMP_PVP_PLAYER : CAMP_MONSTER);
  // Scene items are looked for only outside a duel, and only when no monster was found.
  return enemy || isDuel ? enemy : world().sprites.getNearestSceneItem(anywhere, CAMP_ATTACKABLE_ITEM);
}
