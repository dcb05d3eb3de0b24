#include "Battle/Player/StandingSpots.h"

#include <algorithm>
#include <cmath>

#include "Battle/World/WalkGrid.h"
#include "core/random.h"

namespace {
constexpr double elbowRoom = 50;

/// The last height before a barrier or the map's edge.
double reach(const WalkGrid& map, Point from, double step) {
  for (Point next = from; !map.IsBarrier(next) && map.IsInMap(next); next.y += step) from = next;
  return from.y;
}
}  // namespace

void StandingSpots::setAllPosition(const WalkGrid& map, const std::vector<Point>& npcs) {
  m_tAllPosition.clear();
  double left = INFINITY, right = -INFINITY, bottom = INFINITY, top = -INFINITY;
  for (Point npc : npcs) {
    if (map.IsBarrier(npc) || !map.IsInMap(npc)) continue;
    m_tAllPosition.push_back({npc + Point{40, -20}});
    left = std::min(left, npc.x), right = std::max(right, npc.x);
    bottom = std::min(bottom, npc.y), top = std::max(top, npc.y);
  }
  if (m_tAllPosition.empty()) return;
  top = reach(map, {left, top}, 10);
  bottom = reach(map, {left, bottom}, -10);

  constexpr size_t enough = 20;
  constexpr int mostDraws = 2000;
  const int columns = static_cast<int>((right - left) / 20), rows = static_cast<int>((top - bottom) / 2);
  for (int draw = 0; draw < mostDraws && columns > 0 && rows > 0; ++draw) {
    const Point place{left + 20 * Random::whole(1, columns), bottom + 2 * Random::whole(1, rows)};
    if (place.x > right - elbowRoom || place.y > top - elbowRoom) continue;
    if (chkIsExist(place) || map.IsBarrier(place)) continue;
    m_tAllPosition.push_back({place});
    if (m_tAllPosition.size() >= enough) break;
  }
}

bool StandingSpots::chkIsExist(Point near) const {
  return std::ranges::any_of(m_tAllPosition, [near](const Spot& spot) {
    return std::abs(spot.place.x - near.x) <= elbowRoom && std::abs(spot.place.y - near.y) <= elbowRoom;
  });
}

std::optional<Point> StandingSpots::take(int playerId) {
  std::vector<Spot*> free;
  for (Spot& spot : m_tAllPosition)
    if (!spot.holder) free.push_back(&spot);
  if (free.empty()) return {};
  for (Spot& spot : m_tAllPosition)
    if (spot.holder == playerId) spot.holder.reset();
  Spot& taken = *free[Random::whole(0, static_cast<int>(free.size()) - 1)];
  taken.holder = playerId;
  return taken.place;
}
