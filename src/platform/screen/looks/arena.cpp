// The winner of a duel.
#include "platform/screen/looks/body.h"
#include "platform/screen/sketch.h"

namespace {
SKETCH(podium) {
  s.canvas.box(s.box, 12, s.shaded({150, 104, 44}));
  s.canvas.glow(s.at(0.5, 0.55), s.box.w * 0.48, s.box.h * 0.44, s.paint({255, 232, 160}, 0.8));
}

/// A crown drops onto him.
FIGURE(ani_effect_winner) {
  const Color gold{255, 206, 72};
  const double fall = 1 - std::min(1.0, 2 * f.progress);
  const Point foot = f.middle() + Point{0, 30 * fall * fall - 30};
  f.canvas.glow(foot + Point{0, 24}, 70, 50, f.paint(gold, 0.5 * f.progress));
  for (int tip : {-1, 1, 0})
    f.canvas.polygon({foot + Point{20.0 * tip - 15, 8}, foot + Point{20.0 * tip + 15, 8},
                      foot + Point{40.0 * tip, tip ? 50.0 : 60.0}},
                     f.inked(gold));
  f.canvas.box({foot.x - 36, foot.y, 72, 22}, 4, f.inked(gold));
  for (int jewel : {-1, 0, 1}) f.canvas.ellipse(foot + Point{20.0 * jewel, 12}, 5, 5, f.shaded(Palette::red));
}
}  // namespace
