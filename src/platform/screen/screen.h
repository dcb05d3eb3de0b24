// Shows the running scene in a window or writes it to a picture file. Nothing depends on it: the game runs
// the same without.
#pragma once

#include <string>

#include "platform/ui/units.h"

namespace Screen {
/// Opens a window; false when there is no display.
bool open(const std::string& title);
void draw();
/// Hands mouse and keyboard to the game. False once the window was closed.
bool pollInput();
/// Tells whether the window is the one in use.
bool hasFocus();
bool isMinimized();
/// Tells whether there is a window, on a device with real keys.
bool hasKeyboard();

/// Writes the scene as a PNG; works without a display.
bool screenshot(const std::string& path);
/// Makes labels as large as they are drawn from now on, instead of the estimate that tests rely on.
void useFont();
}  // namespace Screen
