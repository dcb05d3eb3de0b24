// The map of the story: a page for each chapter that the player has reached, with the chapter's stars and
// chest.
#pragma once

#include "UI/Window.h"

class CellSectionPage;

class WndSection : public Window {
  UI_WINDOW(WndSection, Window)

 public:
  /// Opens the chapter map as soon as the chapters are known. When it closes, the soldier steps out of the
  /// portal unless bKeepPos.
  static void onOpenWnd(bool bKeepPos = false);
  explicit WndSection(bool bKeepPos);

  /// Gives the page of a chapter; null when the map isn't open or has none.
  static CellSectionPage* getSectionPageById(int sectionId);
  /// Shows on the open map the stars that have been won, and which chests have been claimed.
  static void showProgress();
  /// The chapter on the screen.
  int m_nSectionId = 1;

 private:
  void onOpen() override;
  void onClosed() override;
  void onClose() override;
  void _createMap();
  void _changePageDataLogic(int sectionId);

  void _onUpSection() { turnPage(-1); }
  void _onDownSection() { turnPage(1); }
  void turnPage(int by);
  void _getCurPageIndex(int page);
  void _hideArrow() { setArrowsTouchable(true); }
  void setArrowsTouchable(bool touchable);
  void onForecast();

  void setTreasureImgOpen();
  void _onBtnSectionTreasure();
  void showChest(int chapter, Table& reply);
  void claimChest(int chapter);
  void takeUpChest(int chapter, Table& reply);

  const bool m_bKeepPos;
  int m_nSectionCount = 0;  // the chapters from 1 to this have pages
};
