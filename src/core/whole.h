// Rounding of the game's numbers.
#pragma once

#include "core/value.h"

/// Rounds down and keeps within the range of int. NaN gives `otherwise`.
inline int wholeOf(double number, int otherwise = 0) { return Value(number).integerOr(otherwise); }
