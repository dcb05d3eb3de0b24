// An actor's life, and the road of a hit.
#include "Battle/Sprite/Actor.h"

#include <cmath>

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Effects/AttackEffect.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Rules/BattleFormula.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/GridManager.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Debug/Switches.h"
#include "core/random.h"

SCP_METHODS(Actor)

Actor::Actor() = default;
Actor::~Actor() = default;

void Actor::initByTemplateId(const NpcTemplate& row) {
  m_nHitBackSpeed = row.HitBackSpeed;
  m_tAttInf.nJinZhanLeiXing = row.AttackType;
  GameSprite::initByTemplateId(row);
  if (m_armature) m_jumpStringPoint = {0, m_armature->getContentSize().h - 30};
}

void Actor::initPro() {
  // A level outside the table's range is pulled to its nearest end: 0 counts as 1. Without a row
  // the properties stay unset, which checkProExceptionAndDie() looks for.
  const int level = std::clamp(m_nNpcLevel, 1, GOLBLE_CONSTANT::NPC_MAX_LEVEL);
  if (const NpcProperty* row = BattleUtil::npcProperty(m_row->NpcAttribute, level)) m_tPro.initialize(*row);
}

void Actor::initAfterAddToMap() {
  GameSprite::initAfterAddToMap();
  if (m_nCamp != CAMP_MONSTER) return;
  addHpBar({0, m_colSize.h + 5}, {1, 0.5});
  // Scales the bar to the body's width, held between 60 and 80: a body 100 wide with a bar image
  // 160 wide gives 80 / 160 = 0.5.
  m_hpBar->setScaleX(std::clamp(m_colSize.w, 60.0, 80.0) / m_hpBar->getContentSize().w);
}

bool Actor::updateLogic(double clock) {
  if (m_nState != ST_DEAD) m_tBufferMgr.update(clock);
  return GameSprite::updateLogic(clock);
}

void Actor::updateMove(double clock) {
  if (!m_tBufferMgr.checkImprisonBuff()) GameSprite::updateMove(clock);
}

bool Actor::checkProExceptionAndDie() {
  // Both must be missing. An actor with a maximum but no life left is dying in the usual way, not
  // broken.
  if (getPro(PRO_MAX_HP) > 0 || getPro(PRO_HP) > 0) return false;
  xlog("a sprite has no properties, template", m_row->NpcTemplateId);
  setState(ST_DEAD);
  return true;
}

void Actor::dead() {
  m_tBufferMgr.clearAllBuff();
  GameSprite::dead();
}

void Actor::_fightingSuppress() {
  const auto& percent = world().sprites.m_tEnemyPropertyAjust;
  auto share = [this](Property which, double hundredths) {
    return std::floor(getPro(which) * hundredths / 100);
  };
  // The share is taken from the current life and added to both values: 1000 life at 50 percent
  // gains 500, and the maximum rises by 500 too.
  const double life = share(PRO_HP, percent.nHp);
  changePro(PRO_MAX_HP, life);
  changePro(PRO_HP, life);
  changePro(PRO_ATT, share(PRO_ATT, percent.nAtt));
  changePro(PRO_CRI_RATE, share(PRO_CRI_RATE, percent.nCriRate));
}

// ---- dealing a hit

AttInf Actor::getAttInf() {
  // A copy, so crit and damage written into the hit don't leak into the next one. The attack and
  // the element are always the actor's current ones, whatever m_tAttInf holds.
  AttInf hit = m_tAttInf;
  hit.tAttacker = this;
  hit.nAtt = getPro(PRO_ATT);
  hit.nAttributesType = m_nAttributeType;
  return hit;
}

bool Actor::hit(Actor& target, int hits) {
  // Each target gets a fresh record, because beAttack() changes it.
  AttInf record = getAttInf();
  return target.beAttack(record, hits);
}

// The shared road of both blasts; the caller's test decides who is reached. Actors that hunt the
// player skip the grid and look at him alone.
template <class Reaches>
Actor* Actor::hitArea(Point centre, double radius, const Actor* excluded, bool detonate, Reaches reaches) {
  World& w = world();
  if (w.isTown()) return nullptr;
  if (w.role && m_nCamp != CAMP_MID && isMyAttackTarget(*w.role)) {  // whoever hunts him hunts nobody else
    if (w.role == excluded || !canHit(*w.role) || !reaches(*w.role)) return nullptr;
    hit(*w.role);
    return w.role;
  }
  // A hit may set off the next blast, which finds the list taken and makes its own.
  static std::vector<GameSprite*> spare;
  std::vector<GameSprite*> near = std::move(spare);
  // The grid answers for a square around the centre; the test in the loop narrows it to the real
  // shape.
  w.grid.getObjInRect(centre - Point{radius, radius}, centre + Point{radius, radius}, near);
  for (GameSprite* sprite : near)
    if (Actor* target = sprite->asActor();
        target && target != excluded && canHit(*target) && reaches(*target))
      hit(*target, detonate ? target->m_nObjectHp : 1);
  spare = std::move(near);
  if (m_nCamp == CAMP_MID && w.role && canHit(*w.role) &&
      BattleUtil::isWithin(centre, w.role->m_position, radius))
    hit(*w.role);
  // Null doesn't mean that nobody was hit: only the hunter's path above names its victim.
  return nullptr;
}

// Measures to the target's position, while AOE() asks whether the circle touches its box. With a
// radius of 100, a target whose position is 110 away but whose box begins at 90 is hit by AOE()
// only.
Actor* Actor::AOEOnGround(Point centre, double radius, const Actor* excluded) {
  return hitArea(centre, radius, excluded, false, [&](const Actor& target) {
    return BattleUtil::isWithin(centre, target.m_position, radius);
  });
}

void Actor::AOE(Point centre, double radius, const Actor* excluded, bool detonate) {
  hitArea(centre, radius, excluded, detonate, [&](const Actor& target) {
    return BattleUtil::checkCircleCrossBox(centre, radius, target.colRect());
  });
}

// ---- taking one

bool Actor::canBeAttack() const {
  return GameSprite::canBeAttack() && getPro(PRO_HP) > 0 && !m_bStartTransfer && !world().isBattleEnd();
}

// Gives false when the hit doesn't land: the actor can't be attacked, the attacker misses, or a
// shield takes it. An invincible actor loses no life but still goes through the rest, buffs
// included. The damage is worked out before the shield and the life loss, since both read nAtt
// from the record.
bool Actor::beAttack(AttInf& hit, int) {
  if (!canBeAttack()) return false;
  rollCrit(hit);
  const bool spared =
      this == world().role ? GOLBLE_SWITCH::DEBUG_ROLE_INVISIBLE : GOLBLE_SWITCH::DEBUG_MONSTER_INVISIBLE;
  if (!spared) {
    if (isMissed(hit)) return false;
    BattleFormula::GetAttackDamage(hit, *this);
    if (!m_bIsInvincible) {
      if (isShielded(hit)) return false;
      loseLife(hit);
    }
  }
  showHit(hit);
  getPro(PRO_HP) <= 0 ? dieOf(hit) : surviveHit(hit);
  reactToHit(hit);
  return true;
}

void Actor::rollCrit(AttInf& hit) const {
  const Actor& attacker = *hit.tAttacker;
  // Counted in ten-thousandths: a rate of 2000, a passive factor of 1.2 and a resistance of 0.25
  // give 1800, or 18 percent.
  const double chance =
      attacker.getPro(PRO_CRI_RATE) * hit.nPassiveSkillCritRate * (1 - getPro(PRO_BECRIT_RATE));
  hit.bIsCri = Random::whole(1, 10000) <= chance;
  if (attacker.m_nCamp == CAMP_ROLE) world().statistics.recordCritPercent(hit.bIsCri);
  // Drawn only after a critical hit; this rate is a fraction, so 0.3 means 30 in 100.
  hit.bIsBaoTou = hit.bIsCri && Random::whole(1, 100) <= attacker.getPro(PRO_BAOTOU_RATE) * 100;
}

bool Actor::isMissed(AttInf& hit) {
  // The attacker may be something a soldier sent out, so its owner's blindness counts too. Hits of
  // other types than the normal one don't miss.
  const Actor* owner = hit.tAttacker->m_tOwner.get();
  const bool missed =
      hit.nAttType == ATT_TYPE_NORMAL && (hit.tAttacker->m_tBufferMgr.checkBlindnessBuff() ||
                                          (owner && owner->m_tBufferMgr.checkBlindnessBuff()));
  if (missed) showGeneralTetEffByImg(JumpFont::TEXT_MISS);
  return missed;
}

bool Actor::isShielded(const AttInf& hit) {
  if (!isAbsorb()) return false;
  // The shield takes the whole hit, even one bigger than what is left: 80 against 50 still costs
  // no life.
  m_nAbsorbLeft -= hit.nAtt;
  showGeneralTetEffByImg(JumpFont::TEXT_DI_DANG, hit.nAtt);
  return true;
}

void Actor::loseLife(const AttInf& hit) {
  changePro(PRO_HP, -hit.nAtt);
  if (hit.tAttacker->m_nCamp == CAMP_ROLE) world().statistics.setHighestAttack(hit.nAtt);
  _hpChangeUpdate();
}

void Actor::showHit(const AttInf& hit) {
  if (m_bAttackByLaser) showExplode();
  _showBeAttackShader();
  showBleed();
  if (!m_bIsInvincible) AttackEffect::showJumpString(*this, hit);
}

void Actor::dieOf(const AttInf& hit) {
  setDeadEffectType(hit.nAttributesType);
  m_bBeKill = true;
  // The controller comes first: the last monster's fall ends the battle, and how it fell counts for the
  // result.
  world().battle->spriteDieDo(hit, *this);
  setState(ST_DIE);
}

void Actor::surviveHit(const AttInf& hit) {
  // One draw, true in 51 of 100 cases, decides both the hurt state and whether a knock-back is
  // possible. That needs a second draw of 60 in 100, so it comes in about 31 percent at best. The
  // buff below depends on neither.
  const bool hurt = ifSetHurtState();
  if (hurt && hasHurtState()) setState(ST_HURT);
  beAttackDo();
  if (hurt && isHitBack() && m_nHitBackSpeed > 0) beHitBack(hit);
  if (hit.nBuffType > 0)
    BuffFactory::createBuff(*this, hit.nBuffType, {hit.nBuffTime, hit.nBuffPara1, hit.nBuffPara2},
                            hit.tAttacker, hit.bIgnoreImmune);
}

void Actor::reactToHit(AttInf& hit) {
  // Runs after a deadly hit as well as after one that was survived.
  m_tBufferMgr.checkTriggerBuff(hit);
  EffPoolManager::beAttackEffectPool(hit, *this);
}

bool Actor::ifSetHurtState() { return Random::whole(1, 100) >= 50; }

void Actor::beHitBack(const AttInf& hit) {
  constexpr int HIT_BACK_RATE = 60;
  if (Random::whole(1, 100) > HIT_BACK_RATE) return;
  // Must go before the push, since updateMove() holds an imprisoned actor in place. It goes even
  // when the next line then cancels the push.
  m_tBufferMgr.clearImprisonBuff();
  if (world().ctrl.m_nBattleType == BT_TYPE_AUTO || hit.nHitBackSpeed == 0) return;
  setCurSpeed(hit.nHitBackSpeed * m_nHitBackSpeed);
  setMoveAngle(hit.nHitBackAngle);
}

// ---- what buffs and skills do to it

double Actor::getEffPoolProperty(EffectType type) const {
  // An actor without a pool gives 0, so callers can add the value unchecked.
  return m_tEffPoolMgr ? m_tEffPoolMgr->getEffectValue(type) : 0;
}

void Actor::clearAllLimitMove() {
  m_tBufferMgr.clearAllMoveLimitBuff();
  // RoleSkill::canDoSkill() refuses while the black hole's flag is set, so clearing it opens his
  // skills again.
  m_bAttractByBlackHole = m_bAttackByLaser = false;
}
