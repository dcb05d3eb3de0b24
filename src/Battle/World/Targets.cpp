// Whom the player's side aims at, and the arrow that shows it.
#include <algorithm>
#include <cmath>

#include "Battle/Effects/Effects.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"

namespace {
bool isAmong(const Actor* actor, Excluded excluded) {
  return std::any_of(excluded.begin(), excluded.end(),
                     [actor](const Weak<Actor>& one) { return one == actor; });
}

// Goes once through the candidates and keeps the nearest that passes every test. `limit` holds a
// squared distance and shrinks with each find, so of two equally near ones the earlier stays, and
// one exactly at `radius` is out.
template <class Fits>
Actor* nearest(const std::vector<Actor*>& candidates, double radius, Actor* old, double margin,
               Excluded excluded, Fits fits) {
  // Every distance is measured from the soldier, so before he is made there is no target.
  const Actor* role = world().role;
  if (!role) return nullptr;
  Actor* best = nullptr;
  double limit = radius * radius;
  for (Actor* candidate : candidates) {
    const double squared = role->getDisFromTarget(*candidate);
    if (squared >= limit || !fits(*candidate) || !candidate->canBeAttack() || isAmong(candidate, excluded))
      continue;
    best = candidate;
    limit = squared;
  }
  // The roots are taken because `margin` is a plain distance. With a margin of 80, the best at 200
  // and the old one at 270, the old one stays; at 280 the difference is no longer below 80 and the
  // best wins. Without a new find the answer is null, even if the old target could still be hit.
  const bool sticks = best && old && old->canBeAttack() &&
                      std::abs(std::sqrt(role->getDisFromTarget(*old)) - std::sqrt(limit)) < margin;
  return sticks ? old : best;
}
}  // namespace

Actor* SpriteManage::getNearestMonster(double radius, Camp camp, Actor* old, double margin,
                                       Excluded excluded) const {
  return nearest(roleTargets_, radius, old, margin, excluded, [camp](const Actor& one) {
    return one.m_nCamp == camp || one.m_nCamp == CAMP_FRIENDLY_STUPID;
  });
}

// The helper only narrows the choice. Nearness still counts from the soldier, not from the helper.
Actor* SpriteManage::getNearestMonsterFor(const Actor& helper, double radius, Camp camp, Actor* old,
                                          double margin, Excluded excluded) const {
  return nearest(roleTargets_, radius, old, margin, excluded, [&](const Actor& one) {
    return (one.m_nCamp == camp || one.m_nCamp == CAMP_FRIENDLY_STUPID) && helper.isMyAttackTarget(one);
  });
}

// Here `m_bCanBeAttack` lets an actor of any camp in, where the other searches ask for a camp.
Actor* SpriteManage::getNearestSceneItem(double radius, Camp camp, Actor* old, double margin,
                                         Excluded excluded) const {
  return nearest(roleTargets_, radius, old, margin, excluded,
                 [camp](const Actor& one) { return one.m_nCamp == camp || one.m_bCanBeAttack; });
}

Actor* SpriteManage::getNearestTarget(double radius, std::span<const Camp> camps, Actor* old, double margin,
                                      Excluded excluded) const {
  return nearest(roleTargets_, radius, old, margin, excluded, [camps](const Actor& one) {
    return std::ranges::count(camps, one.m_nCamp) || one.m_nCamp == CAMP_FRIENDLY_STUPID;
  });
}

// Unlike the searches for the nearest, this one walks all active sprites and measures from `from`,
// so it needs no soldier. With a radius of 500 and sprites at 300, 450 and 500 it gives the one at
// 450. One that stands exactly at `from` is never chosen, since `farthest` starts at 0.
Actor* SpriteManage::getFarestMonster(double radius, Camp camp, Point from, Excluded excluded) const {
  Actor* best = nullptr;
  double farthest = 0;
  for (GameSprite* sprite : active_) {
    const double squared = BattleUtil::GetDisBetweenPoint(from, sprite->m_position);
    if (sprite->m_nCamp != camp || squared >= radius * radius || squared <= farthest) continue;
    Actor* candidate = sprite->asActor();
    if (!candidate || !candidate->canBeAttack() || isAmong(candidate, excluded)) continue;
    best = candidate;
    farthest = squared;
  }
  return best;
}

void SpriteManage::updateTargetEffect() {
  const Role* role = Role::current();
  Actor* target = role && role->isAutoAim() ? role->m_tTarget.get() : nullptr;
  const bool shows = m_bShowTargetArrow && target && !target->isDying() && target->getPro(PRO_HP) > 0;
  // The tag is stored on each call, also while the arrow is hidden. From tag 7 to 9 the effect is
  // made anew; from 7 to none it is only hidden, and the next target gets it as it is.
  const int tag = target ? target->m_nTag : -1, before = std::exchange(m_tOldTargetMonsterAim, tag);
  if (shows && before >= 0 && before != tag) Effects::remove(m_targetEffect);  // its animation starts anew
  if (shows && !m_targetEffect)
    m_targetEffect = Effects::addLayout(world().map.getObjLayer(), "ani_effect_par046_1", {},
                                        GameMap::Z_ORDER_TARGET_EFFECT);
  if (m_targetEffect) m_targetEffect->setVisible(shows);
  // The target moves, so the arrow is placed again on each call. A collision height of 60 at a
  // scale of 1.5 adds 45 to y.
  if (shows)
    m_targetEffect->setPosition(target->m_position +
                                Point{0, target->m_colSize.h * target->m_element->getScaleY() / 2});
}
