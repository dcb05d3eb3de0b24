// A flying machine that many players fight. It hovers where it was put, lets nobody pass below it, and fires
// from six muzzles: single volleys, and two salvoes that the key frames of its animations deliver.
#pragma once

#include "Battle/Bosses/Airship.h"
#include "Battle/Bosses/BattleBossBase.h"

class PlaneBoss : public BattleBossBase {
  SCP_CLASS(PlaneBoss, BattleBossBase)

 public:
  /// Each is the number of its animation.
  enum class Action { Shot, Skill1, Skill2 };

  PlaneBoss() { m_bHasShadow = m_bCheckBlock = false; }
  void onCreated() override;
  void initAppearAni() override {}
  bool updateLogic(double clock) override;
  void updateActionId() override {}
  void handleActionOver() override;
  /// Takes a hit, which never moves or staggers it and is never critical.
  bool beAttack(AttInf& hit, int hits = 1) override;

  Action m_nActionState = Action::Shot;

 private:
  void hover();
  void attack(double clock);
  void fireVolley();
  void play(Action action);
  void onKeyFrame(std::string_view event) override;
  void startDying() override;

  Airship::Interval volley_{1, 3}, skill1_{7, 10}, skill2_{10, 15};
  int m_nMoveCount = 0;
  std::optional<Rect> m_tBlockRect;
};
