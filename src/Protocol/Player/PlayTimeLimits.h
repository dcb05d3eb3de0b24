// Rules for minors: play and rest are added up in a save file, and after some hours of play the player is
// warned or sent to rest. Either the build has the rule, or the channel's SDK, whose rule only warns.
#pragma once

#include <string_view>

namespace PlayerProcess {
/// Begins the count of play when a role has logged in under one of the rules.
void doIndulgeLoginIn();
/// Ends the count of play when the player leaves the game for the login scene.
void doIndulgeLoginOut();
/// Counts play and warns once a minute. It is called in every frame of a town or battle.
void doIndulgeChk();
/// Tells whether the player has rested enough for this login. If not, he is told.
bool doIndulgeChkLogin();
void showNoticeMsg(std::string_view text);
}  // namespace PlayerProcess
