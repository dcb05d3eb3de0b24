// Shows an element and all below it. What has no picture file gets a plain shape instead.
#pragma once

#include "platform/screen/stage.h"
#include "platform/ui/element.h"

void paintElement(Stage& stage, const HXUIElement& element, const Transform& parentToPixels);
