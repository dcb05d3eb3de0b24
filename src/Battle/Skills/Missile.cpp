/*
 * Drops a bomb on a point that is fixed before the launch. drop sets the impact and the radius and
 * then launches; dropCritBomb uses it against the nearest monster in view. On arrival moveToDone
 * shows the impact, and blast does the damage.
 */
#include "Battle/Skills/Missile.h"

#include "Battle/Bullets/BulletManage.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Effects/ShaderManager.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Skills/AllSkill.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "core/random.h"

using namespace BattleUtil;

SCP_METHODS(Missile)
SPRITE_CLASS(Missile)

Missile::Missile() {
  // Walls on the way must not stop it, as it comes down from above.
  m_bCheckBlock = m_bShowShadow = false;
  m_nMyZOrder = GameMap::Z_ORDER_BULLET_ROLE;
}

// ---- the launch

void Missile::drop(const ShotInf& shot, Point impact, double distance, double blastRadius) {
  constexpr int bulletId = 10051;
  auto* missile = world().bullets.create<Missile>(bulletId, shot);
  if (!missile) return;
  missile->m_element->setScale(3.8);
  missile->m_explodePosition = impact;
  missile->m_nBlastRage = blastRadius;
  // The start lies at the given distance from the impact, at a random angle from 110 to 130, so
  // the falls vary a little. A flight of the same distance back then ends at the impact.
  const Point start = GetPointByAngle(Random::whole(110, 130), impact, distance);
  missile->launch(start, GetAngleBetweenPoint(start, impact), distance);
}

void Missile::dropCritBomb(const Actor& soldier) {
  constexpr double distance = 2500, blastRadius = 300;
  ShotInf shot = ShotInf::of(soldier);
  // The bomb carries the id of storm, whatever skill the soldier's own shot names.
  shot.tAttInf.nSkillId = AllSkill::storm;
  drop(shot, aim(soldier, getNearestInView(soldier, {CAMP_MONSTER})), distance, blastRadius);
}

const Actor* Missile::getNearestInView(const Actor& soldier, std::initializer_list<Camp> camps) {
  const Actor* nearest = nullptr;
  // Distances are compared as squares, which saves the roots: a target 999 away counts, one at
  // 1000 doesn't. Of two equally near, the first in the list stays. The result is null if nobody
  // fits.
  double least = 1000 * 1000;
  for (GameSprite* sprite : world().sprites.getActiveSpriteList()) {
    const Actor* target = sprite->asActor();
    if (!target || !std::ranges::count(camps, target->m_nCamp) || !soldier.canHit(*target)) continue;
    const double squared = soldier.getDisFromTarget(*target);
    if (squared >= least || !world().camera.isSpriteInCamera(target->m_position)) continue;
    least = squared;
    nearest = target;
  }
  return nearest;
}

// Without a target the bomb falls 200 ahead of the soldier, in the direction he faces.
Point Missile::aim(const Actor& soldier, const Actor* target) {
  return target ? target->m_position : soldier.m_position + direction(soldier.m_nFaceAngle) * 200;
}

// ---- the impact

void Missile::moveToDone() {
  setState(ST_DIE);
  // Puts it exactly on the planned point, wherever the last step of the flight ended, because
  // blast measures from m_position.
  setPosition(m_explodePosition);
  if (!world().ctrl.isPaused()) world().battle->shakeScreen(0.02, 25);
  ShaderManager::createRippleShader(m_explodePosition);
  ShaderManager::closeRippleShader(0.5);
  groundSplit();
}

void Missile::blast() {
  if (world().ctrl.m_bNewTeaching) return wipeOutAll();
  AOEOnGround(m_position, m_nBlastRage);
}

/// In the first battle it shall impress: all who show are hit, and only the boss and props outlive it.
void Missile::wipeOutAll() {
  m_tAttInf.nPassiveSkillAtt = Role::current()->m_tRoleSkillManager.getPassiveSkillAtt();
  // Walks over a copy, since hits and deaths may change the list during the loop.
  for (Actor* target : std::vector(world().sprites.getActiveRoleTargetList())) {
    if (!target->m_element->getVisible() || !canHit(*target)) continue;
    hit(*target);
    // The boss and props take the normal hit only; the others are set to die however much life
    // they have left.
    if (target->className() != "NewTeachingBoss" && target->className() != "SceneObject")
      target->setState(ST_DIE);
  }
}

void Missile::groundSplit() const {
  using namespace Effects;
  const GameMap& map = world().map;
  auto crack = addImage(map.getObjLayer(), "image/battle/img_rskill_rskill001.png", m_explodePosition,
                        GameMap::Z_ORDER_BLACK_HOLE);
  // In a shadow the crack is drawn at about half opacity, 128 of 255. It stays for 2 s, fades in
  // 0.5 s and then removes itself, so nobody has to keep track of it.
  if (map.IsShadow(m_explodePosition)) crack->setOpacity(128);
  crack->runUIAction(sequence(delay(2), fadeTo(0.5, 0), removeSelfAction()));
}
