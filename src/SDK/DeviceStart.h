// Preparing the device, and what the platform tells the game.
#pragma once

#include <cstdint>
#include <string_view>

namespace GlobalFunc {
/// The game is interrupted or loses focus: a running battle pauses.
void applicationWillResignActive();
/// The game goes to the background, where reminders take its place, or comes back.
void applicationInBackGround(bool background);
/// Whether the device has so little memory that textures take 16 bits.
bool IsNeedSetRGBA4444();
}  // namespace GlobalFunc
