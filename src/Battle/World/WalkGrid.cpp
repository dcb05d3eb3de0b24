/*
 * Keeps the map's cells in one array, row after row, and tells where something stands in the way.
 * The constructor sizes the array by the map and enters the flags from the scene file. Objects
 * then change the cells under their box through `forCellsUnder` and `change`. Walls and shadows
 * hand back the former tiles, so overlapping ones must be undone in the opposite order, while half
 * blocks are only counted and may go in any order.
 */
#include "Battle/World/WalkGrid.h"

#include <cmath>

#include "Battle/Rules/Geometry.h"
#include "Battle/World/SceneFile.h"
#include "core/whole.h"

/// Boxes at the map's edge reach cells beyond it.
template <class Change>
void WalkGrid::change(GridCell cell, Change change) {
  if (holds(cell)) change(tiles_[indexOf(cell)]);
}

template <class Visit>
void WalkGrid::forCellsUnder(Rect box, Visit visit) {
  std::optional<Rect> onMap = BattleUtil::getTwoRectCollisionRect(box, {0, 0, size_.w, size_.h});
  if (!onMap) return;
  for (int row = linesUpTo(onMap->y); row <= linesUpTo(onMap->y + onMap->h); ++row)
    for (int col = linesUpTo(onMap->x); col <= linesUpTo(onMap->x + onMap->w); ++col)
      visit(GridCell{row, col});
}

// Rounds up, so a point on a line belongs to the lower cell, where `lineOf` gives the upper one:
// 80 in cells of 40 is 2 here and 3 there.
int WalkGrid::linesUpTo(double at) const { return static_cast<int>(std::ceil(at / cellSize_)); }

WalkGrid::WalkGrid(const SceneFile& file)
    : size_(file.size),
      cellSize_(file.rectSize),
      rows_(linesUpTo(size_.h)),
      columns_(linesUpTo(size_.w)),
      tiles_(static_cast<size_t>(rows_) * columns_) {
  for (const SceneFile::Cell& cell : file.cells)
    change({cell.row, cell.col}, [&cell](Tile& tile) { tile.flag = static_cast<int8_t>(cell.flag); });
}

bool WalkGrid::IsBarrier(Point p) const {
  Tile tile = tileAt(p);
  return tile.isRecorded() && tile.flag != GRID_TYPE_SHADOW;
}

// Tries four points per cell length, from the start up to just before the end: 200 units in cells
// of 40 give 20 points, 10 apart. The cap is never reached by a line within the map, as rows plus
// columns exceed its diagonal.
std::optional<Point> WalkGrid::wallBetween(Point from, Point to) const {
  constexpr int perCell = 4;
  const int steps =
      std::min(wholeOf(BattleUtil::distance(from, to) / cellSize_ * perCell), perCell * (rows_ + columns_));
  for (int i = 0; i < steps; ++i)
    if (const Point at = blend(from, to, double(i) / steps); tileAt(at).blocks(false)) return at;
  return {};
}

WalkGrid::ReplacedCells WalkGrid::createObjectBlock(Rect box) {
  ReplacedCells replaced;
  forCellsUnder(box, [&](GridCell cell) {
    replaced.emplace_back(cell, tile(cell));
    // This also sets the count of half blocks to 0.
    change(cell, [](Tile& tile) { tile = {GRID_TYPE_BARRIER}; });
    for (GridCell step : {GridCell{1, 0}, {0, 1}, {-1, 0}, {0, -1}}) {
      const GridCell next{cell.row + step.row, cell.col + step.col};
      replaced.emplace_back(next, tile(next));
      change(next, [](Tile& beside) {
        bool isOnlyCounted = beside.flag == Tile::NO_FLAG && beside.isRecorded();
        if (beside.flag != GRID_TYPE_BARRIER && !isOnlyCounted) beside.flag = GRID_TYPE_BUFFER;
      });
    }
  });
  return replaced;
}

WalkGrid::ReplacedCells WalkGrid::createObjectBlockShadow(Rect box) {
  ReplacedCells replaced;
  forCellsUnder(box, [&](GridCell cell) {
    replaced.emplace_back(cell, tile(cell));
    change(cell, [](Tile& tile) {
      if (tile.flag == GRID_TYPE_BUFFER) tile.flag = GRID_TYPE_SHADOWBUFFER;
      if (tile.flag == GRID_TYPE_NORMAL || !tile.isRecorded()) tile.flag = GRID_TYPE_SHADOW;
    });
  });
  return replaced;
}

/// Backwards, since a cell may have been changed more than once.
void WalkGrid::recoverMapBlock(const ReplacedCells& replaced) {
  // If a cell went from floor to buffer to barrier, its entries are floor, then buffer. Backwards
  // it ends as floor; forwards it would stay a buffer.
  for (auto entry = replaced.rbegin(); entry != replaced.rend(); ++entry)
    change(entry->first, [&](Tile& tile) { tile = entry->second; });
}

void WalkGrid::createObjectHalfBlock(Rect box) {
  forCellsUnder(box, [this](GridCell cell) { change(cell, [](Tile& tile) { ++tile.flag2; }); });
}

void WalkGrid::deleteObjectHalfBlock(Rect box) {
  forCellsUnder(box, [this](GridCell cell) {
    change(cell, [](Tile& tile) {
      // A wall laid in between may have reset the count, so it must not fall below 0.
      if (tile.flag2 > 0) --tile.flag2;
    });
  });
}
