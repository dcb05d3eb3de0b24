// What happens to script errors: they are told on the error stream and counted by the statistics; where the
// build allows it they are listed, stored and shown.
#pragma once

#include <string>

/// Called with the text of every script error. Never raises. The panel opens once
/// "SceneLogin:isFinishSDKLogin" says that the player has signed in.
void global_ScpErrorInfo(const std::string& text);
/// How many have come there.
int scriptErrorCount();
/// From now on errors go there.
void installScriptErrorHook();
