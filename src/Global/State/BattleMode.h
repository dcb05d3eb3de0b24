// The modes of battles, by the numbers that messages and the caches of level data use.
#pragma once

enum BattleMode : int {
  BT_MODE_NORMAL = 1,
  BT_MODE_BIO = 2,
  BT_MODE_ARENA = 3,
  BT_MODE_TOWERDEFENSE = 4,
  BT_MODE_CONSORTIA = 5,
  BT_MODE_ROLL = 6,
  BT_MODE_EVILGOD = 7,
  BT_MODE_NEW = 8,
  BT_MODE_ELITE = 9,
  BT_MODE_ULTIMATE = 10,
  BT_MODE_MINE_PVP = 11,
  BT_MODE_MINE_PVE = 12,
  BT_MODE_CONSORTI_WARBOSS = 13,
  BT_MODE_CONSORTI_SUBBOSS = 14,
  BT_MODE_CONSORTI_BOSSPVP = 15,
  BT_MODE_ARENA_CHALLENGE = 16,
  BT_MODE_STAR_PVP = 17
};
