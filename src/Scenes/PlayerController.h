// Gamepad and keys work the controls on the screen, as a finger would. The gamepad's bridge reports each
// event as a JSON text.
#pragma once

#include <string_view>

namespace PlayerController {
/// These take a pressed button, {"Key"}, and one that is let go.
void responseOnButtonDown(std::string_view event);
void responseOnButtonUp(std::string_view event);
/// Takes the pressure of a trigger, {"Key", "Pressure"}, again and again while it is held.
void responseOnButtonPressure(std::string_view event);
/// These take the place of a stick, {"x", "y"}, both 0 when it is let go. The left one walks, the right one
/// aims and fires.
void responseLeftStick(std::string_view event);
void responseRightStick(std::string_view event);

/// Takes a key: Space fires, 1 to 5 are the skills, Q changes guns, F calls the friend, Escape pauses.
void responseOnKey(int key, bool isDown);
}  // namespace PlayerController
