// The companion who holds the zombies off until the player is there.
#pragma once

#include "Battle/Sprite/Actor.h"

class NewTeachingNPC : public Actor {
  SCP_CLASS(NewTeachingNPC, Actor)

 public:
  void onCreated() override;
  bool canBeAttack() const override { return false; }
  void updateActionId() override {}
  bool updateLogic(double clock) override;
  void moveToDone() override { setState(ST_DEAD); }

  /// Fires ten bursts of three to the upper left.
  void startShot() { m_nShotCount = 30; }
  /// Makes him run out of the picture, where he is gone.
  void moveOutCamera();

 private:
  void playShotAction();
  void _runActionById(int action);

  int m_nShotCount = 0;  // bullets still to fire
  double nextShot_ = 0;
};
