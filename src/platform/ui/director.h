// The running scene and the order of a frame.
#pragma once

#include <functional>

#include "platform/ui/element.h"

namespace Director {
/// Makes the root of a new scene, a plain element of the window's size.
Ref<HXUIElement> newScene();
/// Puts the scene in place of the running one at once: the old scene's elements leave, then the new one's
/// enter.
void runScene(const Ref<HXUIElement>& scene);
HXUIElement* runningScene();

/// These give the size of the window in design units and of the screen in pixels.
Size windowSize();
Size frameSize();
void setFrameSize(Size pixels);
/// Gives the scale of an element that shows all of itself, or that fills the screen.
double fitScale(bool showAll);
/// Gives the part of the scene that the screen shows. What the screen's shape has no room for is cut off.
Rect visiblePart();
/// Gives the room that is left on each side of an element that shows all of itself, in its units.
Size margin();

/// Sets slow motion: the frame times of schedules, actions and armatures are divided by this number. 0:
/// normal speed.
void setRunSpeed(double speed);

/// Runs one frame: clocks, results from outside, scheduler, element schedules, actions, animations, freeing.
void frame(double dt);
/// Hands work to the logic thread; the only operation here that other threads may call.
void post(std::function<void()> work);
/// Keeps an object alive until the running frame is over.
void keepUntilFrameEnd(Ref<Shared> object);

/// A list of the elements with work to do in each frame. Each element knows its place in it, and leaves a gap
/// there.
class ActiveList {
 public:
  explicit ActiveList(int number) : number_(number) {}
  void add(HXUIElement* element);
  void remove(HXUIElement* element);
  /// Steps each element, and closes the gaps on the way. Elements that join meanwhile wait for the next
  /// frame.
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
