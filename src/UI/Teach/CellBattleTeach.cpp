#include "UI/Teach/CellBattleTeach.h"

#include <cmath>

#include "Global/Text/LangMgr.h"
#include "platform/ui/director.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellBattleTeach, onTick)

Built<CellBattleTeach> CellBattleTeach::openWnd(Point place, const BattleHint& hint, HXUIElement& parent) {
  auto made = createElement();
  made.element->setPosition(place);
  made->draw(hint);
  parent.addChild(made.element);
  return made;
}

void CellBattleTeach::onOpen() {
  root().enableSchedule("onTick");
  onTick();
}

void CellBattleTeach::draw(const BattleHint& hint) {
  setText("txtTip", LangMgr::get(hint.m_sTextTip));
  const auto [width, height] = child("txtTip").getContentSize();
  HXUIElement& ground = child("imgGround");
  ground.setContentSize({width + 40, height + 40});
  ground.setScaleY(hint.m_nTextBgScalseY);
  turn(m_nScaleX = hint.m_nTextBgScalseX);
}

/// The ground is drawn to the upper right of the place and flipped to the other sides; the text isn't.
void CellBattleTeach::turn(double scaleX) {
  HXUIElement& ground = child("imgGround");
  const Size size = ground.getContentSize();
  ground.setScaleX(scaleX);
  child("txtTip").setPosition(ground.toParent().apply({size.w / 2, size.h * 0.6}));
}

void CellBattleTeach::onTick() {
  const HXUIElement& ground = child("imgGround");
  const Rect seen = Director::visiblePart();
  const double place = root().convertToWorldSpace({}).x,
               width = std::abs(ground.convertToWorldSpace({ground.getContentSize().w, 0}).x - place);
  const bool isSeen = place >= seen.x && place <= seen.x + seen.w;
  for (const char* part : {"imgGround", "txtTip"}) show(part, isSeen);
  const bool fitsRight = place + width <= seen.x + seen.w, fitsLeft = place - width >= seen.x;
  const bool turns = m_nScaleX > 0 ? !fitsRight && fitsLeft : !fitsLeft && fitsRight;
  if (const double scaleX = turns ? -m_nScaleX : m_nScaleX; scaleX != ground.getScaleX()) turn(scaleX);
}
