#include "Battle/Player/RoleEludePointManger.h"

#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/GameSprite.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "core/random.h"

namespace {
struct EludePoints {
  EludePoints() {
    for (const Placement& entry : world().file.placements)
      if (const auto& place = entry.baseInf.position;
          entry.templateId == SceneFile::DODGE_POINT_TEMPLATE && place && !world().map.IsBarrier(*place))
        m_tRoleEludeList.push_back(*place);
  }
  std::vector<Point> m_tRoleEludeList;
};
}  // namespace

std::optional<Point> RoleEludePointManger::getEludePoint() {
  const std::vector<Point>& points = world().part<EludePoints>().m_tRoleEludeList;
  if (points.empty()) return {};
  Point place = points[Random::whole(0, static_cast<int>(points.size()) - 1)];
  if (world().map.IsBarrier(place)) return {};
  return place;
}

std::optional<Point> RoleEludePointManger::randomEludeAngle(const GameSprite& soldier, Point target,
                                                            double range) {
  const int degrees = 45 * Random::whole(0, 7);
  const int distance = Random::whole(static_cast<int>(range / 3), static_cast<int>(range));
  const Point place = BattleUtil::GetPointByAngle(degrees, target, distance);
  if (world().camera.checkActiveBoxInCamera(soldier.m_tActiveBox, place, {-150, -150}) &&
      world().map.IsInMap(place) && !world().map.IsBarrier(place) &&
      soldier.m_tMoveCtrl._checkThrougth(target, place))
    return place;
  return {};
}
