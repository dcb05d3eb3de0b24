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
  /// Puts a skill on a button of the pad; 0 takes it off.
  void putOnPad(const Value& skill, int button);
  /// Gives the first free button of the pad, from 1; 0 when all are taken.
  int freeButton() const;

  Ref<Table> m_skills = table();  // in the server's order
  Value m_vipLevels;              // at which the pad's buttons open
  int m_points = 0;
};
