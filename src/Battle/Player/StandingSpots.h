// Where robots stand in a town: beside its people, and at free places between them.
#pragma once

#include <optional>
#include <vector>

#include "platform/ui/units.h"

class WalkGrid;

class StandingSpots {
 public:
  struct Spot {
    Point place;
    std::optional<int> holder = {};
  };

  /// Finds twenty spots in place of the former ones; fewer in a town without room.
  void setAllPosition(const WalkGrid& map, const std::vector<Point>& npcs);
  /// Gives a robot any free spot in place of the one that he holds. Gives none when all are taken; then he
  /// keeps his.
  std::optional<Point> take(int playerId);

  std::vector<Spot> m_tAllPosition;

 private:
  bool chkIsExist(Point near) const;
};
