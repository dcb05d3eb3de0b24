// The knob of a stick, for walking or aiming.
#pragma once

#include <optional>

#include "platform/ui/element.h"

/// A finger pulls a knob away from the middle of its base, so far at most. Gives the direction; none while
/// the finger is too near the middle to mean one.
std::optional<double> pullKnob(const HXUIElement& base, HXUIElement& knob, double reach, Point finger);
