// Buffs that take life, give it or guard it.
#include <cmath>

#include "Battle/Buffs/BuffBase.h"
#include "Battle/Effects/AttackEffect.h"
#include "Battle/Effects/Effects.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"

namespace {
/// Without a hit: no defence, no shield and no kill for anybody.
void drain(Actor& victim, double life) {
  victim.changePro(PRO_HP, -life);
  victim._hpChangeUpdate();
  if (victim.getPro(PRO_HP) <= 0)
    victim.setState(ST_DIE);
  else if (victim.hasHurtState())
    victim.setState(ST_HURT);
}

/// Spreads a hundredth of parameter 1 times its user's attack, and parameter 2, over its time.
class BuffDot : public BuffBase {
  static constexpr double m_nDotTime = 0.5;

  void _do() override {
    const double hurts = std::max(1.0, m_nBuffTime / m_nDotTime);
    m_nDotHurt = std::floor((m_nUserAttack * m_nEffectParma1 / 100 + m_nEffectParma2) / hurts);
    hurt();
  }
  void update(double clock) override {
    if (age(clock) > m_nBuffTime) return removeBuffer();
    if (clock - m_nDotTempTime <= m_nDotTime) return;
    m_nDotTempTime = clock;
    hurt();
  }
  void hurt() {
    if (world().isBattleEnd()) return;
    Actor& carrier = *m_tSprite;
    AttackEffect::showJumpStringByBuff(carrier, m_nDotHurt);
    drain(carrier, m_nDotHurt);
    if (carrier.isDying()) removeBuffer();
  }

  double m_nDotHurt = 0, m_nDotTempTime = m_nDotTime;
};
BUFF_CLASS(BuffDot)

class BuffDrug : public BuffDot {
  void onShown() override { m_tSprite->showGeneralTetEffByImg(JumpFont::TEXT_DRUG); }
};
BUFF_CLASS(BuffDrug)

class BuffFiring : public BuffDot {
  void onShown() override { m_tSprite->showGeneralTetEffByImg(JumpFont::TEXT_FIRING); }
};
BUFF_CLASS(BuffFiring)

/// Gives parameter 1 of the life with which he began, once a second.
class BuffCure : public BuffBase {
  static constexpr double m_nCureGapTime = 1;

  /// A newcomer's first heal is still of the old strength.
  void _do() override {
    const double fresh = m_tSprite->getOriPro(PRO_HP) * m_nEffectParma1;
    if (m_nEveryCureValue == 0) m_nEveryCureValue = fresh;
    heal();
    m_nEveryCureValue = fresh;
  }
  void update(double clock) override {
    BuffBase::update(clock);
    if (!m_tSprite || clock - m_nCureTempTime <= m_nCureGapTime) return;
    m_nCureTempTime = clock;
    heal();
  }
  void heal() {
    if (!m_armatureCure)
      m_armatureCure = Effects::playOnce(*m_tSprite->m_element, "ani_eskill_eskill011_1", {}, 1, 1);
    if (m_tSprite->isDying()) return;
    m_tSprite->changePro(PRO_HP, m_nEveryCureValue);
    m_tSprite->_hpChangeUpdate();
  }

  double m_nEveryCureValue = 0, m_nCureTempTime = 0;
  Weak<HXArmature> m_armatureCure;
};
BUFF_CLASS(BuffCure)

class BuffInvincible : public BuffBase {
  void _do() override {
    m_tSprite->showGeneralTetEffByImg(JumpFont::TEXT_WU_DI_DUN);
    m_tSprite->m_bIsInvincible = true;
  }
  void _undo() override { m_tSprite->m_bIsInvincible = false; }
};
BUFF_CLASS(BuffInvincible)

/// The soldier takes parameter 1 of the damage that he does to its carrier.
class BuffRebound : public BuffBase {
  void _do() override { m_tSprite->showGeneralTetEffByImg(JumpFont::TEXT_FAN_TAN_DUN); }
  void resetEndless(const BuffBase& newcomer) override {
    BuffBase::resetEndless(newcomer);
    _do();
  }
  void doBuffer(const AttInf& hit) override {
    constexpr int pulse = 104;
    Actor* soldier = world().role;
    if (GOLBLE_SWITCH::DEBUG_ROLE_INVISIBLE || !soldier || world().isBattleEnd()) return;
    if (hit.tAttacker->m_nCamp != CAMP_ROLE || (hit.nAttType == ATT_TYPE_SKILL && hit.nSkillId == pulse))
      return;
    const double back = std::max(1.0, std::floor(hit.nAtt * m_nEffectParma1));
    soldier->showGeneralTetEffByImg(JumpFont::TEXT_REBOUND, back);
    drain(*soldier, back);
  }
};
BUFF_CLASS(BuffRebound)
}  // namespace
