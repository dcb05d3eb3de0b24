/*
 * Draws a small fixed map and walks a hero across it by path search, labelling each step with its
 * costs. The plan becomes a scene file for the grid, and the finder searches on that grid. A tap
 * is converted to map coordinates and searched from the hero's place; the way is then drawn in a
 * layer of its own, so it can be cleared without redrawing the map.
 */
#include "UI/Debug/SceneAStarMap.h"

#include <cmath>

#include "Battle/World/SceneFile.h"
#include "UI/Debug/SceneTest.h"
#include "core/registry.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"

namespace {
// A # is a wall. All strings must have the same length, because the first one sets the number of
// columns.
constexpr std::string_view plan[] = {"...................",  //
                                     "...#........#......",  //
                                     "...#..####..#..###.",  //
                                     "...#.....#..#....#.",  //
                                     "...#.....#.......#.",  //
                                     "...####..#..######.",  //
                                     ".........#.........",  //
                                     "..###....####...#..",  //
                                     "....#...........#..",  //
                                     "....#...........#.."};
constexpr int rows = std::ssize(plan), columns = std::ssize(plan[0]);
constexpr Color floorColor{58, 70, 96}, wallColor{16, 20, 28}, wayColor{52, 120, 84}, heroColor{176, 112, 32};

SceneFile testMap() {
  SceneFile map{.size = {columns * SceneAStarMap::gridWidth, rows * SceneAStarMap::gridHeight},
                .rectSize = SceneAStarMap::gridWidth};
  // Rows count from 1 at the bottom, while the plan is written from the top: with ten rows, row 1
  // is plan[9] and row 10 is plan[0]. Only walls are listed; a cell that isn't listed is free.
  for (int row = 1; row <= rows; ++row)
    for (int col = 1; col <= columns; ++col)
      if (plan[rows - row][col - 1] == '#') map.cells.push_back({GRID_TYPE_BARRIER, row, col});
  return map;
}
}  // namespace

SCP_METHODS(CellAstarDescription)

void CellAstarDescription::setCellData(double gValue, double hValue, double fValue) {
  auto setCost = [this](std::string_view label, std::string letter, double cost) {
    // Rounding to one decimal hides the small errors of repeatedly adding 1.4, so 4.199999 is
    // shown as 4.2.
    setText(label, letter.append(Value(std::round(cost * 10) / 10).toText()));
  };
  setCost("ttfGValue", "g", gValue);
  setCost("ttfHValue", "h", hValue);
  setCost("ttfFValue", "f", fValue);
}

SCP_METHODS(SceneAStarMap, onBack)

SceneAStarMap::SceneAStarMap() : m_grid(testMap()) {}

void SceneAStarMap::enter() { GlobalFunc::replaceScene(createElement().element); }

void SceneAStarMap::onBack() { SceneTest::enter(); }

void SceneAStarMap::onOpen() {
  for (int row = 1; row <= rows; ++row)
    for (int col = 1; col <= columns; ++col)
      mark("conMap", {row, col}, m_grid.isBlock({row, col}) ? wallColor : floorColor);
  mark("conWay", m_grid.PointToRowCol(m_hero), heroColor);
  child<HXUITouchLayer>("touchMap").setSingleTouchHandler(callback<&SceneAStarMap::onTouch>(this));
}

void SceneAStarMap::mark(std::string_view layer, GridCell cell, Color color) {
  // Each square is one unit smaller than its cell, which leaves a thin line between neighbours.
  const auto square = HXUIColorLayer::create(color, {gridWidth - 1, gridHeight - 1}, 255);
  square->setPosition(m_grid.cornerOf(cell));
  child(layer).addChild(square);
}

bool SceneAStarMap::onTouch(std::string_view event, double x, double y) {
  // Only the start of a touch searches; moving or lifting the finger does nothing.
  if (event == "began") showWay(child("conMap").convertToNodeSpaceAuto({x, y}));
  return true;
}

void SceneAStarMap::showWay(Point target) {
  constexpr double diagonalStep = 1.4;
  const GridCell goal = m_grid.PointToRowCol(target);
  const std::vector<GridCell>& way = m_finder.placeTarget(m_hero, target, true);
  // If no way is found, the last one stays on display and the hero keeps his place.
  if (way.empty()) return;
  child("conWay").removeAllChildrenWithCleanup();
  double g = 0;
  for (GridCell last = way.front(); GridCell cell : way) {
    // A step that changes both row and column costs 1.4, any other 1, so one diagonal and one
    // straight step give 2.4. The first cell equals last and costs nothing.
    if (cell != last) g += cell.row != last.row && cell.col != last.col ? diagonalStep : 1;
    last = cell;
    // The estimate adds the row and column distances to the tapped cell: 3 rows and 2 columns away
    // gives 5. These figures are worked out here for display and aren't taken from the finder.
    const double h = std::abs(cell.row - goal.row) + std::abs(cell.col - goal.col);
    mark("conWay", cell, cell == way.back() ? heroColor : wayColor);
    auto [element, costs] = CellAstarDescription::createElement();
    element->setPosition(m_grid.cornerOf(cell));
    child("conWay").addChild(element);
    costs->setCellData(g, h, g + h);
  }
  // The hero is put at the centre of the last cell, not at the tapped point, and the next search
  // starts there.
  m_hero = m_grid.centreOf(way.back());
}
