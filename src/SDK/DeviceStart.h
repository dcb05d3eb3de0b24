// Preparing the device, and what the platform tells the game.
#pragma once

#include <cstdint>
#include <string_view>

namespace GlobalFunc {
/// Is called when the game is interrupted or loses focus. A battle pauses, at the latest when it begins.
void applicationWillResignActive();
/// Is called when the game goes to the background, where local notifications take its place, and when it
/// comes back. A town's lost connection is then restored.
void applicationInBackGround(bool background);
/// Tells whether the device has so little memory that textures take 16 bits.
bool IsNeedSetRGBA4444();
}  // namespace GlobalFunc
