// One chapter on the map: its land, a button for each stage, and a trail from each to the next.
#pragma once

#include <deque>

#include "UI/Window.h"

class CellPointList;

class CellSectionPage : public View {
  UI_VIEW(CellSectionPage, View)

 public:
  /// `furthest` is the stage of all chapters that is marked as the one to play.
  CellSectionPage(int sectionId, int furthest) : m_nSectionId(sectionId), m_nExtraMaxPointId(furthest) {}
  /// Builds the stages, one in each frame in which the page is on the screen. Later calls do nothing.
  void initPointList();
  void showProgress();
  /// Gives the button of a stage on the open map; null while it has none.
  static CellPointList* buttonOf(int sectionId, int pointId);

  /// Gives the places of the arrows between two stages.
  static std::vector<Point> trail(Point from, Point to);

  // For tutorials, which name {chapter, stage[, whether they lead to a chest]}. Places are fractions.
  static Value getRelativePositionById(const Table& ids);
  /// Gives the place of the stage's button on the screen, once it is built.
  static Value getPointPosById(const Table& ids);
  /// Gives false when an earlier stage has a chest to claim, else the tutorial step that follows.
  static Value chkLastPointChestById(const Table& ids);
  /// Gives the place of the chest of the stage before it.
  static Value getLastPointChestById(const Table& ids);

 private:
  void onOpen() override;
  void _delayDoInitUiPoint();
  void drawTrail(Point from, Point to);

  const int m_nSectionId, m_nExtraMaxPointId;
  bool m_bInit = false;
  bool m_bTrailEnded = false;  // at a gap in the stages' ids
  std::deque<int> m_tWaitDoInitUiPoint;
};
