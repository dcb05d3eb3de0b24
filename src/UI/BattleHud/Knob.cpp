#include "UI/BattleHud/Knob.h"

#include <cmath>

Point pullKnob(const HXUIElement& base, HXUIElement& knob, double reach, Point finger) {
  constexpr double deadZone = 12;
  Size size = base.getContentSize();
  Point middle{size.w / 2, size.h / 2}, way = base.convertToNodeSpaceAuto(finger) - middle;
  double distance = std::hypot(way.x, way.y);
  knob.setPosition(middle + way * (distance > reach ? reach / distance : 1));
  return distance < deadZone ? Point{} : way;
}
