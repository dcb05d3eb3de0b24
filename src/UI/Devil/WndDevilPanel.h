// The devils that the player may fight, with his damage, energy and cool-down. It follows the record
// PlayerDevilInfo, which the devil processor fills.
#pragma once

#include "UI/Devil/CellDevilInfo.h"

class WndDevilPanel : public Window {
  UI_WINDOW(WndDevilPanel, Window)

 public:
  WndDevilPanel();
  static void onOpenWnd() { onShowWnd(); }
  /// Shows the panel again that one of its DevilPages has hidden, or opens one.
  static void onShowWnd();
  static void onCloseWnd() { dealOutSide(OutSide::close); }

  // For its rows, with the id of their devil.
  void selectCallBack(const Value& id);
  void gainCallBack(const Value& id);
  void runAwayCallBack(const Value& id) { removeDevil(id); }

 private:
  void onOpen() override;
  void onEntered() override;
  void onClosed() override;
  void _scheduleTime();
  void requestList();

  void _updataView();
  void updataEnergy();
  void updataCoolDownTime();
  void showDevils();
  /// Gives the selected row, from 1; 0 when no devil is selected.
  int selectedRow() const;
  void removeDevil(const Value& id);

  void onBtnChallenge();
  void buyCoolDownTimeSuccess(int type);
  void onAddCount();
  void buyEnergy();
  void buyCountSuccess(int type, const Value& amount);
  void onBtnRank();
  void onBtnExchange();
  void onInfo() override;

  std::vector<Ref<CellDevilInfo>> m_rows;
  Value m_nDefaultSelectID;
  bool m_bFight = false;   // a challenge waits for the purchase of energy
  double m_refreshAt = 0;  // when the list is old enough to be asked for again
};

/// A window that takes the panel's place: its back button leads to the panel, its close button closes both.
class DevilPage : public Window {
  SCP_CLASS(DevilPage, Window)

 protected:
  explicit DevilPage(bool hasInfo = false)
      : Window({.cover = Cover::Scene,
                .buttons = StandardButtons{.back = true, .info = hasInfo},
                .closeAfter = std::nullopt}) {}
  void onBack() override;
  void close() override;
};
