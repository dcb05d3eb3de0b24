// Fingers and keys. They come from the window that shows the game, or from a test.
#pragma once

#include "platform/ui/element.h"

/// Follows fingers over its box, which is the whole screen unless a size is set.
class HXUITouchLayer : public HXUIElement {
  UI_WIDGET(HXUITouchLayer, HXUIElement)
 public:
  HXUITouchLayer();
  /// Sets what is called with (event, x, y). Answering "began" with true claims the finger: nobody below gets
  /// it, and its "moved", "ended" or "cancelled" come here too.
  void setSingleTouchHandler(Callback handler) { handler_ = std::move(handler); }
  bool takesTouches() const override { return bool(handler_); }
  bool send(std::string_view event, Point at);

 private:
  Callback handler_;
};

/// Several fingers at once are independent. A touch is offered from the top of the drawing order down, to
/// what is visible, touchable and takes touches; it is a tap when it begins and ends on the same element, and
/// nothing has covered that meanwhile. A finger that moves far enough drags the list it is on instead.
namespace Touch {
void begin(int finger, Point at);
void move(int finger, Point at);
void end(int finger, Point at);
void cancel(int finger);
/// Gives the layer a finger that touched its place while it was covered or hidden, and that is free now.
void offerTo(HXUITouchLayer& layer);
/// Turns the mouse wheel over a place. It moves the list that a finger would drag there; a positive turn goes
/// towards its start.
void turnWheel(Point at, double notches);
/// Gives the button or other element that a tap there would reach, leaving out layers that follow fingers.
/// Gives null when there is none.
HXUIElement* controlAt(Point at);
}  // namespace Touch

namespace Keyboard {
constexpr int keyDown = 256, keyUp = 257, character = 258;
constexpr int backspace = 8, tab = 9, enter = 13, escape = 27;
/// Sends a key to the running frame, if it has its keyboard hook on. While the player types into a text field
/// only "tab" and "enter" get there; "enter" and "escape" end the typing.
void send(int message, int key);
/// Types a text in UTF-8 into the text field that has the keyboard. Without one, the frame gets it as
/// characters.
void type(std::string_view text);
}  // namespace Keyboard
