/*
 * Carries a buff from its start through stacking to its end. initBuff fills in the newcomer, then
 * either passes its values to the carrier's live buff of that class or lists it, applies it and
 * shows its effect. Expiry goes through removeBuffer, which clears m_tSprite to mark the buff as
 * ended.
 */
#include "Battle/Buffs/BuffBase.h"

#include <cmath>

#include "Battle/World/World.h"
#include "ClientData/Tables/SkillProcess.h"

void BuffBase::initBuff(Actor& carrier, const PlayerBufferInfo& row, const SkillBuffData& data,
                        const Actor* user) {
  m_tSprite = &carrier;
  m_nEffectId = row.EffectId;
  m_nGainType = row.GainType;
  m_nCreateStamp = world().clock;
  m_nUserAttack = user ? user->getPro(PRO_ATT) : 0;
  _resetData(row, data);
  // A stacked newcomer isn't listed and its own _do doesn't run; it merely lends its values.
  if (const Ref<BuffBase> live = carrier.m_tBufferMgr.find(m_sEffectName)) return live->stack(*this);

  // Listed before _do, so that removeBuffer can find it if the effect kills the carrier.
  carrier.m_tBufferMgr.buffs_.push_back(this);
  _do();
  if (!m_tSprite) return;  // it has killed him
  m_tBuffEffect.createEffect(*carrier.m_element, row.EffectScp, data.sArmture.value_or(row.ArmAnimation),
                             data.sAnimation.value_or(row.NorAnimation));
  onShown();
}

void BuffBase::_resetData(const PlayerBufferInfo& row, const SkillBuffData& data) {
  auto lastFor = [this](double hundredths) {
    // 500 hundredths are 5 seconds; with a shortened buff, an m_nMoveLimitRate of 1.5 leaves 3.5.
    m_nBuffTime = hundredths / 100 - (isShortened() ? m_tSprite->m_nMoveLimitRate : 0);
  };
  m_nEffectParma1 = row.Parma1 / 10000;
  lastFor(row.ActionTime);
  // The skill's value replaces the row's: 2500.7 is cut to 2500 and gives 0.25.
  if (data.nEffectParma1) m_nEffectParma1 = std::floor(*data.nEffectParma1) / 10000;
  m_nEffectParma2 = data.nEffectParma2 ? std::floor(*data.nEffectParma2) : row.Parma2;
  if (data.nBuffTime > 0) lastFor(data.nBuffTime);
  m_bTimeControll = data.bTimeControll;
}

void BuffBase::stack(const BuffBase& newcomer) {
  if (m_nGainType == BUFF_GAIN_TYPE_ENDLESS) resetEndless(newcomer);
  if (m_nGainType == BUFF_GAIN_TYPE_REPLACE) resetReplace(newcomer);
}

void BuffBase::resetEndless(const BuffBase& newcomer) {
  m_nEffectParma1 += newcomer.m_nEffectParma1;
  m_nEffectParma2 += newcomer.m_nEffectParma2;
  // The start stamp stays, so 5 seconds plus 5 end 10 seconds after the first start.
  m_nBuffTime += newcomer.m_nBuffTime;
}

void BuffBase::resetReplace(const BuffBase& newcomer) {
  // Must run before the parameters change, or it would take back the new amount instead of the one
  // applied.
  _undo();
  m_nEffectParma1 = newcomer.m_nEffectParma1;
  m_nEffectParma2 = newcomer.m_nEffectParma2;
  m_nBuffTime = newcomer.m_nBuffTime;
  m_nUserAttack = newcomer.m_nUserAttack;
  m_nCreateStamp = newcomer.m_nCreateStamp;
  _do();
}

void BuffBase::update(double clock) {
  if (m_bTimeControll && age(clock) > m_nBuffTime) removeBuffer();
}

void BuffBase::removeBuffer() {
  // Holds the buff alive, since the list may own the last reference to it.
  const Ref<BuffBase> self = this;
  // Off the list first: what follows may end all buffs of the carrier.
  if (!m_tSprite || !std::erase(m_tSprite->m_tBufferMgr.buffs_, self)) return;
  m_tBuffEffect.removeBuffEffect();
  _undo();
  m_tSprite = nullptr;
}

bool BuffBase::isLimitMoveBuff() const {
  return m_nEffectId == BUFF_STUN || m_nEffectId == BUFF_ADD_SPEED || m_nEffectId == BUFF_IMPRISON;
}
