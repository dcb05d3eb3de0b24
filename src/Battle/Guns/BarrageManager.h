// The volleys of a monster or a pet: a row of the barrages says which bullet groups each key frame of its
// armature fires.
#pragma once

#include <string_view>

#include "Battle/Guns/BulletGroup.h"

class BarrageManager {
 public:
  /// Replaces all patterns by those of the row, the elite's if the owner is one. Without such a row there are
  /// none.
  void init(Actor& owner, int bulletGroupIndex);
  /// Arms one of the event's groups, by chance. An event that has none fires nothing. `skill` is what the
  /// bullets' hits have in common; without it they are of the type of the owner's m_tAttInf.
  void shot(Point muzzle, double angle, std::string_view event, const AttInf* skill = nullptr);
  /// Fires what is due. It belongs to the owner's logic: while that is held, an armed volley waits.
  void update(double clock) {
    for (Pattern& pattern : patterns_) pattern.group.update(clock);
  }

  /// Whether the bullets carry the buff of their group. After init they do in all modes but the normal
  /// stages.
  bool m_bHaveBuff = false;

 private:
  struct Pattern {
    std::string_view event;
    BulletGroup group;
  };

  Actor* m_tSprite = nullptr;
  Pool::Vector<Pattern> patterns_;  // those of an event stand together
};
