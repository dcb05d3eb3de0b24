/*
 * Aims the camera at a soldier, by a plain look in a town or a paused battle and by a weighted
 * point in a fight. update compares the watched point with the last one it acted on, and in a
 * fight asks getAveragePosition for the aim. That takes the enemies within reach, or the way he
 * moves if there are none, and then limits how far the aim may leave him.
 */
#include "Battle/Player/CameraFollow.h"

#include <algorithm>

#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/GameSprite.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "platform/ui/director.h"

void CameraFollow::update(const GameSprite& soldier, Point watched) {
  Camera& camera = world().camera;
  const Point way = watched - watched_;
  // The stored point stays as it is on this path, so slow steps add up until they reach 2 and the
  // camera moves after all.
  if (std::abs(way.x) < 2 && std::abs(way.y) < 2) {
    camera.m_bSmoothly = false;
    return;
  }
  watched_ = watched;
  if (world().isTown()) return camera.lookAt(soldier.m_position, {0.5, 0.3});
  if (world().ctrl.isPaused()) return camera.lookAt(soldier.m_position);
  camera.m_bSmoothly = true;
  camera.lookAt(getAveragePosition(soldier));
}

Point CameraFollow::getAveragePosition(const GameSprite& soldier) const {
  constexpr Size view = Camera::getSize(), leash{view.w / 4, view.h / 4};
  // This is half the diagonal of the view, squared, so the distance compared with it has to be
  // squared too.
  constexpr double reachSquared = (view.w * view.w + view.h * view.h) / 4;
  constexpr double giantHeight = 130;
  Point sum;
  int enemies = 0;
  bool seesGiant = false;
  for (const GameSprite* sprite : world().sprites.getActiveSpriteList()) {
    if (sprite->m_nCamp != CAMP_MONSTER && sprite->m_nCamp != CAMP_PVP_PLAYER) continue;
    if (sprite->m_nState == ST_DEAD || soldier.getDisFromTarget(*sprite) > reachSquared) continue;
    sum = sum + sprite->m_position - soldier.m_position;
    ++enemies;
    seesGiant |=
        sprite->m_colSize.h > giantHeight && sprite->m_position.y > soldier.m_position.y - leash.h / 2;
  }
  // The soldier counts as one more point at distance 0. One enemy 300 away draws the aim by 150,
  // two at the same spot by 200.
  Point away = enemies ? sum * (1.0 / (enemies + 1)) : BattleUtil::direction(soldier.m_nMoveAngle) * leash.h;
  // What a screen cuts off shortens the leash and lifts the view, or his head would get under the HUD.
  // For the head of a boss it is lifted further.
  const Rect shown = Director::visiblePart();
  const double sideways = std::max(0.0, leash.w - shown.x),
               up = std::max(0.0, leash.h - (seesGiant ? 0 : shown.y)),
               down = std::max(0.0, leash.h - 2 * shown.y);
  away.x = std::clamp(away.x, -sideways, sideways);
  // A view 640 high with shown.y at 40 gives 320 - 40 - 30 = 250 as the greatest lift.
  const double untilHisFeetGo = view.h / 2 - shown.y - 30;
  away.y = m_bFreeHeight ? std::min(away.y + shown.y / 2, untilHisFeetGo)
                         : std::clamp(away.y + shown.y, -down, up);
  return soldier.m_position + away;
}
