/*
 * Holds the running scene and steps a frame through its stages. Elements with work to do stand in
 * three lists (schedules, actions, animations), and each element stores its index in them. Work
 * posted from other threads waits behind a lock until the next frame takes it, and objects removed
 * during a frame stay in a keep list that is emptied last. The fitting functions compare the
 * screen's shape with the fixed design size.
 */
#include "platform/ui/director.h"

#include <algorithm>
#include <mutex>

#include "core/error.h"
#include "core/prefetch.h"
#include "platform/device/clock.h"
#include "platform/ui/action.h"

namespace {
constexpr Size designSize{960, 640};

Ref<HXUIElement> running;
Size deviceSize = designSize;
double runSpeed = 0;
std::vector<Ref<Shared>> kept;

std::mutex postedLock;
std::vector<std::function<void()>> posted;

void runPosted() {
  // The work runs outside the lock, so an item may post again without a deadlock; what it posts
  // waits for the next frame.
  std::vector<std::function<void()>> work;
  {
    std::lock_guard lock(postedLock);
    work.swap(posted);
  }
  for (auto& item : work) guarded(item);
}

void freeKept() {
  // What dies here may remove further elements.
  for (size_t i = 0; i < kept.size(); ++i) const Ref<Shared> last = std::move(kept[i]);
  kept.clear();
}
}  // namespace

Ref<HXUIElement> Director::newScene() {
  auto scene = HXUIElement::create();
  scene->setContentSize(designSize);
  return scene;
}

void Director::runScene(const Ref<HXUIElement>& scene) {
  // The new scene is in place before the old one leaves, so handlers that run on leaving already
  // see it.
  Ref<HXUIElement> old = std::exchange(running, scene);
  if (old) {
    old->leaveScene();
    keepUntilFrameEnd(old);
  }
  if (scene && running == scene) scene->enterScene();  // a handler of the old one may have shown another
}

HXUIElement* Director::runningScene() { return running.get(); }
Size Director::windowSize() { return designSize; }
Size Director::frameSize() { return deviceSize; }
void Director::setFrameSize(Size pixels) { deviceSize = pixels; }
void Director::setRunSpeed(double speed) { runSpeed = speed; }

double Director::fitScale(bool showAll) {
  // A screen of 1280 by 640 gives x = 1.33 and y = 1, so an element that shows all gets 1 / 1.33 =
  // 0.75.
  double x = deviceSize.w / designSize.w, y = deviceSize.h / designSize.h;
  double fill = std::max(x, y);
  // The scene itself fills the screen; an element that shows all is scaled back from there.
  return showAll ? std::min(x, y) / fill : 1;
}

Rect Director::visiblePart() {
  const double fill = std::max(deviceSize.w / designSize.w, deviceSize.h / designSize.h);
  const double w = deviceSize.w / fill, h = deviceSize.h / fill;
  return {(designSize.w - w) / 2, (designSize.h - h) / 2, w, h};
}

Size Director::margin() {
  const double fit = std::min(deviceSize.w / designSize.w, deviceSize.h / designSize.h);
  return {(deviceSize.w / fit - designSize.w) / 2, (deviceSize.h / fit - designSize.h) / 2};
}

void Director::frame(double dt) {
  // The frame number moves on first: whatever starts during this frame is born in it and takes its
  // first step in the next one.
  Scheduler::nextFrame();
  Clock::advance(dt);
  runPosted();
  Scheduler::run(dt);
  double slowed = runSpeed > 0 ? dt / runSpeed : dt;
  scheduled().run([&](HXUIElement& e) { e.stepSchedule(slowed); });
  acting().run([&](HXUIElement& e) { e.stepActions(slowed); });
  animated().run([&](HXUIElement& e) {
    if (!e.isPaused()) guarded([&] { e.animate(slowed); });
  });
  freeKept();
}

void Director::post(std::function<void()> work) {
  std::lock_guard lock(postedLock);
  posted.push_back(std::move(work));
}

void Director::keepUntilFrameEnd(Ref<Shared> object) {
  if (object) kept.push_back(std::move(object));
}

void Director::ActiveList::add(HXUIElement* element) {
  element->listedAt_[number_] = static_cast<uint32_t>(items_.size());
  items_.push_back(element);
}

void Director::ActiveList::remove(HXUIElement* element) {
  const size_t at = element->listedAt_[number_];
  // Leaves a gap instead of erasing, which keeps the stored indices of the others valid even while
  // run() goes through the list. A stale index finds another element or the end, and does nothing.
  if (at < items_.size() && items_[at] == element) items_[at] = nullptr;
}

/// In stages, since each tells where the next one lies: the element, its list of actions, the actions.
[[gnu::always_inline]] inline void Director::ActiveList::fetchAhead(size_t at) const {
  constexpr size_t head = 128;
  if (items_.size() < objectsInCache || at + 12 >= items_.size()) return;
  const HXUIElement* far = items_[at + 12];
  prefetch<head>(far);
  if (this == &animated()) {
    if (far) prefetch<head>(far + 1);  // what its class adds
    return;
  }
  if (const HXUIElement* nearer = items_[at + 8]) prefetch(nearer->actions_.data());
  if (const HXUIElement* next = items_[at + 4])
    for (const auto& action : next->actions_) prefetch<sizeof(HXUIActionFadeTo)>(action.get());
}

size_t Director::ActiveList::size() const { return items_.size() - std::ranges::count(items_, nullptr); }

Director::ActiveList& Director::scheduled() {
  static ActiveList list(0);
  return list;
}
Director::ActiveList& Director::acting() {
  static ActiveList list(1);
  return list;
}
Director::ActiveList& Director::animated() {
  static ActiveList list(2);
  return list;
}
