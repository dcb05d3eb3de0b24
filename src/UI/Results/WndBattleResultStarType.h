// The end of a battle that was won for stars: conditions, experience, statistics and drops, and the pop-ups
// that follow a victory.
#pragma once

#include "UI/Results/ResultWindow.h"

class WndBattleResultStarType : public ResultWindow {
  UI_WINDOW(WndBattleResultStarType, ResultWindow)

 public:
  /// Opens the window. The drops are ItemBase records. The result is a settlement reply, or has its
  /// nExpBonus, nExpVipAdd, sExpVipText, nCurExp, nUpgradeExp, nNextUpgradeExp, nPlayerLevel, vbFinishStatus
  /// and vsFinishContent. "NORMAL" shows three conditions and the stage's chest, "EXTREME" one condition,
  /// "ELITE" none.
  static void onOpenWnd(const Ref<Table>& tFallItem, const Ref<Table>& tResultInfo,
                        std::string_view sType = "NORMAL");

  /// What the window shows, in the order of the layout's frames.
  enum Kind { Normal, Extreme, Elite };
  WndBattleResultStarType(Ref<Table> drops, Ref<Table> result, Kind kind)
      : m_tFallItem(std::move(drops)), m_tResultInfo(std::move(result)), m_kind(kind) {}

 private:
  enum class Chest { None, Locked, Claimed, Claimable };

  void onOpen() override;
  void onClosed() override;
  void queueFollowUps();
  void showCondition(const std::string& row, int number);
  void _runProg() { runExperience(0.02); }
  void _setMaterialCon();
  void _showBackTown();
  void setCanBackTown();
  void chkNoNotice();

  Chest chest() const;
  void drawChest();
  void onTouchBox();

  Ref<Table> m_tFallItem, m_tResultInfo;
  Kind m_kind;
};
