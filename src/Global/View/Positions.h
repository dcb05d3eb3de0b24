// Converts positions between the spaces of elements. The game doesn't need these yet.
#pragma once

#include "platform/ui/units.h"

class HXUIElement;
class HXUIScrollContainer;

namespace Util {
/// Gives the part of a scrolling container's content that shows, in the content's space.
Rect getmoveContainerShowRect(const HXUIScrollContainer& container);
/// Gives the place of an element in the space of another.
Point translateNodeSpaceToOtherNodeSpace(const HXUIElement& element, const HXUIElement& other);
}  // namespace Util
