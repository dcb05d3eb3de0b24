/*
 * Flies as a projectile, opens into a hole where it is stopped, and blasts those around it until
 * it has shrunk again. m_elementExplode tells the two stages apart: it is null in flight and set
 * once the hole is open, and updateMove chooses its work by it. The soldier who fired may be gone
 * before the hole is, so each use of holder() is checked.
 */
#include "Battle/Skills/BlackHole.h"

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Effects/ShaderManager.h"
#include "Battle/Effects/Sides.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalDefine.h"

using namespace GlobalDefine::tAudioDefine;

SCP_METHODS(BlackHole)
SPRITE_CLASS(BlackHole)

namespace {
constexpr double BlackHole_Duration = 3, AREA_Duration = 0.8;
constexpr double growthTime = 0.5, smallest = 0.1, largest = 0.3;
}  // namespace

BlackHole::BlackHole() {
  m_anchor = {0.5, 0.5};
  m_nMyZOrder = GameMap::Z_ORDER_BLACK_HOLE;
}

// A hole still in flight counts as none. The casts are unchecked: the actor must be a Role, and
// his m_tBlackHole a BlackHole.
const BlackHole* BlackHole::openOf(const Actor* soldier) {
  if (!soldier) return nullptr;
  const auto* hole = static_cast<const BlackHole*>(static_cast<const Role*>(soldier)->m_tBlackHole.get());
  return hole && hole->m_elementExplode ? hole : nullptr;
}

Role* BlackHole::holder() const { return dynamic_cast<Role*>(m_tOwner.get()); }

// ---- the flight

void BlackHole::shoot(Point muzzle, double angle) {
  setPosition(muzzle);
  moveTo(muzzle + BattleUtil::direction(angle) * m_nShootRange);
  world().playSound(FIGHT_SKILL_002);
  // Fired from within a blocked tile, it opens at once and doesn't fly through the wall first.
  if (world().map.tileAt(groundPoint()).blocks(false)) changeToBlackHole();
}

// m_position includes the height of flight: at (400, 300) with a height of 60 the ground point is
// (400, 240).
Point BlackHole::groundPoint() const { return m_position - Point{0, m_tMoveCtrl.m_nHeight}; }

void BlackHole::updateMove(double clock) {
  if (m_elementExplode) return updateOpen(clock);
  m_tMoveCtrl.update(clock);
  detectEnemy();
  if (m_tMoveCtrl.m_block.any || m_bHitEnemy) changeToBlackHole();
}

void BlackHole::detectEnemy() {
  const Rect box{m_position.x, m_position.y, 50, 50};
  auto touches = [&](const Actor* target) {
    return target && canHit(*target) && BattleUtil::CheckRectCollision(box, target->colRect());
  };
  m_bHitEnemy = huntsSoldier() ? touches(world().role)
                               : std::ranges::any_of(world().sprites.getActiveRoleTargetList(), touches);
}

// ---- the hole

void BlackHole::changeToBlackHole() {
  // Several paths lead here, moveToDone among them. A second call would restart the time and add a
  // second effect.
  if (m_elementExplode) return;
  setState(ST_STAND);
  // Close below a wall, or the map's upper edge, it would open beyond that.
  const GameMap& map = world().map;
  // On a map 1000 high, a hole at y 1030 with a height of 60 opens at 970 instead.
  if (m_position.y > map.getMapSize().h || map.wallBetween(groundPoint(), m_position))
    setPosition(groundPoint());
  m_nAttractStamp = world().clock;
  const double more = holder() ? holder()->getEffPoolProperty(EP_ADD_BLACKHOLE_TIME) : 0;
  // In the arena the bonus of the holder doesn't count. Elsewhere, without a bonus, the hole lives
  // 0.5 + 3 + 0.5 = 4 s.
  m_nDuration = world().mode() == BT_MODE_ARENA ? AREA_Duration : BlackHole_Duration + more;
  m_armature->setVisible(false);
  m_elementExplode = Effects::addLayout(*m_element, "ani_rskill_par002_1");
  m_elementExplode->setScale(smallest);
  Sides::tint(*m_elementExplode, m_nCamp);
  world().playSound(FIGHT_SKILL_003);
}

void BlackHole::updateOpen(double clock) {
  const double age = clock - m_nAttractStamp, left = m_nDuration + 2 * growthTime - age;
  if (left <= 0) return setToDie();
  // The smallest of the three times sets the size, so one formula serves growing, holding and
  // shrinking. With 4 s in all, the scale is 0.2 at 0.25 s, 0.3 from 0.5 s to 3.5 s, and 0.2 again
  // at 3.75 s.
  m_elementExplode->setScale(std::lerp(smallest, largest, std::min({age, left, growthTime}) / growthTime));
  if (age >= growthTime && !std::exchange(m_bGrown, true)) ShaderManager::openBlackHoleShader(m_position);
  // The stamp is empty at first, so the first blast comes in the first frame of the open hole.
  if (m_nAttackStamp && clock - *m_nAttackStamp < 1) return;
  m_nAttackStamp = clock;
  blast();
}

void BlackHole::blast() {
  if (m_nBlastRage <= 0) return;
  // Taken anew for each blast, since the passive bonus may change while the hole is open.
  if (holder()) m_tAttInf.nPassiveSkillAtt = holder()->m_tRoleSkillManager.getPassiveSkillAtt();
  AOEOnGround(m_position, m_nBlastRage);
}

// ---- the end

void BlackHole::setToDie() {
  world().playSound(FIGHT_SKILL_004);
  Effects::playOnce(world().map.getObjLayer(), "ani_rskill_rskill002_2", m_position,
                    GameMap::Z_ORDER_HIT_EFFECT);
  world().battle->shakeScreen(0.02, 15);
  setState(ST_DIE);
}

void BlackHole::explode() {
  stopThePulled();
  blast();
  setState(ST_DEAD);
}

// Frees those whom the hole was pulling: their movement ends, monsters go back to waiting, and the
// speed drops to 0. Without this they could keep the motion that the pull gave them.
void BlackHole::stopThePulled() const {
  for (Actor* target : world().sprites.getActiveRoleTargetList()) {
    if (!target->m_bAttractByBlackHole || !canHit(*target)) continue;
    target->moveToDone();
    if (auto* monster = dynamic_cast<CommonEnemy*>(target)) monster->setBehavior(CommonEnemy::BEHAVIOR_WAIT);
    target->setCurSpeed(0);
  }
}

void BlackHole::dead() {
  // The shader was opened only if the hole had fully grown, so only then is it closed.
  if (m_bGrown) ShaderManager::closeBlackHoleShader();
  Effects::remove(m_elementExplode);
  if (holder()) holder()->m_tBlackHole = nullptr;
  Bullet::dead();
}
