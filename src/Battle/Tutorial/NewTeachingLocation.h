// The speed bump to which the player is to take his first steps.
#pragma once

#include "Battle/Tutorial/Scenery.h"

class NewTeachingLocation : public Scenery {
  SCP_CLASS(NewTeachingLocation, GameSprite)

 public:
  void onCreated() override;
  /// Tells whether somebody's feet are on one of its fields.
  bool isUnder(Point feet) const;
  /// Lights its fields, which then fade away.
  void activateLight();
};
