/*
 * Gives the skill classes their shared part: the cool-down, the hit and shot data taken from the
 * skill's row, and effects. A use goes through use(), which stamps the clock and then calls the
 * subclass's doSkill(). That builds what it needs with skillHit(), addBuff() or skillShot(), all
 * of which read m_row, so a change that a subclass or an upgrade makes to its own copy of the row
 * shows in the next hit.
 */
#include "Battle/Skills/RoleSkill.h"

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Effects/Sides.h"
#include "Battle/World/GameMap.h"
#include "Global/Debug/Switches.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"

ROLE_SKILL(RoleSkill)

namespace {
/// Seconds by which every skill takes longer in the bio base.
double getBioSkillCdTime() {
  const double set = GlobalData.m_tSysSetUp ? GlobalData.m_tSysSetUp->get("nBioSkillCdTime").numberOr(0) : 0;
  return set > 0 ? set : 20;
}
}  // namespace

// The bio base's seconds come after the reduction and aren't shortened by it: a CdTime of 30 with
// a reduction of 0.1 gives 27, and 47 with the default 20 added. The debug switch comes last, so
// its zero wins.
RoleSkill::RoleSkill(Role& holder, const PlayerSkillLevel& row)
    : m_tSprite(holder), m_row(row), m_nCDTime(row.CdTime * (1 - holder.getEffPoolProperty(EP_REDUCE_CD))) {
  if (world().mode() == BT_MODE_BIO) m_nCDTime += getBioSkillCdTime();
  if (GOLBLE_SWITCH::DEBUF_ROLE_SKILL_NO_CD && holder.isPlayer()) m_nCDTime = 0;
}

double RoleSkill::getCDLeft() const {
  // Without a stamp the skill was never used, so it is ready from the start.
  return m_nCDStamp ? std::max(0.0, m_nCDTime - (world().clock - *m_nCDStamp)) : 0;
}

void RoleSkill::use() {
  // Stamped before the cast, so the cool-down runs even if doSkill() gives up early.
  m_nCDStamp = world().clock;
  doSkill();
}

AttInf RoleSkill::skillHit() const {
  return {.nAttType = ATT_TYPE_SKILL,
          .nAttributesType = AttributeType(m_row.AttributeType),
          .nSkillId = id(),
          .nSkillPara1 = m_row.Para1,
          .nSkillPara2 = m_row.Para2,
          .nSkillDamegeRate = m_row.PercentHurt};
}

void RoleSkill::addBuff(AttInf& hit) const {
  hit.nBuffType = m_row.BuffType;
  hit.nBuffTime = m_row.BuffTime;
  hit.nBuffPara1 = m_row.BuffPara1;
  hit.nBuffPara2 = m_row.BuffPara2;
}

ShotInf RoleSkill::skillShot() const {
  ShotInf shot = ShotInf::of(m_tSprite);
  shot.tAttInf = skillHit();
  shot.tOwner = &m_tSprite;
  return shot;
}

double RoleSkill::amountByAttack() const {
  // Para1 of 150, an attack of 200 and Para2 of 30 give 330, rounded down.
  return std::floor(m_row.Para1 * m_tSprite.getPro(PRO_ATT) / 100 + m_row.Para2);
}

void RoleSkill::playEffect(std::string_view armature, std::optional<Point> onMap) const {
  HXUIElement& soldier = *m_tSprite.m_element;
  const auto effect =
      onMap ? Effects::playOnce(world().map.getObjLayer(), armature, *onMap, soldier.getZOrder())
            : Effects::playOnce(soldier, armature, {}, 100);
  Sides::tint(*effect, m_tSprite.m_nCamp);
}
