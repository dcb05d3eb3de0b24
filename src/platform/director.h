// The running scene and the order of a frame.
#pragma once

#include <functional>

#include "platform/element.h"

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

/// One frame: clocks, results from outside, scheduler, element schedules, actions, animations, freeing.
void frame(double dt);
/// Hands work to the logic thread; the only operation here that other threads may call.
void post(std::function<void()> work);
/// Keeps an object alive until the running frame is over.
void keepUntilFrameEnd(Ref<Shared> object);

/// Elements with work to do in each frame.
class ActiveList {
 public:
  void add(HXUIElement* element);
  void remove(HXUIElement* element);
  template <class Step>
  void run(Step step) {
    size_t n = items_.size();  // those that join during the walk wait for the next frame
    for (at_ = 0; at_ < n; ++at_)
      if (Ref<HXUIElement> element = items_[at_]) step(*element);
    std::erase(items_, nullptr);
  }
  size_t size() const { return items_.size(); }

 private:
  std::vector<HXUIElement*> items_;
  size_t at_ = 0;  // of the walk
};
ActiveList& scheduled();
ActiveList& acting();
ActiveList& animated();
}  // namespace Director
