// The map's square cells: where nobody walks, where only bullets pass, where shadow lies. Rows and columns
// count from 1, rows upwards.
#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <vector>

#include "Battle/BattleDefine.h"
#include "platform/ui/units.h"

struct SceneFile;

struct GridCell {
  int row = 0, col = 0;
  bool operator==(const GridCell&) const = default;
};

/// What is recorded for a cell.
struct Tile {
  static constexpr int8_t NO_FLAG = -1;
  /// A GridType.
  int8_t flag = NO_FLAG;
  /// How many objects lay a half block over it.
  int16_t flag2 = 0;

  bool isRecorded() const { return flag != NO_FLAG || flag2 > 0; }
  /// Tells whether the cell stops somebody. Half blocks stop only those who heed them: all but bullets and
  /// pets.
  bool blocks(bool heedsHalfBlocks = true) const {
    return flag == GRID_TYPE_BARRIER || (heedsHalfBlocks && (flag == GRID_TYPE_HALFBARRIER || flag2 > 0));
  }
  bool isShaded() const { return flag == GRID_TYPE_SHADOW || flag == GRID_TYPE_SHADOWBUFFER; }
};

class WalkGrid {
 public:
  explicit WalkGrid(const SceneFile& file);

  Size getMapSize() const { return size_; }
  double cellSize() const { return cellSize_; }
  int rows() const { return rows_; }
  int columns() const { return columns_; }

  GridCell PointToRowCol(Point p) const { return {lineOf(p.y), lineOf(p.x)}; }
  Point cornerOf(GridCell cell) const { return {(cell.col - 1) * cellSize_, (cell.row - 1) * cellSize_}; }
  Point centreOf(GridCell cell) const { return cornerOf(cell) + Point{cellSize_, cellSize_} * 0.5; }
  bool holds(GridCell cell) const {
    return cell.row >= 1 && cell.row <= rows_ && cell.col >= 1 && cell.col <= columns_;
  }
  /// Gives a cell; beyond the map it is plain floor.
  Tile tile(GridCell cell) const { return holds(cell) ? tiles_[indexOf(cell)] : Tile(); }
  Tile tileAt(Point p) const { return tile(PointToRowCol(p)); }

  /// Tells whether a cell is one where nobody walks.
  bool isBlock(GridCell cell) const { return tile(cell).blocks(); }
  bool isBlockAt(Point p) const { return tileAt(p).blocks(); }
  /// Gives where a wall between two points stops a shot, if one does. Low walls don't.
  std::optional<Point> wallBetween(Point from, Point to) const;
  /// Tells whether nobody can be put at a point. That holds for every recorded cell but a plain shadow, so
  /// also for the cells beside a wall.
  bool IsBarrier(Point p) const;
  bool IsShadow(Point p) const { return tileAt(p).flag == GRID_TYPE_SHADOW; }
  /// Tells whether a point is on the map. Its borders aren't.
  bool IsInMap(Point p) const { return p.x > 0 && p.x < size_.w && p.y > 0 && p.y < size_.h; }

  // These change the cells under a box, on which an object stands. An edge on the line between two cells
  // covers both.
  /// What cells held before they were changed, in the order of the changes.
  using ReplacedCells = std::vector<std::pair<GridCell, Tile>>;
  /// Lays a wall with buffer cells around it. The second lays a shadow.
  ReplacedCells createObjectBlock(Rect box);
  ReplacedCells createObjectBlockShadow(Rect box);
  /// Takes such a wall or shadow away again. Only tests call this so far.
  void recoverMapBlock(const ReplacedCells& replaced);
  /// These lay a half block and take it away. Several on a cell are counted.
  void createObjectHalfBlock(Rect box);
  void deleteObjectHalfBlock(Rect box);

 private:
  int lineOf(double at) const {
    constexpr double far = 1e6;
    double lines = at / cellSize_;
    lines = lines > -far ? std::min(lines, far) : -far;
    int whole = static_cast<int>(lines);
    return whole + (whole <= lines);
  }
  int linesUpTo(double at) const;
  size_t indexOf(GridCell cell) const { return static_cast<size_t>(cell.row - 1) * columns_ + cell.col - 1; }
  template <class Change>
  void change(GridCell cell, Change change);
  template <class Visit>
  void forCellsUnder(Rect box, Visit visit);

  Size size_;
  double cellSize_;
  int rows_, columns_;
  std::vector<Tile> tiles_;
};
