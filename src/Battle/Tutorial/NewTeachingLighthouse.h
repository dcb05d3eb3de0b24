// The lighthouse that falls across the way back. Its active box is the ground that it covers then.
#pragma once

#include "Battle/Tutorial/Scenery.h"

class NewTeachingLighthouse : public Scenery {
  SCP_CLASS(NewTeachingLighthouse, GameSprite)

 public:
  void onCreated() override;
  void fallDown();

 private:
  void hitGround();
  /// Gives a band of its active box, by shares of its height.
  Rect band(double from, double to) const;
};
