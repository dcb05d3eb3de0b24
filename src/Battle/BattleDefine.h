// The enumerations of towns and battles. Their numbers stand in scene files, server tables and messages.
#pragma once

#include "Global/State/AttributeType.h"

using GlobalDefine::AttributeType;

/// Who steers the soldier.
enum BattleType : int { BT_TYPE_HANDY = 1, BT_TYPE_AUTO = 2 };
/// How a battle ended.
enum BattleEndType : int {
  BT_END_TIME_OUT = 1,
  BT_END_ROLE_DIE = 2,
  BT_END_BATTLE_WIN = 3,
  BT_END_PLAYER_OUT = 4
};
/// The kinds of entries in a scene file's layers.
enum SceneItemType : int { TYPE_IMAGE = 1, TYPE_ANI = 2, TYPE_OBJ = 3 };
enum MoveDir : int { DIR_LEFT = 1, DIR_RIGHT = 2, DIR_UP = 3, DIR_DOWN = 4 };
/// The kinds of melee weapons: blunt and sharp.
enum JinZhanLeiXing : int { DunQi = 0, LiQi = 1 };
/// The kinds of cells in the walk grid. Buffer cells lie around a wall: one can walk there, but nobody is put
/// there.
enum GridType : int {
  GRID_TYPE_NORMAL = 0,
  GRID_TYPE_BARRIER = 1,
  GRID_TYPE_BUFFER = 2,
  GRID_TYPE_SHADOW = 3,
  GRID_TYPE_SHADOWBUFFER = 4,
  GRID_TYPE_HALFBARRIER = 5
};
/// What makes a skill act. Soldiers, pets and monsters share these numbers.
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

/// What a sprite does. Classes add states of their own from 20 on, so sprites hold a plain number.
enum SpriteState : int {
  ST_STAND = 1,
  ST_WALK = 2,
  ST_RUN = 3,
  ST_JUMP = 4,
  ST_ATTACK = 5,
  ST_SKILL = 6,
  ST_HURT = 7,
  ST_DIE = 8,   // its death animation plays
  ST_DEAD = 9,  // gone
  ST_APPEAR = 10
};
/// Who may hit whom: GameSprite::isMyAttackTarget.
enum Camp : int {
  CAMP_ROLE = 1,
  CAMP_MONSTER = 2,
  CAMP_OTHER = 3,
  CAMP_ATTACKABLE_ITEM = 4,
  CAMP_PVP_PLAYER = 5,
  CAMP_MONSTER_ITEM = 6,
  CAMP_FRIEND = 7,
  CAMP_PET = 8,
  CAMP_ARENA_OTHER_PET = 9,
  CAMP_FRIENDLY_STUPID = 10,  // hurts monsters once the player has shot it
  CAMP_MID = 11,
  CAMP_HOSTILE = 12,
  CAMP_FRIENDLY = 13
};
enum AttType : int { ATT_TYPE_NORMAL = 1, ATT_TYPE_SKILL = 2, ATT_TYPE_SCENEOBJ = 3 };
enum NpcType : int { NPC_TYPE_TOWN = 1, NPC_TYPE_HUMAN = 2, NPC_TYPE_MACHINE = 3, NPC_TYPE_SCENEACTOR = 4 };

/// The properties of an actor. HIR ones raise the damage that he does, HDR ones lower what he takes. These
/// and the last five are fractions; CRI_RATE and ACC_RATE are ten-thousandths.
enum Property : int {
  PRO_ATT = 1,
  PRO_DEF,
  PRO_HP,
  PRO_CRI,
  PRO_ACC,
  PRO_HURT_HDR,
  PRO_MAX_HP,
  PRO_CRI_RATE,
  PRO_ACC_RATE,
  PRO_FIRE_HIR,
  PRO_ICE_HIR,
  PRO_THUNDER_HIR,
  PRO_FIRE_HDR,
  PRO_ICE_HDR,
  PRO_THUNDER_HDR,
  PRO_BECRIT_RATE,
  PRO_HURT_HIR,
  PRO_BAOTOU_RATE,
  PRO_CRIT_HURT_DIR,
  PRO_SCENE_OBJ_HDR,
  PRO_COUNT = PRO_SCENE_OBJ_HDR
};

namespace GOLBLE_CONSTANT {
constexpr int NPC_MAX_LEVEL = 100;
constexpr double NPC_NAME_FONT_SIZE = 26, PET_NAME_FONT_SIZE = 13;
}  // namespace GOLBLE_CONSTANT
