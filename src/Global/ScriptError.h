// What happens to script errors: they are listed, stored and shown where the build allows it, and counted by
// the statistics.
#pragma once

#include <string>

/// Called with the text of every script error. Never raises. The panel opens once
/// "SceneLogin:isFinishSDKLogin" says that the player has signed in.
void global_ScpErrorInfo(const std::string& text);
/// From now on errors go there.
void installScriptErrorHook();
