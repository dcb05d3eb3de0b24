// How far new roles have come when they are made, for trying what a new player can't reach yet.
#pragma once

#include "core/value.h"

struct HeadStart {
  static constexpr int firstStage = 1001;
  int level = 0;  // 0: that of the stage
  int stage = firstStage;

  /// Gives what Memory::newRoles must have for it: a role past its first battle; empty when there is no head
  /// start.
  Ref<Table> role() const;
};
