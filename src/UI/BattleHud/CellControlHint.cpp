#include "UI/BattleHud/CellControlHint.h"

#include <algorithm>

#include "platform/ui/director.h"

SCP_METHODS(CellControlHint)

namespace {
int shown = 0;
}

Ref<CellControlHint> CellControlHint::point(const View& view, const HXUIElement& control,
                                            std::string_view text) {
  auto [element, hint] = createElement();
  hint->setText("txtHint", text);
  HXUIElement& around = view.root();
  double half = element->getContentSize().w / 2, width = around.getContentSize().w,
         spare = Director::margin().w;
  Size size = control.getContentSize();
  Point above = around.convertToNodeSpaceAuto(control.convertToWorldSpace({size.w / 2, size.h}));
  element->setPosition(std::clamp(above.x, half - spare, width + spare - half), above.y);
  around.addChild(element, 100);
  return hint;
}

void CellControlHint::followed() {
  if (m_root) m_root->removeFromParentAndCleanup();
}

bool CellControlHint::isShown() { return shown > 0; }

void CellControlHint::onOpen() { ++shown; }

void CellControlHint::onClosed() { --shown; }
