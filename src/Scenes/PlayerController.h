// Gamepad and keys work the controls on the screen, as a finger would. The gamepad's bridge reports each
// event as a JSON text.
#pragma once

#include <string_view>

namespace PlayerController {
/// {"Key"}; pressed and let go.
void responseOnButtonDown(std::string_view event);
void responseOnButtonUp(std::string_view event);
/// {"Key", "Pressure"} of the triggers, again and again while they are held.
void responseOnButtonPressure(std::string_view event);
/// {"x", "y"}, both 0 when the stick is let go. The left one walks, the right one aims and fires.
void responseLeftStick(std::string_view event);
void responseRightStick(std::string_view event);

/// Space fires, 1 to 5 are the skills, Q changes guns, F calls the friend, Escape pauses.
void responseOnKey(int key, bool isDown);
}  // namespace PlayerController
