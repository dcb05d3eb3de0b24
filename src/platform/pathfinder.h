// Ways over a walk grid. Rows and columns count from 1, rows upwards; the last row and column are never
// entered.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "core/ref.h"
#include "platform/geometry.h"

struct GridCell {
  int row = 0, col = 0;
  bool operator==(const GridCell&) const = default;
};

struct WalkGrid {
  int rows = 0, columns = 0;
  /// Whether nobody may walk on that cell; asked only for cells of the grid.
  std::function<bool(int row, int col)> closed;
};

/// The cells from start to target, each beside the one before. Steps go in eight directions, also between two
/// walls that touch at a corner. A target that can't be reached within 500 steps of the search gives a way
/// towards the cells reached last; a start that is walled in gives none.
std::vector<GridCell> findPath(const WalkGrid& grid, GridCell start, GridCell target);

/// The cell that holds a point of the map.
GridCell cellAt(Point point, Size cell);

/// Finds ways over a grid of its own, which the map keeps up to date.
class BattlePoktaUtilFindingPath : public Shared {
 public:
  static Ref<BattlePoktaUtilFindingPath> create() { return make<BattlePoktaUtilFindingPath>(); }
  /// Rows and columns one after another, in walking order; empty when there is no way.
  std::vector<int> placeTarget(double startX, double startY, double targetX, double targetY);

  /// Replaces the grid. The text is the scene file's list of cells: objects, or the packed triples flag, row,
  /// column.
  static void initData(double cellWidth, double cellHeight, int rows, int columns,
                       std::string_view rectCollect);
  static void setGameMapFlag(int row, int col, int type);
  /// The number of half blocks on a cell; -1: none.
  static void setGameMapFlag2(int row, int col, int count);
};
