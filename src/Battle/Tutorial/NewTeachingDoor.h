// The electric door. It only shows whether the way is open; barriers close the cells.
#pragma once

#include "Battle/Tutorial/Scenery.h"

class NewTeachingDoor : public Scenery {
  SCP_CLASS(NewTeachingDoor, GameSprite)

 public:
  void onCreated() override;
  /// Switches the door on or off, and with it closes or opens all barriers of the map.
  void setOn(bool on);
};
