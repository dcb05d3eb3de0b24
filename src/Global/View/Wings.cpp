/*
 * Dresses a figure with up to two wing elements, one behind the body and one before it, and places
 * them on the body bone. The WingEffect passed in remembers what was put on, so a repeated call
 * with the same dress leaves the elements alone. If either wing differs, both are taken off, built
 * anew, scaled and then placed.
 */
#include "Global/View/Wings.h"

#include <cstdlib>

#include "Global/Text/Text.h"
#include "platform/ui/armature.h"
#include "platform/ui/uisystem.h"

namespace {
// The element is held weakly and may be gone already. The record is cleared in either case, so the
// wing counts as not worn.
void takeOff(WingEffect::Wing& wing) {
  if (wing.element) wing.element->removeFromParentAndCleanup();
  wing = {};
}

void tint(const HXUIElement& wing, std::string_view layout, std::string_view color) {
  auto parts = Util::Split(color, ",");
  // Without exactly three parts the layout keeps its own colours.
  if (parts.size() != 3) return;
  auto channel = [&](int i) { return std::atoi(parts[i].c_str()); };
  // Feathers count from 0: up to imgWing_50 in this layout, up to imgWing_8 in the others. Missing
  // ones are skipped.
  int last = layout == "ani_effect_par045_5" ? 50 : 8;
  for (int i = 0; i <= last; ++i)
    if (HXUIElement* feather = wing.getChildElement("imgWing_" + std::to_string(i)))
      feather->setColor(channel(0), channel(1), channel(2));
}

void putOn(WingEffect::Wing& wing, const std::string& dress, HXUIElement& figure, int order) {
  wing.dress = dress;
  auto parts = Util::Split(dress, "&");
  Ref<HXUIElement> element = HXUISystem::createElement(parts[0]);
  // The dress is noted by now, but without an element it does not count as worn, so the next call
  // tries again.
  if (!element) return;
  element->setVisible(true);
  element->setTouchEnable(false);
  if (parts.size() > 1) tint(*element, parts[0], parts[1]);
  figure.addChild(element, order);
  wing.element = element;
}
}  // namespace

void GlobalFunc::initWingEffect(HXUIElement* container, HXArmature& figure, WingEffect& wings,
                                const std::vector<std::string>& dress, std::optional<double> scaleX) {
  std::string back = dress.size() > 0 ? dress[0] : "", front = dress.size() > 1 ? dress[1] : "";
  HXUIElement& home = container ? *container : figure;
  // A wing also has to hang in the same parent: a switch between container and figure rebuilds it.
  auto wears = [&home](const WingEffect::Wing& wing, const std::string& wanted) {
    return wing.dress == wanted &&
           (wanted.empty() || (wing.element && wing.element->getParentElement() == &home));
  };
  if (wears(wings.back, back) && wears(wings.front, front)) return;
  takeOff(wings.back);
  takeOff(wings.front);
  if (!back.empty()) putOn(wings.back, back, home, -1);
  if (!front.empty()) putOn(wings.front, front, home, 100);
  for (const auto* wing : {&wings.back, &wings.front})
    if (wing->element && scaleX) wing->element->setScaleX(*scaleX);
  resetWingPostion(container, figure, wings);
}

void GlobalFunc::resetWingPostion(HXUIElement* container, const HXArmature& figure, const WingEffect& wings) {
  auto body = figure.GetBoneRect("the_body");
  if (!body) return;
  Point place = body->middle;
  // The bone's place is in the figure's coordinates. Wings in a container need it in the
  // container's, by way of the world's, so pass the same container as to initWingEffect.
  if (container) place = container->convertToNodeSpaceAuto(figure.convertToWorldSpaceAuto(place));
  for (const auto* wing : {&wings.back, &wings.front})
    if (wing->element) wing->element->setPosition(place);
}
