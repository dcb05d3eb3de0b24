#include "UI/BattleHud/KeyCaps.h"

#include "platform/screen/screen.h"
#include "platform/ui/element.h"

void showKeyCaps(HXUIElement& controls) {
  if (controls.getName() == "keyCap") controls.setVisible(Screen::hasKeyboard());
  for (const auto& child : controls.getChildren()) showKeyCaps(*child);
}
