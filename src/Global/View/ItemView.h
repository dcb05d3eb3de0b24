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
/// The colour as attribute of a rich-text tag: C="0,255,255"
std::string getColorText(Color color);
QualityFrames _getQulityImgPath(int quality, bool isGun);
/// Icon of an element of GlobalDefine::AttributeType; empty when there is none.
std::string getAttributeType(int type);
}  // namespace GlobalFunc
