// The keyboard for windows and message boxes.
#pragma once

class Window;

namespace WindowKeys {
/// Gives the topmost window that shows, which gets the keys; null when there is none.
Window* topWindow();
/// Hands a pressed key to the topmost window: Esc closes or declines it, Enter agrees, and Space goes on
/// where nothing is asked. Gives false for another key, and when no window is open.
bool take(int key);
}  // namespace WindowKeys
