// The end of a lost battle: two ways to grow stronger, another try, or back to the town.
#pragma once

#include "UI/Results/ResultWindow.h"

class WndBattleFailed : public ResultWindow {
  UI_WINDOW(WndBattleFailed, ResultWindow)

 public:
  /// Ends the controls, and opens the window a moment later unless the battle has been left by then.
  static void onOpenWnd(std::string_view sMsg = {});
  explicit WndBattleFailed(std::string_view message) : m_sMsg(message) {}

  struct Tip {
    Value entry;  // of the setting m_tCombatUpList
    bool isForced;
  };
  /// Gives the entries that are open and meant for this level; the forced ones come first.
  static std::vector<Tip> getCombatUpList(const Table& entries, int level);

 private:
  void onOpen() override;
  void showTips(const std::vector<Tip>& tips);
  Value showTip(const std::string& side, const Tip& tip);
  void onEquipment() { follow(m_left); }
  void onSkill() { follow(m_right); }
  void follow(const Value& entry);

  std::string m_sMsg;
  Value m_left, m_right;
};
