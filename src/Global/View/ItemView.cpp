/*
 * Turns an item's quality into the colour and the frame pictures in which it is shown. Both come
 * from the one switch in lookOf, so a new quality needs a single entry there, and its colour and
 * frame stay together. The rest writes a colour as markup and picks the icon of an element.
 */
#include "Global/View/ItemView.h"

#include "Global/State/GlobalDefine.h"

namespace {
// The frame is the middle part of a picture's file name, or null for a quality without a frame of
// its own.
struct QualityLook {
  Color color;
  const char* frame;
};

QualityLook lookOf(int quality) {
  namespace Quality = GlobalDefine::QulityType;
  switch (quality) {
    case Quality::GREEN:
      return {{90, 225, 0}, "green"};
    case Quality::BLUE:
      return {{0, 255, 255}, "blue"};
    case Quality::PURPLE:
      return {{220, 35, 255}, "purple"};
    case Quality::ORANGE:
      return {{255, 255, 0}, "yellow"};
    case Quality::RED:
      return {{255, 0, 0}, "red"};
    case Quality::Legendary1:
      return {{255, 140, 37}, "other01"};
    case Quality::Legendary2:
      return {{255, 140, 37}, "other02"};
    case Quality::Legendary3:
      return {{255, 140, 37}, "other04"};
    case Quality::Legendary4:
      return {{255, 140, 37}, "other03"};
    default:
      // The null frame becomes "gray" in _getQulityImgPath.
      return {{255, 255, 255}, nullptr};
  }
}
}  // namespace

Color GlobalFunc::getColorByQuality(int quality) { return lookOf(quality).color; }

std::string GlobalFunc::getColorText(Color color) {
  return "C=\"" + std::to_string(color.r) + "," + std::to_string(color.g) + "," + std::to_string(color.b) +
         "\"";
}

QualityFrames GlobalFunc::_getQulityImgPath(int quality, bool isGun) {
  const char* frame = lookOf(quality).frame;
  std::string base = "shopitems/btn_item_" + std::string(frame ? frame : "gray") + "_bg";
  std::string end = isGun ? "_200.png" : ".png";
  // The disabled picture is the normal one. A blue gun gets "shopitems/btn_item_blue_bg_200.png",
  // and "shopitems/btn_item_blue_bg_sel_200.png" when selected; the gray frame uses one picture
  // for all three.
  return {base + end, base + (frame ? "_sel" : "") + end, base + end};
}

std::string GlobalFunc::getAttributeType(int type) {
  using enum GlobalDefine::AttributeType;
  const auto element = GlobalDefine::AttributeType(type);
  return element == FIRE      ? "shopitems/ico_fire.png"
         : element == THUNDER ? "shopitems/ico_ray.png"
         : element == ICE     ? "shopitems/ico_ice.png"
                              : "";
}
