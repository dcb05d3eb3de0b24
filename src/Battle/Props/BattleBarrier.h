// Closes the cells under its active box, until it is beaten or a script opens it. It stays to be seen either
// way. All of a map: world().sprites.forEach<BattleBarrier>.
#pragma once

#include "Battle/Sprite/Actor.h"

class BattleBarrier : public Actor {
  SCP_CLASS(BattleBarrier, Actor)

 public:
  /// Tells whether a closed barrier is at the place, or no further from it than the margin.
  static bool standsAt(Point place, double margin = 0);

  void onCreated() override { createOrDeleteMapBlock(true); }
  /// Closes (true) or opens the cells, unless they are so already.
  void createOrDeleteMapBlock(bool bCreate);
  void setState(int state) override;

 private:
  Rect box(double margin = 0) const;

  bool closed_ = false;
};
