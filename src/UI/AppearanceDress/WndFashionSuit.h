// The fashion window: the player tries outfits on, activates, wears them and takes them off.
#pragma once

#include "Battle/Player/RoleLook.h"
#include "UI/ListWindow.h"

class WndFashionSuit : public ListWindow {
  UI_WINDOW(WndFashionSuit, ListWindow)

 public:
  WndFashionSuit();
  static void onOpenWnd() { open(); }
  void onBack() override;

  int selection() const { return m_nLastSelTag; }
  void setCellSel(int tag);

 private:
  void onOpen() override;
  void requestList() override;
  Ref<Table> getDataInfoList() override;
  void updateUIWnd() override;

  /// Gives the selected outfit; null when the list is empty.
  Record* selected() const;
  void redraw();
  void showPreview(const Record& suit);
  void pose(RoleLook::Pose pose);
  void _updateRightInfo(const Record& suit);
  void showTotals();

  void onClick();
  void onPlayerArmature();

  void parse_PLAYER_GetFashionListOk(Table& reply);
  void onActivated(Record& suit, const Table& reply);
  void onPutOn(Record& suit);
  void onTakenOff(Record& suit);
  void setStatus(Record& suit, int status);

  int m_nLastSelTag = 0;
  RoleLook m_figure;
  Ref<HXArmature> m_armPlayer;
  int m_taps = 0;  // on the figure
};

class CellTabConFashionSuit : public Cell {
  UI_VIEW(CellTabConFashionSuit, Cell)

 public:
  void updateUICell() override;

 private:
  void onClick();
};
