// What must arrive from the server after a role login before the game can start: its settings, its
// configuration tables and some lists of the player's own. A flag marks each once it is in place.
#pragma once

namespace TableSync {
/// What must be in place. The flags of tables bear the number of the table's type.
enum Flag {
  bSYSTEM_GetGunFeature = 1,
  bSYSTEM_GetBulletGroup = 2,
  bSYSTEM_GetBullet = 3,
  bSYSTEM_GetNpcProperty = 4,
  bSYSTEM_GetNpcTemplate = 5,
  bSYSTEM_GetNpcParam = 6,
  bSKILL_GetSkillList = 7,
  bSKILL_GetBuffList = 8,
  bSKILL_GetSuitData = 10,
  bVIP_GetPrivilageMax = 12,
  bSYSTEM_GetMineEnemy = 13,
  bSYSTEM_GetIslandState = 14,  // the server's settings
  bSKILL_GetSkillAttribute,
  bPET_GetSkillAttribute,
  bPLAYER_GetEffectInfoList,
  bACCOUNT_GetAllStatus,
};
bool isReady(Flag flag);
/// Sets a flag. The handler of the reply calls it when it has stored what the reply brought.
void setReady(Flag flag);

/// Starts after a role login, but not when a lost one is restored. It clears the flags and, once the settings
/// have arrived, asks for the player's skills, the pets' skills, the effects and every table whose copy is
/// missing or outdated. A new player goes into the first battle with any copy that can be read; what is
/// outdated then waits for fetchOutdated.
void start(bool newPlayer);
/// Asks for the outdated tables once the first battle is over.
void fetchOutdated();
/// Asks for the guards of the mines when these open, unless they are there. At the login the player's level
/// may have been too low for them.
void fetchMineGuards();
/// Drops what has not been asked for yet, when the login is given up.
void stop();
}  // namespace TableSync
