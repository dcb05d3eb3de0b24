// The way into features that the game may lack.
#pragma once

#include <string_view>

#include "core/value.h"

/// Opens a window by the name of its opener, "WndSkillPanel:onOpenWnd". For an empty name it tells the player
/// that the game lacks the feature. A name that nobody offers is a script error.
void openFeature(std::string_view opener, const Value& argument = nil);
