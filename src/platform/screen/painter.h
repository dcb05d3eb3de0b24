// Shows an element and all below it. What has no picture file gets a plain shape instead.
#pragma once

#include <string_view>

#include "platform/screen/stage.h"
#include "platform/ui/element.h"

void paintElement(Stage& stage, const HXUIElement& element, const Transform& parentToPixels);

/// Draws all moments of an undressed armature's animations ahead, also mirrored, so that the stage has them
/// when it is first seen in this size. Gives false when the stage has no room left.
bool prepareArmature(Stage& stage, std::string_view name, double pixelsPerUnit);
