// What the first battle's script moves and switches, and nobody can hit.
#pragma once

#include "Battle/Sprite/GameSprite.h"

class Scenery : public GameSprite {
 public:
  Scenery() { m_bHasShadow = m_bCheckBlock = m_bCtrlArmaturePlay = m_bShowShadow = false; }
  bool canBeAttack() const override { return false; }
  /// Leaves the animation alone: scenery plays its own, whatever its state.
  void updateActionId() override {}
};
