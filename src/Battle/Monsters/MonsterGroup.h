// The monsters of one spawn point; all others make up group -1. The group counts them and passes on what they
// tell each other, so that nobody has to look for them.
#pragma once

#include <map>

#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"

struct MonsterGroup {
  static MonsterGroup& of(int id) {
    struct Groups : std::map<int, MonsterGroup> {};
    return world().part<Groups>()[id];
  }

  int alive = 0;
  /// Whom the member that was hurt last is after. The others take that target over, once for each alarm.
  Weak<Actor> target;
  unsigned alarms = 0;
};
