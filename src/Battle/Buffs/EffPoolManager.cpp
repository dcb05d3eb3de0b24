/*
 * Turns a list of records into a table indexed by effect type and acts on it. In battle a pet's
 * constructor strengthens the pet and its owner, and given_ notes each gift for takeBackShares.
 * Hits enter through beAttackEffectPool, which hands them to the pools of the victim, the soldier
 * and the registered pets, where canUse decides by chance and fires adds the cooldown.
 */
#include "Battle/Buffs/EffPoolManager.h"

#include <cmath>
#include <map>

#include "Battle/Guns/BulletGroup.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Player/Role.h"
#include "Battle/Skills/Missile.h"
#include "Battle/World/World.h"
#include "Records/Record.h"
#include "core/random.h"

namespace {
/// Those of the player's pets that have a pool.
struct PoolPets : std::vector<Weak<Actor>> {};

template <class Work>
void eachRow(const Table* rows, Work work) {
  if (!rows) return;
  for (const auto& [key, entry] : *rows)
    if (const Record* row = Record::from(entry)) work(EffectType(row->get("EffectType").integerOr(0)), *row);
}

// A rate comes in ten-thousandths, so 2500 gives 0.25; with another ValueType the number is taken
// as it is.
double valueOf(const Record& row) {
  constexpr int rate = 1;
  return row.get("EffectValue").numberOr(0) / (row.get("ValueType") == rate ? 10000 : 1);
}

void suckBlood(Actor& drinker, double amount) {
  // An amount of 0 means that the drinker lacks the effect, so it must return before the next line
  // raises small amounts to 1.
  if (amount == 0 || drinker.isDying()) return;
  amount = std::max(1.0, amount);
  drinker.showGeneralTetEffByImg(JumpFont::TEXT_HP, std::floor(amount));
  drinker.changePro(PRO_HP, amount);
  drinker._hpChangeUpdate();
}
}  // namespace

EffPoolManager::EffPoolManager(Actor& owner, const Table* rows) : m_tSprite(owner) {
  // Sorted by EffectIndex, whatever the order of the rows. A row without a numeric index keeps its
  // value but is not applied to the owner.
  std::map<double, EffectType> ordered;
  eachRow(rows, [&](EffectType type, const Record& row) {
    // The array ends at EP_CHANGE_SPEED, so a type of 47 would be written past it.
    if (type < 0 || type >= std::ssize(effects_)) return;
    Effect& effect = effects_[type];
    effect.value = valueOf(row);
    // The same number read as a chance is in hundredths of a percent: 2500 gives 25.
    effect.chance = row.get("EffectValue").numberOr(0) / 100;
    if (const Value cooldown = row.get("EffectAddValue"); !cooldown.isNil() && cooldown != "")
      effect.cooldown = cooldown.toNumber().numberOr(0);
    if (const Value index = row.get("EffectIndex"); index.isNumber()) ordered[index.number()] = type;
  });
  if (owner.m_nCamp != CAMP_PET || world().isTown()) return;
  // Held weakly, so the list doesn't keep a pet alive; beAttackEffectPool skips those that are
  // gone.
  world().part<PoolPets>().push_back(&owner);
  // In the server's order: what strengthens the pet first raises what its owner gets.
  for (auto [index, type] : ordered) applyPetEffect(type);
}

double EffPoolManager::speedScaleOf(const Table* rows) {
  double more = 0;
  eachRow(rows, [&more](EffectType type, const Record& row) {
    if (type == EP_CHANGE_SPEED) more = valueOf(row);
  });
  // The bonus is capped at one half: 0.8 gives a factor of 1.5, 0.2 gives 1.2.
  return 1 + std::min(0.5, more);
}

// ---- what a pet brings

void EffPoolManager::giveOwner(Property which, double amount) {
  m_tSprite.m_tOwner->changePro(which, amount);
  given_.emplace_back(which, amount);
  if (which == PRO_HP) m_tSprite.m_tOwner->_hpChangeUpdate();
}

void EffPoolManager::addShare(EffectType type, std::initializer_list<Property> properties) {
  for (Property which : properties) giveOwner(which, m_tSprite.getPro(which) * getEffectValue(type));
}

void EffPoolManager::applyPetEffect(EffectType type) {
  // This changes the pet itself and is not noted in given_. An attack of 100 raised by 0.2 becomes
  // 120, so a later share of 0.1 gives the owner 12 instead of 10.
  if (type == EP_PET_ADD_ATT_CRI)
    for (Property which : {PRO_ATT, PRO_CRI})
      m_tSprite.changePro(which, m_tSprite.getPro(which) * getEffectValue(type));
  if (type == EP_PET_OWNER_ADD_ATT) addShare(type, {PRO_ATT});
  if (type == EP_PET_OWNER_ADD_DEF) addShare(type, {PRO_DEF});
  // Both gifts are measured by the pet's present life. The full life goes first, and
  // takeBackShares relies on that order.
  if (type == EP_PET_OWNER_ADD_HP)
    for (Property which : {PRO_MAX_HP, PRO_HP})
      giveOwner(which, m_tSprite.getPro(PRO_HP) * getEffectValue(type));
  if (type == EP_PET_OWNER_ADD_PRO) addShare(type, {PRO_MAX_HP, PRO_HP, PRO_DEF, PRO_ATT, PRO_CRI, PRO_ACC});
}

void EffPoolManager::takeBackShares() {
  Actor* owner = m_tSprite.m_tOwner.get();
  // Since the loop empties given_, a second call takes nothing more.
  if (given_.empty() || !owner || owner->isDying()) return;
  for (; !given_.empty(); given_.pop_back()) {  // backwards: the life before the full life
    const auto [which, amount] = given_.back();
    // If the pet gave 300 life and the owner has 120 left, only 119 is taken.
    owner->changePro(which, -(which == PRO_HP ? std::min(amount, owner->getPro(PRO_HP) - 1) : amount));
  }
  owner->_hpChangeUpdate();
}

// ---- reactions

bool EffPoolManager::canUse(EffectType type) const {
  // The roll is a whole number, so a chance of 25 passes on 1 to 25, and one below 1 percent never
  // passes.
  return effects_[type].chance >= 1 && Random::whole(1, 100) <= effects_[type].chance;
}

/// At most once in a frame, however short the cooldown.
bool EffPoolManager::fires(EffectType type) {
  Effect& effect = effects_[type];
  const double now = world().clock;
  if (!effect.cooldown || !canUse(type)) return false;
  // With a cooldown of 0 the difference test alone would let several hits in one frame fire, hence
  // the comparison of the clocks.
  if (effect.firedAt && (now == *effect.firedAt || now - *effect.firedAt < *effect.cooldown)) return false;
  effect.firedAt = now;
  return true;
}

void EffPoolManager::beAttackEffectPool(const AttInf& hit, Actor& victim) {
  if (victim.m_tEffPoolMgr && (victim.m_nCamp == CAMP_ROLE || victim.m_nCamp == CAMP_PVP_PLAYER))
    victim.m_tEffPoolMgr->reactToBeingHit();
  // What follows is the attacking side, which reacts only to hits on monsters that no skill has
  // dealt.
  if (victim.m_nCamp != CAMP_MONSTER || hit.nAttType == ATT_TYPE_SKILL) return;
  if (const Actor* soldier = world().role) soldier->m_tEffPoolMgr->attackEffectPool(hit, victim);
  if (hit.tAttacker->m_nCamp != CAMP_PET) return;
  for (const Weak<Actor>& pet : world().part<PoolPets>())
    if (pet) pet->m_tEffPoolMgr->petAttackEffectPool(hit, victim);
}

void EffPoolManager::reactToBeingHit() {
  if (m_tSprite.isDying()) return;
  if (fires(EP_BEATTACK_INVICIBLE)) BuffFactory::createBuff(m_tSprite, BUFF_UNBEATABLE, {.nBuffTime = 1000});
  // Each trigger rolls and cools down by itself, so one hit can set off both.
  if (fires(EP_BEATTACK_ICE_ARROW)) shotIceArrows();
}

void EffPoolManager::attackEffectPool(const AttInf& hit, Actor& target) {
  if (m_tSprite.isDying()) return;  // his last bullets
  if (hit.bHurtToBlood) {
    // This leaves the whole reaction, so such a hit doesn't stun or trigger anything either.
    if (target.isDying() || target.m_tBufferMgr.isExist(BUFF_UNBEATABLE)) return;
    suckBlood(m_tSprite, hit.nAtt * getEffectValue(EP_HURT_TO_HP));
  }
  // Only the chance counts here, without a cooldown, so hits in a row may each stun.
  if (canUse(EP_STUN_ENEMY)) BuffFactory::createBuff(target, BUFF_STUN, {.nBuffTime = 500});
  if (fires(EP_ENDLESS_BULLET)) Role::current()->m_tWeapon->effPoolUseTraceBomb();
  // The critical hit is tested first, so that a plain hit doesn't use up the cooldown.
  if (hit.bIsCri && fires(EP_CRIT_BOMB)) Missile::dropCritBomb(m_tSprite);
  if (fires(EP_KILL_ENEMY_ENRAGE)) BuffFactory::createBuff(m_tSprite, BUFF_WILD, {.nBuffTime = 500});
}

void EffPoolManager::petAttackEffectPool(const AttInf& hit, const Actor& target) {
  if (target.m_tBufferMgr.isExist(BUFF_UNBEATABLE)) return;
  if (Actor* owner = m_tSprite.m_tOwner.get())
    suckBlood(*owner, hit.nAtt * getEffectValue(EP_PET_SUCK_BLOOD));
  if (target.isDying()) m_tSprite.addAnger(getEffectValue(EP_KILL_ENEMY_ADD_ANGER));
}

void EffPoolManager::shotIceArrows() const {
  constexpr int iceArrows = 1010;
  ShotInf shot = ShotInf::of(m_tSprite);
  // ShotInf::of copies only the camp and the properties, so the element has to be set here.
  shot.tAttInf.nAttributesType = m_tSprite.m_nAttributeType;
  BulletGroup::fire(iceArrows, m_tSprite.m_position, m_tSprite.m_nFaceAngle, shot);
}
