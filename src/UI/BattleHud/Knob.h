// The knob of a stick, for walking or aiming.
#pragma once

#include "platform/ui/element.h"

/// A finger pulls a knob away from the middle of its base, so far at most. Gives the way from there to the
/// finger, which is 0, 0 while it is too near the middle to mean a direction.
Point pullKnob(const HXUIElement& base, HXUIElement& knob, double reach, Point finger);
