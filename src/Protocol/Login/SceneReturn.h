// The two ways that lead out of every scene, to the town and to the login, and what happens around them.
#pragma once

#include <optional>

#include "core/callback.h"

namespace GlobalFunc {
/// Without an id: the town in which the player was last. Its scene comes from the cache, or from the server
/// the first time since the login.
void returnSceneTown(std::optional<int> sceneId = {}, bool fromBattle = false, bool firstIntoGame = false);
/// The last town, from the server whatever is kept, and also where the test scene stands in for it.
void requestSceneTown();
/// Enters the town that was asked for with the map that the server has sent.
void takeTownMap(const Value& map);
/// For callers that only name a function.
void returnCurSceneTown();
/// Shuts the game down for a login: timers, connection, and half a second later the global state. Nothing
/// while the splash, update or login scene shows.
void beforReturnSceneLogin();
void returnSceneLogin();
/// Switches to the frame that the scene's class builds.
void replaceSceneOf(std::string_view sceneClass);

/// Registers the reply handlers of every processor.
void regCommonAll();

enum class IntroVideo { BeforeLogin = 1, BeforeFirstTown = 2 };
/// Plays the video, then calls `done`; at once where there is no player for it.
void seeCGAnimation(IntroVideo when, Callback done);

/// Boss battles stand still while the connection is lost.
void setPauseAfterConnect(bool connected);
}  // namespace GlobalFunc
