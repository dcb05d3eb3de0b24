// Colours, frames and icons in which items are shown.
#pragma once

#include <string>

#include "platform/ui/units.h"

/// Pictures of an item's frame.
struct QualityFrames {
  std::string normal, selected, disabled;
};

namespace GlobalFunc {
Color getColorByQuality(int quality);
/// Writes a colour as the attribute of a rich-text tag: C="0,255,255"
std::string getColorText(Color color);
QualityFrames _getQulityImgPath(int quality, bool isGun);
/// Gives the icon of an element of damage, see GlobalDefine::AttributeType; "" when there is none. Nothing
/// calls this yet.
std::string getAttributeType(int type);
}  // namespace GlobalFunc
