#include "UI/Teach/CellBattleTeach.h"

#include "Global/Text/LangMgr.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellBattleTeach)

Built<CellBattleTeach> CellBattleTeach::openWnd(Point place, const BattleHint& hint, HXUIElement& parent) {
  auto made = createElement();
  made.element->setPosition(place);
  made->draw(hint);
  parent.addChild(made.element);
  return made;
}

/// The ground is drawn to the upper right of the place and flipped to the other sides; the text isn't.
void CellBattleTeach::draw(const BattleHint& hint) {
  setText("txtTip", LangMgr::get(hint.m_sTextTip));
  HXUIElement& text = child("txtTip");
  HXUIElement& ground = child("imgGround");
  const auto [width, height] = text.getContentSize();
  ground.setContentSize({width + 40, height + 40});
  ground.setScaleX(hint.m_nTextBgScalseX);
  ground.setScaleY(hint.m_nTextBgScalseY);
  text.setPosition(ground.toParent().apply({ground.getContentSize().w / 2, ground.getContentSize().h * 0.6}));
}
