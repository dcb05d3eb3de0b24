// Rules for minors: play and rest are added up in a save file, and after some hours of play the player is
// warned or sent to rest. Either the build has the rule, or the channel's SDK, whose rule only warns.
#pragma once

#include <string_view>

namespace PlayerProcess {
/// A role has logged in under one of the rules.
void doIndulgeLoginIn();
/// The player leaves the game for the login scene.
void doIndulgeLoginOut();
/// Called in every frame of a town or battle; counts and warns once a minute.
void doIndulgeChk();
/// Whether the player has rested enough for this login. If not, he is told.
bool doIndulgeChkLogin();
void showNoticeMsg(std::string_view text);
}  // namespace PlayerProcess
