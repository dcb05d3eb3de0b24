// The knob of a stick, for walking or aiming.
#pragma once

#include "platform/ui/element.h"

/// Moves a knob towards the finger, away from the middle of its base by `reach` at most. Gives the way from
/// the middle to the finger, which is 0, 0 while it is too short to mean a direction.
Point pullKnob(const HXUIElement& base, HXUIElement& knob, double reach, Point finger);
