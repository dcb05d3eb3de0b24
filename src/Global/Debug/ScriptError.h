// What happens to script errors: they are told on the error stream and counted by the statistics; where the
// build allows it they are listed, stored and shown.
#pragma once

#include <string>

/// Deals with a script error, given as its text. It never raises. The panel that shows errors opens only once
/// the player has signed in.
void global_ScpErrorInfo(const std::string& text);
/// Counts the script errors since the start.
int scriptErrorCount();
/// Makes global_ScpErrorInfo the receiver of all script errors.
void installScriptErrorHook();
