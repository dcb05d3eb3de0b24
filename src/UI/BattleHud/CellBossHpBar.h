// The bar of an elite monster or boss across the top of the screen: several bars of changing colours, one
// over the other, and a shield over them all.
#pragma once

#include "Battle/BattleDefine.h"
#include "UI/Window.h"

class CellBossHpBar : public View {
  UI_VIEW(CellBossHpBar, View)

 public:
  /// Gives how many bars a monster of that level has in that mode.
  static int _getHpBarTotalNum(int battleMode, int level);

  CellBossHpBar(int bars, int level, std::string_view name)
      : m_nHpBarTotalNum(bars), m_nLevel(level), m_sName(name) {}
  void updateBossHp(double hp, double maxHp);
  /// Shows what is left of the boss's shield. The shield's bar disappears when nothing is left.
  void updateBossAttributeValue(double full, double left, AttributeType element);

 private:
  void onOpen() override;
  void _setBossHpBarNumShow();

  int m_nHpBarTotalNum, m_nLevel;
  std::string m_sName;
  int m_nLastHpBarNum = 1;
};
