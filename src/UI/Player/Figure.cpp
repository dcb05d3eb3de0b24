#include "UI/Player/Figure.h"

#include "platform/ui/armature.h"

void showFigure(HXUIElement& place, const PlayerLook& look) {
  constexpr int standingToTheFront = 8;
  place.removeAllChildrenWithCleanup();
  Ref<HXArmature> body = HXArmature::create(look.body);
  if (!body) return;
  for (const DressPart& part : look.dressedList) {
    body->setDisplayData(0, part.sDressPart, part.sDressAni);
    body->setDisplayIndex(part.sDressPart, 0);
  }
  body->useBasePoint();
  place.addChild(body);
  body->play(standingToTheFront);
  WingEffect wings;
  GlobalFunc::initWingEffect(nullptr, *body, wings, look.wings);
}
