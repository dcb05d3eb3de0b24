// The running scene and the order of a frame.
#pragma once

#include <functional>

#include "platform/ui/element.h"

namespace Director {
/// Plain node of the window's size.
Ref<HXUIElement> newScene();
/// Puts the scene in place of the running one at once: the old scene's elements leave, then the new one's
/// enter.
void runScene(const Ref<HXUIElement>& scene);
HXUIElement* runningScene();

/// Design units and device pixels.
Size windowSize();
Size frameSize();
void setFrameSize(Size pixels);
/// Scale of an element that shows all of itself, or fills the screen.
double fitScale(bool showAll);
/// The part of the scene that the screen shows; it cuts off what its shape has no room for.
Rect visiblePart();
/// What the screen has to spare on each side of an element that shows all, in that element's units.
Size margin();

/// Above 0: slow motion, frame times of schedules, actions and armatures are divided by it. 0: normal.
void setRunSpeed(double speed);

/// Runs one frame: clocks, results from outside, scheduler, element schedules, actions, animations, freeing.
void frame(double dt);
/// Hands work to the logic thread; the only operation here that other threads may call.
void post(std::function<void()> work);
/// Keeps an object alive until the running frame is over.
void keepUntilFrameEnd(Ref<Shared> object);

/// Elements with work to do in each frame. Each knows its place in the list, and leaves a gap there.
class ActiveList {
 public:
  explicit ActiveList(int number) : number_(number) {}
  void add(HXUIElement* element);
  void remove(HXUIElement* element);
  /// Closes the gaps on its way. Those that join during the walk wait for the next frame.
  template <class Step>
  void run(Step step) {
    uint32_t kept = 0;
    for (size_t at = 0, due = items_.size(); at < items_.size(); ++at) {
      fetchAhead(at);
      const Ref<HXUIElement> element = std::exchange(items_[at], nullptr);
      if (!element) continue;
      items_[element->listedAt_[number_] = kept++] = element.get();
      if (at < due) step(*element);
    }
    items_.resize(kept);
  }
  size_t size() const;

 private:
  /// Asks for the memory of those whose turn comes soon.
  void fetchAhead(size_t at) const;

  const int number_;
  std::vector<HXUIElement*> items_;
};
ActiveList& scheduled();
ActiveList& acting();
ActiveList& animated();
}  // namespace Director
