// Shows an element and all below it. What has no picture file gets a plain shape instead.
#pragma once

#include <string_view>

#include "platform/screen/stage.h"
#include "platform/ui/element.h"

void paintElement(Stage& stage, const HXUIElement& element, const Transform& parentToPixels);

/// Draws an undressed armature in all moments of its animations, so that the stage has them when it is first
/// seen: as many pixels to a unit, and mirrored, too. False when there is no room left.
bool prepareArmature(Stage& stage, std::string_view name, double pixelsPerUnit);
