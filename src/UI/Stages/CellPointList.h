// The button of a stage on the map: its name, stars and chest. Its element is named "1_1001", by chapter and
// stage.
#pragma once

#include "UI/Window.h"

class HXUIImage;

/// The stage or chapter to which a task leads the player, until its target is met.
struct StageGuide {
  static StageGuide current();
  int sectionId = 0;
  bool namesStage = false;  // one that he has reached; else what he may play now is marked, and leads there
  int pointId = 0;
  bool isForced = false;  // the tutorial shows its own hand
};

class CellPointList : public View {
  UI_VIEW(CellPointList, View)

 public:
  /// `furthest` is the stage that is marked as the one to play, unless a task leads to another.
  CellPointList(int sectionId, int pointId, int furthest)
      : m_nSectionId(sectionId), m_nPointsId(pointId), m_nExtraMaxPointId(furthest) {}
  void drawChest();
  /// Draws the stage's stars and chest, which another device may have changed.
  void drawProgress();
  HXUIImage& _getImgTreasureElement() const;

  // These tell about a stage by its record. Places are those on a page of this size.
  static constexpr Size page{960, 640};
  static Point placeOf(const Record& point);
  static bool lacksTask(const Record& point);
  static bool canClaim(const Record& point);

 private:
  void onOpen() override;
  void drawName(const Record& point);
  void drawMarks(const Record& point);
  void _onTouchBegin();
  void _onOpenPointDetail();
  bool chkExtraPackage();
  void _onTreasure();
  /// Gives the stage's record, which messages replace at any time.
  Record* stage() const;

  const int m_nSectionId, m_nPointsId, m_nExtraMaxPointId;
};
