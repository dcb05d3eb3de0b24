#include "UI/Player/Figure.h"

#include "Battle/Player/RoleLook.h"
#include "platform/ui/containers.h"

Ref<HXUIElement> UIRole::createElement(PlayerLook look, Facing facing) {
  constexpr int standingToTheFront = 8, standingHalfTurned = 6;
  const Ref<HXUIElement> element = make<HXUIContainer>();
  element->setContentSize({});
  look.vehicle.clear();
  RoleLook figure;
  figure.init(*element, look);
  figure.play(facing == Facing::Front ? standingToTheFront : standingHalfTurned);
  if (facing == Facing::Right) figure.setMirror(-1);
  return element;
}

void showFigure(HXUIElement& place, const PlayerLook& look, UIRole::Facing facing) {
  place.removeAllChildrenWithCleanup();
  place.addChild(UIRole::createElement(look, facing));
}
