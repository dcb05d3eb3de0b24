// A look ahead at a chapter: its land, and the features that its stages open.
#pragma once

#include "UI/PopUp.h"

class WndChapterForecast : public PopUp {
  UI_WINDOW(WndChapterForecast, PopUp)

 public:
  static WndChapterForecast* onOpenWnd(int nSectionId) { return open(nSectionId); }
  explicit WndChapterForecast(int sectionId)
      : PopUp({.closeAfter = 0, .closeSound = {}}), m_nSectionId(sectionId) {}

 private:
  void onOpen() override;
  void delayShow();

  const int m_nSectionId;
};

/// A row for one of the features; its data are a SectionOpenFunc record.
class CellChapterForecast : public Cell {
  UI_VIEW(CellChapterForecast, Cell)

 public:
  void updateUICell() override;
};
