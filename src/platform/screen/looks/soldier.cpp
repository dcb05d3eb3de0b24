// The soldier, his guns and the people he meets.
#include <array>

#include "platform/screen/looks/body.h"

namespace {
using namespace Material;

FIGURE(soldier) {
  bool girl = f.named("girl");
  Body body{skin,
            girl ? Color{176, 84, 122} : Color{72, 112, 170},
            {58, 66, 84},
            girl ? Color{112, 62, 54} : Color{74, 90, 72}};
  constexpr std::array walking{1, 3, 5, 8, 10};
  body.walks = std::find(walking.begin(), walking.end(), f.pose) != walking.end();
  body.armed = true;
  bool shoots = f.pose >= 2 && f.pose != 4;
  body.reach = shoots ? 0.25 * (1 - f.pulse()) : 0;
  drawBody(f, body);
}

FIGURE(companion) {
  f.faces = {-1, 0};
  Body body{skin, {96, 140, 92}, {70, 72, 64}, {88, 70, 52}};
  body.armed = true;
  body.walks = f.index == 3;
  drawBody(f, body);
}

FIGURE(leaper) {
  f.faces = {-1, 0};
  f.feet.y += 10 * f.pulse();
  Body body{skin, f.index < 3 ? Color{72, 112, 170} : Color{176, 84, 122}, {58, 66, 84}, {74, 90, 72}};
  body.reach = 0.8;
  drawBody(f, body);
}

FIGURE(npc) {
  f.faces = {-0.3, -0.95};
  Body body{skin, f.color(0.4, 0.72), {78, 84, 104}, colorOf(f.name, 0.5, 0.45)};
  body.reach = f.index == 1 ? 0.3 * f.pulse() : 0;
  drawBody(f, body);
}

FIGURE(gun) {
  Color color = f.color(0.35, 0.6);
  double y = f.size.h / 2;
  f.canvas.line({24, y}, {30, 8}, 12, f.shaded(wood));
  f.canvas.box({12, y - 6, 66, 18}, 5, f.shaded(color));
  f.canvas.line({70, y + 4}, {112, y + 4}, 7, f.shaded(dark));
  f.canvas.box({42, y - 20, 11, 18}, 3, f.shaded(darker(color, 0.3)));
}

FIGURE(mount) {
  Color shell = f.color(0.45, 0.75);
  f.canvas.glow(f.at(0, -6), 70, 16, f.paint({130, 210, 255}, 0.7 + 0.2 * f.wave()));
  f.canvas.box({f.feet.x - 66, f.feet.y - 6, 132, 18}, 9, f.shaded(shell));
  f.canvas.line(f.at(-56, 8), f.at(-70, 36), 7, f.shaded(darker(shell, 0.2)));
}
}  // namespace
