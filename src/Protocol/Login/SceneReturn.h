// The two ways that lead out of every scene, to the town and to the login, and what happens around them.
#pragma once

#include <optional>

#include "core/callback.h"

namespace GlobalFunc {
/// Leads to a town; without an id, to that in which the player was last. Its map comes from the cache, or
/// from the server the first time since the login.
void returnSceneTown(std::optional<int> sceneId = {}, bool fromBattle = false, bool firstIntoGame = false);
/// Asks the server for the map of the last town, even when one is kept or the test scene stands in for towns.
void requestSceneTown();
/// Leads to the town in which the player was last. It takes no arguments, so that it can be called by name.
void returnCurSceneTown();
/// Shuts the game down for a new login: timers, connection, and half a second later the global state. It does
/// nothing while the splash, update or login scene shows.
void beforReturnSceneLogin();
void returnSceneLogin();
/// Switches to the frame that the scene's class builds.
void replaceSceneOf(std::string_view sceneClass);

/// Registers the reply handlers of every processor.
void regCommonAll();

enum class IntroVideo { BeforeLogin = 1, BeforeFirstTown = 2 };
/// Plays the video, then calls `done`; at once where there is no player for it.
void seeCGAnimation(IntroVideo when, Callback done);

/// Tells the running town or battle whether there is a connection. Boss battles stand still without one.
void setPauseAfterConnect(bool connected);
}  // namespace GlobalFunc
