#include "UI/BattleHud/KeyCaps.h"

#include "platform/element.h"
#include "platform/screen.h"

void showKeyCaps(HXUIElement& controls) {
  if (controls.getName() == "keyCap") controls.setVisible(Screen::hasKeyboard());
  for (const auto& child : controls.getChildren()) showKeyCaps(*child);
}
