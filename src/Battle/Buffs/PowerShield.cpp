/*
 * Keeps a monster's shield as a pool of hit points with a layout drawn over him. beAttack drains
 * the pool and update refills it, both through changePro, which reports the new value to the
 * monster. Once m_element is null, both do nothing.
 */
#include "Battle/Buffs/PowerShield.h"

#include <algorithm>

#include "Battle/Effects/Effects.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"

namespace {
// After 3 seconds without a hit, a hundredth returns at most every 0.1 seconds, so an almost empty
// shield needs about ten seconds to fill.
constexpr double BEATTACK_INTERVAL = 3, HPREPLY_INTERVAL = 0.1;
constexpr int overAll = 100;

/// "_1" stands, "_2" bursts.
std::string layoutOf(AttributeType type) {
  return type == AttributeType::FIRE  ? "ani_effect_par048"
         : type == AttributeType::ICE ? "ani_effect_par047"
                                      : "ani_effect_par049";
}
}  // namespace

PowerShield::PowerShield(Actor& monster, const PowerShieldInf& inf)
    : m_tSprite(monster),
      m_nAttributeType(inf.nType),
      m_nReduceRate(inf.nReduceRate / 100),
      m_nMaxHP(std::max(0.0, monster.getPro(PRO_MAX_HP) * inf.nHpRate / 100)),
      m_nHP(m_nMaxHP),
      m_element(Effects::addLayout(*monster.m_element, layoutOf(inf.nType).append("_1"), {}, overAll)) {
  m_element->setScale(monster.m_colSize.h / (m_element->getContentSize().h - 20) * 1.2);
}

void PowerShield::update(double clock) {
  if (!m_element || clock - m_nBeAttackStamp < BEATTACK_INTERVAL ||
      clock - m_nHpReplyStamp < HPREPLY_INTERVAL)
    return;
  m_nHpReplyStamp = clock;
  changePro(m_nMaxHP / 100);
}

bool PowerShield::beAttack(const AttInf& hit) {
  if (!m_element) return false;
  m_nBeAttackStamp = world().clock;
  const bool resists = hit.nAttributesType != m_nAttributeType;
  if (resists) JumpFont::showGeneralTetEffByImg(m_tSprite, JumpFont::TEXT_DIKANG);
  // At a reduce rate of 30, a hit of 200 costs 140 if its element differs from the shield's, and
  // the full 200 if it is the same.
  changePro(-hit.nAtt * (resists ? 1 - m_nReduceRate : 1));
  if (m_nHP > 0) return true;
  constexpr double burstTime = 0.5;
  Effects::remove(m_element);
  Effects::removeAfter(
      *Effects::addLayout(*m_tSprite.m_element, layoutOf(m_nAttributeType).append("_2"), {}, overAll),
      burstTime);
  // The hit that bursts the shield still counts as taken, however far it exceeds what was left.
  return true;
}

void PowerShield::changePro(double by) {
  m_nHP = std::clamp(m_nHP + by, 0.0, m_nMaxHP);
  m_tSprite.powerShieldHpChangeUpdate(m_nMaxHP, m_nHP, m_nAttributeType);
}
