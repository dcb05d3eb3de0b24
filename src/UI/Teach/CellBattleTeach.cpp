#include "UI/Teach/CellBattleTeach.h"

#include <algorithm>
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
  constexpr double heightOfThings = 50;  // at least
  const double scale = Director::fitScale(true), bars = 80 * scale;
  const Size button{110 * scale, 60 * scale};  // of the automatic battle, below the bars on the right
  HXUIElement& ground = child("imgGround");
  const Rect seen = Director::visiblePart();
  const Point low = root().convertToNodeSpaceAuto({seen.x, seen.y}),
              high = root().convertToNodeSpaceAuto({seen.x + seen.w, seen.y + seen.h - bars});
  const bool isInSight = low.x <= 0 && high.x >= 0 && high.y >= -heightOfThings - bars;
  for (const char* part : {"imgGround", "txtTip"}) show(part, isInSight);
  const double width = ground.getContentSize().w * std::abs(m_nScaleX),
               height = ground.getContentSize().h * ground.getScaleY();
  const double rightEdge = height > high.y - button.h ? high.x - button.w : high.x;
  const bool fitsRight = width <= rightEdge, fitsLeft = -width >= low.x;
  const bool turns = m_nScaleX > 0 ? !fitsRight && fitsLeft : !fitsLeft && fitsRight;
  const double scaleX = turns ? -m_nScaleX : m_nScaleX;
  const bool reachesButton = (scaleX > 0 ? width : 0) > high.x - button.w;
  const double upperEdge = reachesButton ? high.y - button.h : high.y;
  const double lowered = height > 0 ? std::max(height - upperEdge, 0.0) : 0;
  if (scaleX == ground.getScaleX() && -lowered == ground.getPosition().y) return;
  ground.setPosition(0, -lowered);
  turn(scaleX);
}
