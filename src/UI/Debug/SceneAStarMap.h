// For developers: a small map on which the path search can be watched. A tap searches from the hero to that
// cell and shows the costs along the way; the next search starts where this one ended.
#pragma once

#include "Battle/World/PathFinder.h"
#include "UI/Window.h"

/// The costs of one cell: from the start (g), estimated to the target (h), and their sum (f).
class CellAstarDescription : public View {
  UI_VIEW(CellAstarDescription, View)

 public:
  void setCellData(double gValue, double hValue, double fValue);
};

class SceneAStarMap : public View {
  UI_VIEW(SceneAStarMap, View)

 public:
  static constexpr double gridWidth = 32, gridHeight = 32;

  SceneAStarMap();
  static void enter();

 private:
  void onOpen() override;
  void onBack();
  bool onTouch(std::string_view event, double x, double y);
  void showWay(Point target);
  void mark(std::string_view layer, GridCell cell, Color color);

  WalkGrid m_grid;
  PoktaUtilFindingPath m_finder{m_grid};
  Point m_hero;
};
