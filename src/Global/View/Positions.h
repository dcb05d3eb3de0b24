// Converts positions between the spaces of elements.
#pragma once

#include "platform/ui/units.h"

class HXUIElement;
class HXUIScrollContainer;

namespace Util {
/// The part of a scrolling container's content that shows, in the content's space.
Rect getmoveContainerShowRect(const HXUIScrollContainer& container);
/// Place of the element in the space of the other.
Point translateNodeSpaceToOtherNodeSpace(const HXUIElement& element, const HXUIElement& other);
}  // namespace Util
