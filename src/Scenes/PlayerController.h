// Gamepad and keys do what the controls on the screen do. The gamepad's bridge reports each event as a JSON
// text.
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

/// Space fires, 1 to 5 are the skills, Q changes guns, F calls the friend, Escape pauses and goes on.
void responseOnKey(int key, bool isDown);

/// What the scripted first battle lets a gamepad do so far; it says so itself.
struct TutorialRights {
  bool m_bHandleSdkCanMove = false, m_bHandleSdkCanShot = false, m_bHandleSdkCanSkill = false;
};
extern TutorialRights tutorialRights;
}  // namespace PlayerController
