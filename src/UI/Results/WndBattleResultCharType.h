// The end of a battle without stars. Its type says which of the window's parts show.
#pragma once

#include "UI/Results/ResultWindow.h"

class WndBattleResultCharType : public ResultWindow {
  UI_WINDOW(WndBattleResultCharType, ResultWindow)

 public:
  /// Opens the window as one of these types: "BIO", "CONSORTIA", "WARBUFF", "ROLL", "TD", "PVPCROSS". The
  /// data, which may be null, has any of sTitle, sNote (a line above the button), nGoldBonus, sMsg,
  /// tFallItem, the lines tFreeTextDisplay with their pictures tImgDes, and the fields of ExperienceRun, for
  /// which the player's own stand in.
  static void onOpenWnd(const Ref<Table>& tData, std::string_view sType);

  enum Part { Coins = 1, Prog = 2, Tip = 4, BattleInfo = 8, Delay = 16, FTBox = 32 };
  WndBattleResultCharType(Ref<Table> data, int parts) : m_tInfoFromBattle(std::move(data)), m_parts(parts) {}

 private:
  void onOpen() override;
  Ref<Table> experience() const;
  void showLines();
  void arrangeParts();
  void _runProg();
  void _setMaterialCon();
  const Table* drops() const { return m_tInfoFromBattle->get("tFallItem").tableOrNull(); }

  Ref<Table> m_tInfoFromBattle;
  int m_parts;
};
