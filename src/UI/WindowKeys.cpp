#include "UI/WindowKeys.h"

#include "Global/State/GlobalData.h"
#include "UI/Common/WndShowTip.h"
#include "platform/ui/driver.h"
#include "platform/ui/touch.h"

namespace {
/// Taps the first of these buttons that the window shows, its own or those of its rows. It is a finger's tap,
/// so whatever keeps fingers away keeps keys away too: a forced tutorial step, the loading tip, a locked
/// button.
bool tapOneOf(const Window& window, std::initializer_list<std::string_view> names) {
  const std::string ending = "_" + std::string(window.className());
  for (std::string_view name : names)
    for (const std::string& full : {std::string(name) + ending, std::string(name)})
      if (const HXUIElement* button = Driver::findShown(window.root(), full)) {
        Driver::tap(Driver::middleOf(*button));
        return true;
      }
  return false;
}

void leave(Window& window) {
  if (tapOneOf(window, {"conCloseBtn", "conBackBtn", "Templet_CommonBtn_Back", "btnBackTown", "btnGoOn"}))
    return;
  if (!GlobalData.m_tTeach.m_bTeach) window.onClickOut();
}
}  // namespace

Window* WindowKeys::topWindow() {
  Window* top = nullptr;
  if (const HXUIElement* layer = Window::layer())
    for (const auto& element : layer->getChildren())
      if (auto* window = boundTo<Window>(element.get()); window && element->getVisible()) top = window;
  return top;
}

bool WindowKeys::take(int key) {
  Window* window = key == Keyboard::escape || key == Keyboard::enter || key == ' ' ? topWindow() : nullptr;
  if (!window) return false;
  if (auto* box = dynamic_cast<WndShowTip*>(window))
    box->takeKey(key);
  else if (key == Keyboard::escape)
    leave(*window);
  else if (!tapOneOf(*window, {"btnSure", "btnClaim", "btnFirst", "btnGoOn", "btnStart_WndGuideStart"}) &&
           key == Keyboard::enter)  // not by Space, with which the player may still be firing
    tapOneOf(*window, {"btnBackTown", "btnUse", "btnDo", "btnGo", "btnCheck", "btnTake",
                       "btnTake_CellSignDay", "btnTake_CellSignStep", "btnWear_CellChangeEquip",
                       "btnLeave_WndChangeEquip", "btnAdd_WndAddRecommendFriend", "btnSend"});
  return true;
}
