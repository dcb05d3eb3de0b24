#include "UI/Common/WndShowLoadingTip.h"

#include "Global/Debug/DebugUnit.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

namespace {
constexpr int order = 100;  // above windows, below message boxes
constexpr double longestReply = 15;

OFFER(WndShowLoadingTip, openWnd, closWndOut, chgRemark, isExist)
}  // namespace

SCP_METHODS(WndShowLoadingTip, onTick, onTap)

WndShowLoadingTip* WndShowLoadingTip::instance() {
  HXUIElement* element =
      getRunningFrame() ? GlobalFunc::getWndParentNode().getChildElement(staticClass().name) : nullptr;
  return boundTo<WndShowLoadingTip>(element);
}

void WndShowLoadingTip::openWnd(const Value& seconds) {
  if (!getRunningFrame()) return;
  WndShowLoadingTip* tip = instance();
  if (!tip) {
    auto made = createElement();
    GlobalFunc::addInWndParentNode(made.element, true, order);
    made.element->enableSchedule("onTick", 0.1);
    tip = made.view.get();
  }
  tip->m_end = Util::getClockTime() + seconds.numberOr(longestReply);
}

void WndShowLoadingTip::closWndOut() {
  if (WndShowLoadingTip* tip = instance()) tip->root().removeFromParentAndCleanup();
}

void WndShowLoadingTip::chgRemark(std::string_view text) {
  if (WndShowLoadingTip* tip = instance()) tip->setText("txtRemark", text);
}

void WndShowLoadingTip::onTick() {
  if (Util::getClockTime() >= m_end) closWndOut();
}
