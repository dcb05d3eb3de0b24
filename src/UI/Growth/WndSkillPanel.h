// Skills are learnt and raised, and the active ones put on the buttons of the control pad.
#pragma once

#include "UI/Growth/GrowthWindow.h"

class WndSkillPanel : public GrowthWindow {
  GROWTH_WINDOW(WndSkillPanel)

 public:
  static void onOpenWnd();
  WndSkillPanel() : GrowthWindow("Skill", {"GROWTH_ACTIVE", "GROWTH_PASSIVE"}) {}

 private:
  void onOpen() override;
  void requestChoices() override;
  void offerChosen() override;
  void parse_SKILL_GetSkillListInfoOk(const Table& reply);
  void showPoints(int secondsToNext);

  void raise(const Value& skill);
  /// 0 takes it off the pad.
  void putOnPad(const Value& skill, int button);
  /// From 1; 0 when all are taken.
  int freeButton() const;

  Ref<Table> m_skills = table();  // in the server's order
  Value m_vipLevels;              // at which the pad's buttons open
  int m_points = 0;
};
