// Finds what shows, and taps, drags and types as a player does. Headless runs and tests play with it.
#pragma once

#include <string_view>

#include "platform/ui/units.h"

class HXUIElement;

namespace Driver {
/// Runs frames of that length until the time has passed.
void advance(double seconds, double frameLength = 1.0 / 30);

/// Finds the first element of that name in there that shows. Gives null when none does.
const HXUIElement* findShown(const HXUIElement& in, std::string_view name);
/// Gives the point of the screen where a finger hits the middle of an element.
Point middleOf(const HXUIElement& element);

void tap(Point at);
/// Taps the middle of the topmost visible element of that name. Gives false when none shows.
bool tap(std::string_view element);
void drag(Point from, Point to);
/// Presses a key and lets it go.
void key(int code);
void type(std::string_view text);
}  // namespace Driver
