// Switches for whoever works on the game. A comment says what each switch of its line does when it is on, one
// after the other. Every build that leaves the house has them as they stand here.
#pragma once

namespace GOLBLE_SWITCH {
/// Hits do no damage to the player's soldier; hits do no damage to anybody else.
inline constexpr bool DEBUG_ROLE_INVISIBLE = false, DEBUG_MONSTER_INVISIBLE = false;
/// Spawn points bring nobody; monsters stand still; monsters use no abilities.
inline constexpr bool DEBUG_HIDE_ENEMY = false, DEBUG_ENEMY_STOP = false, DEBUG_CLOSE_ENEMY_SKILL = false;
/// Only the soldier and the portal are made; other players don't show in the town.
inline constexpr bool DEBUG_HIDE_OTHER_ACTOR = false, DEBUG_NO_OTHER_ROLE = false;
inline constexpr bool DEBUG_INFINITE_BULLET = false, DEBUG_INFINITE_TIME = false,
                      DEBUF_ROLE_SKILL_NO_CD = false;
/// The soldier doesn't shoot back by himself.
inline constexpr bool DEBUG_ROLE_FANJI_CLOSE = false;
/// Nothing stops at walls; bullets fly through everybody; bullets hurt nobody.
inline constexpr bool DEBUG_NO_COLLISION = false, DEBUG_NO_BULLET_DETECT = false,
                      DEBUG_CLOSE_HURT_LOGIC = false;
/// Each sprite shows where it is; the bones that mark places are hidden.
inline constexpr bool DEBUG_SHOW_ACTOR_INF = false, DEBUG_HIDE_SPRITE_BOX = true;
inline constexpr bool DEBUG_NO_SHINE_SHADER = false, DEBUG_NO_SKILL_SHADER = false, DEBUG_NO_BLEED = false;
/// Damage numbers don't show; they all show, however many there are.
inline constexpr bool DEBUG_NO_JUMP_STRING = false, DEBUG_CLOSE_JUMP_STRING_FILTER = false;
/// The map has no pictures; the cells of its walk grid get marks; these marks show; the last path found
/// shows.
inline constexpr bool DEBUG_HIDE_MAP = false, DEBUG_BLOCK_TILE = false, DEBUG_SHOW_BLOCK_TILE = false,
                      DEBUG_DRAW_PATH = false;
/// Each battle begins with test monsters; the soldier holds gun 1, made a test gun.
inline constexpr bool DEBUG_ENMEY_TEST = false, DEBUG_BULLET_TEST = false;
/// The login leads on into the first stage, with gun 1 and no friend; nobody hears of walks in the town.
inline constexpr bool DEBUG_FIGHT_NOW = false;
/// The soldier has that body.
inline constexpr bool DEBUG_TEST_ROLE_ANI = false;
inline constexpr const char* DEBUG_TEST_ROLE_ANI_NAME = "ani_chara_boy015";
/// Each battle records what its frames cost, see BattleProfile.
inline constexpr bool DEBUG_OPEN_ANALYSE = false;
/// The steps of new players are reported to the maker.
inline constexpr bool DEBUG_POST_PLAYER_EVENT = true;
/// No animation file is loaded ahead or unloaded.
inline constexpr bool DEBUG_CLOSE_ARMATURE_MANAGER = false;
}  // namespace GOLBLE_SWITCH
