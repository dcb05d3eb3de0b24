// What one death leaves of one kind.
#pragma once

#include <optional>

#include "core/value.h"

/// Each is the first of its three animations in the armature of drops.
enum class LootKind {
  Chest = 0,
  Coin = 8,
  BulletBox = 14,
  Medikit = 17,
  AttackBuff = 20,
  GunCase = 23,
  Honour = 26
};

struct LootGunInfo {
  int gun_index = 0;
  Value dressedAni = {};
  std::optional<double> nGunBulletCount = {};  // none: a full magazine
};

struct LootShare {
  LootKind kind;
  /// So many drops, each worth so much.
  int nLootCount = 1, nLootItemValue = 0;
  int itemId = 0;  // honour has none
  Value itemIcon = {};
  LootGunInfo tLootGunInfo = {};
};
