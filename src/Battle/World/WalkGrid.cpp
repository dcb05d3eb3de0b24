#include "Battle/World/WalkGrid.h"

#include <cmath>

#include "Battle/Rules/Geometry.h"
#include "Battle/World/SceneFile.h"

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

void WalkGrid::createObjectBlock(Rect box) {
  forCellsUnder(box, [this](GridCell cell) {
    change(cell, [](Tile& tile) { tile = {GRID_TYPE_BARRIER}; });
    for (GridCell step : {GridCell{1, 0}, {0, 1}, {-1, 0}, {0, -1}})
      change({cell.row + step.row, cell.col + step.col}, [](Tile& beside) {
        bool isOnlyCounted = beside.flag == Tile::NO_FLAG && beside.isRecorded();
        if (beside.flag != GRID_TYPE_BARRIER && !isOnlyCounted) beside.flag = GRID_TYPE_BUFFER;
      });
  });
}

void WalkGrid::createObjectBlockShadow(Rect box) {
  forCellsUnder(box, [this](GridCell cell) {
    change(cell, [](Tile& tile) {
      if (tile.flag == GRID_TYPE_BUFFER) tile.flag = GRID_TYPE_SHADOWBUFFER;
      if (tile.flag == GRID_TYPE_NORMAL || !tile.isRecorded()) tile.flag = GRID_TYPE_SHADOW;
    });
  });
}

void WalkGrid::createObjectHalfBlock(Rect box) {
  forCellsUnder(box, [this](GridCell cell) { change(cell, [](Tile& tile) { ++tile.flag2; }); });
}

void WalkGrid::deleteObjectHalfBlock(Rect box) {
  forCellsUnder(box, [this](GridCell cell) {
    change(cell, [](Tile& tile) {
      if (tile.flag2 > 0) --tile.flag2;
    });
  });
}
