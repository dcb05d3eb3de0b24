// A bullet of the companion. It flies a fixed way and hits the first zombie on it that the car won't get.
#pragma once

#include "Battle/Sprite/Actor.h"

class NewTeachingBullet : public Actor {
  SCP_CLASS(NewTeachingBullet, Actor)

 public:
  static constexpr int TEMPLATE = 302;

  NewTeachingBullet() { m_bHasShadow = m_bCheckBlock = false; }
  void launch(double angle);
  bool canBeAttack() const override { return false; }
  void updateActionId() override {}
  bool updateLogic(double clock) override;
  void moveToDone() override { vanish(); }

 private:
  void vanish();
};
