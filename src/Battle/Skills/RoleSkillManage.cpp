/*
 * Loads a soldier's skills from his kit, and runs them frame by frame. Active skills sit in a map
 * by slot and are cast through useSkill(), which keeps a short common pause between them. Passive
 * ones become numbers kept here or on the soldier, upgrades of an active skill, or skills that
 * fire while the player shoots. init() must run before update() has anything to do; later guns get
 * the passive bonuses through upgradeGun().
 */
#include "Battle/Skills/RoleSkillManage.h"

#include "Battle/Abilities/SkillRes.h"
#include "Battle/BattleDesign.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Skills/RoleSkill.h"
#include "Battle/World/AutoMoveCtrl.h"
#include "Battle/World/BattleHud.h"

RoleSkillManage::RoleSkillManage(Role& holder) : m_tSprite(holder) {}
RoleSkillManage::~RoleSkillManage() = default;

void RoleSkillManage::init() {
  // Active skills must be listed before the passive ones are read, because some passives look up
  // the active skill they upgrade.
  for (const auto& [slot, learnt] : m_tSprite.m_kit.skills) {
    const auto row = SkillProcess::getSkillInfo(learnt.id, learnt.level);
    Ref<RoleSkill> skill = row ? RoleSkill::create(m_tSprite, *row) : nullptr;
    if (!skill) continue;
    m_tRoleSkillList[slot] = skill;
    SkillRes::of(learnt.id).preLoad();
    if (m_tSprite.isPlayer()) world().hud.resetSkillIcon(slot, learnt.icon);
  }
  for (auto [id, level] : m_tSprite.m_kit.passiveSkills)
    if (const auto row = SkillProcess::getSkillInfo(id, level)) initPassiveSkill(*row);
  // The gun in hand was made before the passives were known, so it gets their bonuses now.
  if (m_tSprite.m_tWeapon) upgradeGun(*m_tSprite.m_tWeapon);
}

void RoleSkillManage::upgradeGun(Weapon& gun) const {
  gun.upgradeRecover(m_nBulletRecovery);
  gun.upgradeShotSpeed(m_nShotSpeedUp);
}

/// Those that only raise a property are the soldier's own affair.
void RoleSkillManage::initPassiveSkill(const PlayerSkillLevel& row) {
  using namespace AllSkill;
  // Para2 counts ten-thousandths here: 1500 gives 0.15, which upgradeSpeed() receives as 15. The
  // kill-streak attack and the blood return take Para2 as it stands.
  const double fraction = row.Para2 / 10000;
  switch (row.SkillId) {
    case bulletRecovery:
      m_nBulletRecovery = fraction;
      break;
    case shotSpeedUp:
      m_nShotSpeedUp = fraction;
      break;
    case speedUp:
      return m_tSprite.upgradeSpeed(fraction * 100);
    case breakInvincible:
      return upgrade(laser, row);
    case attractBoss:
      return upgrade(blackHole, row);
    case attUpByPule:
      return upgrade(pulse, row);
    case strengAtt:
      m_nStrengAtt = row.Para2;
      break;
    case extraCri:
      m_nExtraCriRate = fraction;
      break;
    case bloodReturn:
      m_nBloodReturnRate = row.Para2;
      break;
    case moveLimit:
      m_tSprite.m_nMoveLimitRate = fraction;
      break;
    case traceBullet:
      return m_tPasiveSkillList.push_back(RoleSkill::Classes::create("RoleSkillTraceBullet", m_tSprite, row));
    case iceRay:
      return m_tPasiveSkillList.push_back(RoleSkill::Classes::create("RoleSkillIceRay", m_tSprite, row));
  }
}

void RoleSkillManage::upgrade(int skillId, const PlayerSkillLevel& passive) {
  // When the soldier lacks the active skill, the slot is 0. Slots start from 1, so getSkill()
  // gives null and the passive has no effect.
  if (RoleSkill* skill = getSkill(getSkillIndexById(skillId))) skill->upgrade(passive);
}

// ---- using them

RoleSkill* RoleSkillManage::getSkill(int slot) const {
  const auto found = m_tRoleSkillList.find(slot);
  return found == m_tRoleSkillList.end() ? nullptr : found->second.get();
}

int RoleSkillManage::getSkillIndexById(int skillId) const {
  for (const auto& [slot, skill] : m_tRoleSkillList)
    if (skill->id() == skillId) return slot;
  return 0;
}

bool RoleSkillManage::useSkill(RoleSkill& skill) {
  // The pause of 0.2 seconds is shared by all his active skills. A refused use changes nothing, so
  // it can be tried again in the next frame.
  if (world().clock - m_nUseSkillStamp < PUBLIC_SKILL_CD || !skill.isReady()) return false;
  m_nUseSkillStamp = world().clock;
  m_tSprite.showSkillGlow();
  skill.use();
  return true;
}

// ---- a frame

void RoleSkillManage::update(double clock) {
  for (const auto& [slot, skill] : m_tRoleSkillList) skill->update(clock);
  roleBloodReturn(clock);
  autoUseSkillPro(clock);
  const bool shoots = m_tSprite.m_nState == Role::ST_STAND_SHOT || m_tSprite.m_nState == Role::ST_WALK_SHOT;
  if (!shoots || !m_tSprite.isPlayer()) return;
  // Each of these keeps its own cool-down and stays outside the common pause of useSkill().
  for (const Ref<RoleSkill>& skill : m_tPasiveSkillList)
    if (skill->isReady()) skill->use();
}

void RoleSkillManage::roleBloodReturn(double clock) {
  // Heals at most once a second, and only at half life or below: with a maximum of 1000 he is
  // healed at 500, not at 501.
  if (m_nBloodReturnRate <= 0 || clock - m_nBloodReturnStamp < 1) return;
  if (m_tSprite.getPro(PRO_HP) > m_tSprite.getPro(PRO_MAX_HP) / 2) return;
  m_nBloodReturnStamp = clock;
  m_tSprite.changePro(PRO_HP, m_nBloodReturnRate);
  m_tSprite._hpChangeUpdate();
}

bool RoleSkillManage::hasFightForAutoUse() const {
  const World& here = world();
  if (here.isBattleEnd() || here.battle->m_bLastMonsterDieAni) return false;
  if (here.design.FindCamp == CAMP_PVP_PLAYER && here.battle->m_nEnemyNum <= 0) return false;
  return m_tSprite.m_tTarget && m_tSprite.m_tTarget->m_nState != ST_APPEAR;
}

void RoleSkillManage::autoUseSkillPro(double clock) {
  if (!m_bCanAutoUse || clock - m_nAutoUseSkillStamp < AUTO_SKILL_CD || !hasFightForAutoUse()) return;
  for (const auto& [slot, skill] : m_tRoleSkillList) {
    // Slots are tried from the lowest up, and the first skill that goes off ends the search. When
    // none does, the stamp stays as it was and the next frame tries again, without waiting two
    // seconds.
    if (!m_tSprite.useSkill(slot)) continue;
    m_nAutoUseSkillStamp = clock;
    if (!m_tSprite.isPlayer() && m_tSprite.m_tAutoMoveCtrl)
      m_tSprite.m_tAutoMoveCtrl->_resetFindPathTableAndCount();
    return;
  }
}

// ---- what the passive ones add to a hit

double RoleSkillManage::getPassiveSkillAtt() const {
  // A Para2 of 10 and a kill count of 5 add 50 attack; soldiers other than the player get nothing.
  return m_nStrengAtt > 0 && m_tSprite.isPlayer() ? m_nStrengAtt * world().battle->getKillCount() : 0;
}

void RoleSkillManage::addPassiveSkills(AttInf& hit, const Actor& target) const {
  constexpr double far = 300;
  hit.nPassiveSkillAtt = getPassiveSkillAtt();
  // This is a factor on the critical rate, used by Actor::rollCrit: an extra rate of 0.2 gives 1.2
  // on a far target and 1 on a near one.
  hit.nPassiveSkillCritRate = 1 + (m_tSprite.isNearerThan(target, far) ? 0 : m_nExtraCriRate);
}
