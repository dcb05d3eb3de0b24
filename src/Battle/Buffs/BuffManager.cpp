/*
 * Creates buffs by id and passes updates, removals and hits on to those in buffs_. The table row
 * of an id gives an effect name, which picks both the class to create and the buff that find
 * returns.
 */
#include "Battle/Buffs/BuffManager.h"

#include <algorithm>

#include "Battle/Buffs/BuffBase.h"
#include "ClientData/Tables/SkillProcess.h"

namespace {
/// Those that are no control.
bool checkCanAddBuff(int id) {
  constexpr int passImmunity[] = {BUFF_ADD_SPEED, BUFF_CURE,       BUFF_REBOUND,    BUFF_POISONING,
                                  BUFF_BURNING,   BUFF_UNBEATABLE, BUFF_STATUE_CURE};
  return std::ranges::count(passImmunity, id) > 0;
}

/// From the last to the first, since each may end itself or all of them.
template <class Work>
void eachBuff(const Pool::Vector<Ref<BuffBase>>& buffs, Work work) {
  // With three buffs, if the one at index 2 clears the list, indices 1 and 0 fail the size test
  // and the walk ends. The Ref keeps a buff alive while it takes itself off the list.
  for (size_t i = buffs.size(); i-- > 0;)
    if (i < buffs.size()) work(*Ref(buffs[i]));
}
}  // namespace

void BuffFactory::createBuff(Actor& carrier, int id, const SkillBuffData& data, Actor* user,
                             bool bIgnoreImmune) {
  if (carrier.isDying() || !carrier.checkEffectByBuff(id)) return;
  // bIgnoreImmune skips only this test; the two conditions above hold regardless.
  if (!bIgnoreImmune && carrier.immuneControl() && !checkCanAddBuff(id)) return;
  const PlayerBufferInfo* row = SkillProcess::getBufferInfo(id);
  if (const Ref<BuffBase> buff = row ? Factory<BuffBase>::create(row->EffectName) : nullptr)
    buff->initBuff(carrier, *row, data, user);
}

BuffManager::BuffManager() = default;
// Defined here, where BuffBase is a complete type; the header only declares it.
BuffManager::~BuffManager() = default;

BuffBase* BuffManager::find(std::string_view effectName) const {
  const auto found = std::ranges::find(buffs_, effectName, &BuffBase::m_sEffectName);
  return found == buffs_.end() ? nullptr : found->get();
}

BuffBase* BuffManager::find(int id) const {
  const PlayerBufferInfo* row = buffs_.empty() ? nullptr : SkillProcess::getBufferInfo(id);
  return row ? find(row->EffectName) : nullptr;
}

void BuffManager::update(double clock) {
  eachBuff(buffs_, [clock](BuffBase& buff) { buff.update(clock); });
}

void BuffManager::stopBuff(int id) {
  if (BuffBase* buff = find(id)) buff->removeBuffer();
}

void BuffManager::clearAllBuff() {
  eachBuff(buffs_, [](BuffBase& buff) { buff.removeBuffer(); });
}

void BuffManager::clearAllMoveLimitBuff() {
  eachBuff(buffs_, [](BuffBase& buff) {
    if (buff.isLimitMoveBuff()) buff.removeBuffer();
  });
}

void BuffManager::checkTriggerBuff(const AttInf& hit) {
  // The Ref keeps the buff alive through doBuffer, even if it leaves the list meanwhile.
  if (const Ref<BuffBase> rebound = find(BUFF_REBOUND)) rebound->doBuffer(hit);
}

bool BuffManager::checkBlindnessBuff() const {
  const BuffBase* blindness = find(BUFF_BLINDNESS);
  return blindness && blindness->checkBlindness();
}
