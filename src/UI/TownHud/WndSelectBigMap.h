// The map of the world, on which the player travels to other towns.
#pragma once

#include "UI/PopUp.h"

class WndSelectBigMap : public PopUp {
  UI_WINDOW(WndSelectBigMap, PopUp)

 public:
  static void openWnd();
  /// Gives the place where a town shows, for tutorial steps; or nil.
  static Value getTownPos(int sceneId);

 private:
  void onOpen() override;
};

/// A picture of one town.
class CellSelectBigMap : public Cell {
  UI_VIEW(CellSelectBigMap, Cell)

 public:
  void updateUICell() override;

 private:
  bool isHere() const;
  std::string whatIsMissing() const;
  void onTravel();
};
