/*
 * Runs a prop's life from its first hit count to its removal. onCreated sets the count from the
 * gun in hand and blocks the cells; beAttack lowers it and moves the state to ST_HURT or ST_DIE.
 * setState advances the armature's movement with each such change and, on ST_DIE, starts
 * breakDown, which frees the cells, times the explosion and calls the subclass's burst.
 */
#include "Battle/Props/Breakable.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"
#include "Global/State/GlobalDefine.h"
#include "core/error.h"
#include "core/whole.h"

SCP_METHODS(Breakable)

Breakable::Kind Breakable::kindOf(int id) {
  constexpr auto iron = GlobalDefine::tAudioDefine::FIGHT_BEHIT_IRON,
                 wood = GlobalDefine::tAudioDefine::FIGHT_BEHIT_WOOD;
  constexpr Kind kinds[] = {
      {0.7, 0.5, iron}, {0.2, 0.4, wood}, {1, 0.5, iron}, {0.5, 0.6, wood}, {1.2, 0.4, iron}};
  // An id outside 55 to 59 gets the defaults: one second of fire, nothing blocked, no sound.
  return id >= BIN && id <= FENCE ? kinds[id - BIN] : Kind();
}

Breakable::Breakable() {
  m_bHasShadow = false;
  m_bIsAddObjToGrid = true;
}

void Breakable::onCreated() {
  check(bool(m_armature), "a prop has no model");
  const Kind own = kind();
  const Weapon* gun = Role::current() ? Role::current()->gunInHand() : nullptr;
  // With a fire rate of 10 a bin (0.7) stands 7 hits. Without a gun the rate counts as 1. The
  // number is fixed here and does not follow a later change of gun.
  m_nRemainHp = fullHp_ = (gun && gun->m_nFireRate > 0 ? gun->m_nFireRate : 1) * own.nHpCoefficient;
  m_nObjectHp = wholeOf(std::ceil(fullHp_), 1);
  if (own.isBuilding) world().statistics.addBuild(1);
  if (const auto what = hint(); what && BattleTeachManager::isFirstChapter()) {
    BattleTeachManager::createTeachOver(*what, *this);
    BattleTeachManager::showNewTeachingArmature(*m_element);
  }
  if (own.blockedShare == 0) return;
  const Size size = m_armature->getContentSize();
  cells_ = {m_position.x - size.w / 2, m_position.y, size.w, size.h * own.blockedShare};
  world().map.createObjectHalfBlock(*cells_);
}

// ---- being hit

bool Breakable::updateLogic(double clock) {
  if (!Super::updateLogic(clock)) return false;
  _doCheckLaser(world().role, 0.14);
  return true;
}

bool Breakable::beAttack(AttInf& hit, int hits) {
  if (!canBeAttack()) return false;
  if constexpr (!GOLBLE_SWITCH::DEBUG_MONSTER_INVISIBLE)
    m_nRemainHp -= hits == 1 && hit.nAttType == ATT_TYPE_SKILL ? 2 : hits;
  _showBeAttackShader();
  // Splits the hits evenly over the movements: with 4 of them last is 3, and a prop of 9 hits
  // changes at 6 and at 3 left, then breaks at 0.
  const int last = m_armature->getAnimationCount() - 1;
  if (m_nRemainHp <= 0)
    setState(ST_DIE);
  else if (m_nRemainHp * last <= fullHp_ * (last - m_nCurrentMovId - 1) && last > 1)
    setState(ST_HURT);
  if (m_bAttackByLaser) showExplode();
  if (const std::string_view sound = kind().hitSound; !sound.empty()) world().playSound(sound);
  return true;
}

// ---- falling apart

void Breakable::setState(int state) {
  // A hit that comes while ST_HURT still plays does not advance the damage again; handleActionOver
  // must first bring back ST_STAND.
  if (state == m_nState || (isDying() && state != ST_DEAD)) return;
  m_nCurrentMovId += state == ST_HURT || state == ST_DIE;
  Super::setState(state);
  if (state == ST_DIE) breakDown();
}

SpriteAction Breakable::getActionId(int, double) { return {m_nCurrentMovId}; }

void Breakable::updateActionId() {
  if (m_nState != ST_STAND) Super::updateActionId();  // it stays as its last damage has left it
}

void Breakable::handleActionOver() {
  if (m_nState == ST_HURT) setState(ST_STAND);
}

void Breakable::breakDown() {
  using namespace Effects;
  World& w = world();
  BattleTeachManager::removeTeach(*m_element);
  // Makes canBeAttack false even when ST_DIE was set by something other than a hit.
  m_nRemainHp = 0;
  setPro(PRO_HP, 0);
  m_element->setZOrder(*(m_nForceZOrder = -1));
  if (cells_) w.map.deleteObjectHalfBlock(*cells_);

  auto explosion = playOnce(w.map.getObjLayer(), "ani_effect_ef009", m_position + Point{0, m_colSize.h / 2});
  explosion->setScale(m_nExplodeScale);
  const double exploding = explosion->getTimeLeft();
  m_armature->runUIAction(fadeTo(exploding, 0));
  if (kind().isBuilding) after(exploding, [] { world().statistics.addBuild(-1); });
  // With an explosion of 0.8 s and the usual afterglow it goes at 1.3 s. The subclass's burst
  // below does not wait for this; it runs at once.
  after(exploding + afterglow(), [this] { setState(ST_DEAD); });
  burst();
}
