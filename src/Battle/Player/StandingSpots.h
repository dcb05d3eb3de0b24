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

  /// Forgets those there were. A town without room gets fewer than twenty.
  void setAllPosition(const WalkGrid& map, const std::vector<Point>& npcs);
  /// Any free spot in place of the one that he holds. None: all are taken, and he keeps his.
  std::optional<Point> take(int playerId);

  std::vector<Spot> m_tAllPosition;

 private:
  bool chkIsExist(Point near) const;
};
