#include "UI/Loading/WndLoading.h"

#include <cmath>

#include "platform/ui/widgets.h"

SCP_METHODS(WndLoading, onTap)

namespace {
/// Above everything but the black screen with which the introduction to the first town begins.
constexpr int order = 1000000;
}  // namespace

WndLoading* WndLoading::onOpenWnd(HXUIElement& scene, const Callback& done) {
  auto [element, window] = createElement(done);
  scene.addChild(element, order);
  return window.get();
}

void WndLoading::onOpen() { setProgressPercentage(0); }

/// What is loaded is counted anew for each kind of thing; the bar only grows.
void WndLoading::setProgressPercentage(double percentage) {
  if (!m_root || m_shown >= 100) return;
  m_shown = std::max(m_shown, percentage);
  child<HXUIProgress>("pgsLoading").setPercentage(m_shown);
  setText("txtProgress", std::to_string(std::lround(m_shown)) + "%");
  if (m_shown >= 100) after(0, [this] { finish(); });
}

void WndLoading::finish() {
  root().removeFromParentAndCleanup();
  m_done();
}
