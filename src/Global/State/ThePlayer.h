// The player's numbers that windows ask for at every turn. Before the role login each is a script error.
#pragma once

namespace ThePlayer {
int id();
int level();
int vipLevel();
int combat();
int gold();
int diamonds();
int stamina();
}  // namespace ThePlayer
