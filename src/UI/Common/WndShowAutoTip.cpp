/*
 * Puts a notice into the running scene and lifts the ones already there by a row, so that several
 * can be read at once. Tips reaches it through a hook set at load time.
 */
#include "UI/Common/WndShowAutoTip.h"

#include "Global/View/Tips.h"
#include "core/registry.h"
#include "platform/ui/action.h"
#include "platform/ui/widgets.h"

namespace {
constexpr double rowHeight = 56;

ON_LOAD(Tips::screen().notice = WndShowAutoTip::openWnd;)
}  // namespace

SCP_METHODS(WndShowAutoTip)

void WndShowAutoTip::openWnd(std::string_view text) {
  if (!getRunningFrame()) return;
  makeRoom(GlobalFunc::getWndParentNode(), text);
  GlobalFunc::addInWndParentNode(createElement(text).element, true, Order::notice);
}

/// The same notice again takes the place of the one that shows.
void WndShowAutoTip::makeRoom(HXUIElement& windows, std::string_view text) {
  // Kept apart from the live children, because the loop removes some of them.
  const auto open = windows.getChildren();
  for (const auto& element : open) {
    auto* tip = boundTo<WndShowAutoTip>(element.get());
    if (!tip) continue;
    // With A and B showing, a new A removes the old A and lifts B by 56.
    if (tip->m_text == text)
      element->removeFromParentAndCleanup();
    else
      element->runUIAction(HXUIActionMoveBy::create(0.1, Point{0, rowHeight}));
  }
}

void WndShowAutoTip::onOpen() {
  auto& text = child<HXUIFreeTextBox>("txtTip");
  text.setShowText(m_text);
  text.setRelativePosition({0.5, 0.5});
  Size size = text.getContentSize();
  child("imgBack").setContentSize({size.w + 70, size.h + 22});
}
