#include "UI/BattleHud/CellControlHint.h"

#include <algorithm>

#include "platform/ui/director.h"

SCP_METHODS(CellControlHint, onTick)

namespace {
int shown = 0;
}

Ref<CellControlHint> CellControlHint::point(const View& view, const HXUIElement& control,
                                            std::string_view text) {
  auto [element, hint] = createElement();
  hint->setText("txtHint", text);
  hint->m_control = &control;
  view.root().addChild(element, 100);
  return hint;
}

void CellControlHint::onTick() {
  const HXUIElement& around = *root().getParentElement();
  const double half = root().getContentSize().w / 2, width = around.getContentSize().w,
               spare = Director::margin().w;
  const Size size = m_control->getContentSize();
  const Point above = around.convertToNodeSpaceAuto(m_control->convertToWorldSpace({size.w / 2, size.h}));
  root().setPosition(std::clamp(above.x, half - spare, width + spare - half), above.y);
}

void CellControlHint::followed() {
  if (m_root) m_root->removeFromParentAndCleanup();
}

bool CellControlHint::isShown() { return shown > 0; }

void CellControlHint::onOpen() {
  ++shown;
  root().enableSchedule("onTick");
  onTick();
}

void CellControlHint::onClosed() { --shown; }
