// The scales of towns and battles. Their numbers stand in scene files, server tables and messages.
#pragma once

/// Mode of the running battle; the caches of level data use the same numbers.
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
/// Who steers the soldier.
enum BattleType : int { BT_TYPE_HANDY = 1, BT_TYPE_AUTO = 2 };
/// How a battle ended.
enum BattleEndType : int {
  BT_END_TIME_OUT = 1,
  BT_END_ROLE_DIE = 2,
  BT_END_BATTLE_WIN = 3,
  BT_END_PLAYER_OUT = 4
};
/// Entries of a scene file's layers.
enum SceneItemType : int { TYPE_IMAGE = 1, TYPE_ANI = 2, TYPE_OBJ = 3 };
enum MoveDir : int { DIR_LEFT = 1, DIR_RIGHT = 2, DIR_UP = 3, DIR_DOWN = 4 };
/// Blunt and sharp weapons.
enum JinZhanLeiXing : int { DunQi = 0, LiQi = 1 };
/// Cells of the walk grid.
enum GridType : int {
  GRID_TYPE_NORMAL = 0,
  GRID_TYPE_BARRIER = 1,
  GRID_TYPE_BUFFER = 2,
  GRID_TYPE_SHADOW = 3,
  GRID_TYPE_SHADOWBUFFER = 4,
  GRID_TYPE_HALFBARRIER = 5
};
/// How a skill runs. Roles, pets and monsters share the scale.
enum SkillType : int {
  roleActiveSkill = 1,
  rolePassiveSkill = 2,
  commonAttackSkill = 3,
  cdControlSkill = 4,
  conditionSkill = 5,
  frequencySkill = 6,
  foreverSkill = 7,
  angerSkill = 8
};
/// What releases condition skills.
enum SkillEvent : int { SKILL_EVENT_DIE = 1, SKILL_EVENT_HURT = 2 };
