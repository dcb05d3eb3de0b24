// What a frame of the headless layer costs while much goes on in the scene.
#include <benchmark/benchmark.h>

#include "platform/ui/action.h"
#include "platform/ui/director.h"

namespace {
/// Acts as sprites of a battle do: looks at the world each frame.
class Walker : public Bindable {
  SCP_CLASS(Walker, Bindable)
 public:
  void scheduleUpdate(HXUIElement& element, double dt) { way_ += dt * element.getPositionX(); }

 private:
  double way_ = 0;
};
SCP_METHODS(Walker, scheduleUpdate)

Ref<HXUIAction> swaying() {
  auto sway = HXUIActionSequence::create(HXUIActionMoveBy::create(0.5, Point{20, 0}),
                                         HXUIActionMoveBy::create(0.5, Point{-20, 0}));
  sway->setIsLoop(true);
  return sway;
}

/// A scene of that many elements, ten in each figure, of which every tenth moves and is called each frame.
void frame(benchmark::State& state) {
  auto scene = Director::newScene();
  Director::runScene(scene);
  for (int64_t i = 0; i < state.range(0); i += 10) {
    auto figure = HXUIElement::create();
    for (int part = 1; part < 10; ++part) figure->addChild(HXUIElement::create());
    figure->setScpObjectIndex(make<Walker>());
    figure->enableSchedule("scheduleUpdate");
    figure->runUIAction(swaying());
    scene->addChild(figure);
  }
  for (auto _ : state) Director::frame(1.0 / 60);
  Director::runScene(nullptr);
}
BENCHMARK(frame)->Arg(0)->Arg(2000);
}  // namespace
