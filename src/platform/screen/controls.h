// What stands at the edge of the screen while the game is played: sticks, round buttons, signs, counters.
#pragma once

#include "platform/screen/scenery.h"

using SketchLook = void (*)(Sketch&);

/// Null when there is no such look among them.
SketchLook findControlLook(std::string_view name);
