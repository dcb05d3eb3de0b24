// Who plays a part in the scripted first battle. Each enters himself when the map is built.
#pragma once

#include "Battle/World/World.h"

class NewTeachingBoss;
class NewTeachingCar;
class NewTeachingDoor;
class NewTeachingLighthouse;
class NewTeachingLocation;
class NewTeachingNPC;

/// They are sprites of the scene file, and so stay to its end, dead or alive.
struct Cast {
  NewTeachingCar* m_roleCar = nullptr;
  NewTeachingNPC* m_npc = nullptr;  // until he has left
  NewTeachingLocation* m_location = nullptr;
  NewTeachingDoor* m_lightdoor = nullptr;
  NewTeachingLighthouse* m_lighthouse = nullptr;
  NewTeachingBoss* m_boss = nullptr;
  bool m_bShowKillCount = false;  // deaths count into the player's streak

  bool isComplete() const {
    return m_roleCar && m_npc && m_location && m_lightdoor && m_lighthouse && m_boss;
  }
};

inline Cast& cast() { return world().part<Cast>(); }
