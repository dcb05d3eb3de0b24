/*
 * Keeps at most one waiting tip in the running scene and closes it when its time is up. Tips
 * drives it through three hooks set at load time, and the calls find the open tip through
 * `instance()`, so closing or remarking does nothing when none shows.
 */
#include "UI/Common/WndShowLoadingTip.h"

#include "Global/Debug/DebugUnit.h"
#include "Global/View/Tips.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

namespace {
constexpr double longestReply = 15;

ON_LOAD(Tips::screen().showLoading = WndShowLoadingTip::openWnd;
        Tips::screen().hideLoading = WndShowLoadingTip::closWndOut;
        Tips::screen().setLoadingRemark = WndShowLoadingTip::chgRemark;)
}  // namespace

SCP_METHODS(WndShowLoadingTip, onTick, onTap)

WndShowLoadingTip* WndShowLoadingTip::instance() {
  HXUIElement* element =
      getRunningFrame() ? GlobalFunc::getWndParentNode().getChildElement(staticClass().name) : nullptr;
  return boundTo<WndShowLoadingTip>(element);
}

void WndShowLoadingTip::openWnd(std::optional<double> seconds) {
  if (!getRunningFrame()) return;
  WndShowLoadingTip* tip = instance();
  if (!tip) {
    auto made = createElement();
    GlobalFunc::addInWndParentNode(made.element, true, Order::loadingTip);
    made.element->enableSchedule("onTick", 0.1);
    tip = made.view.get();
  }
  // The latest call decides, even for an earlier end: opened at 100 without seconds it ends at
  // 115, but a call at 102 with 5 makes that 107.
  tip->m_end = Util::getClockTime() + seconds.value_or(longestReply);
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
