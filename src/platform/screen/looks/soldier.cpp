// The soldier and the people he meets.
#include "platform/screen/looks/body.h"

namespace {
Body soldierBody(bool girl, Gun gun) {
  if (girl)
    return {.shirt = {204, 84, 124},
            .hat = {150, 74, 52},
            .head = Head::Ponytail,
            .gun = gun,
            .armor = Color{236, 226, 232},
            .pack = Color{110, 84, 120}};
  return {.shirt = {62, 116, 196},
          .hat = {84, 122, 84},
          .head = Head::Helmet,
          .gun = gun,
          .armor = Color{150, 178, 214},
          .pack = Color{138, 112, 72}};
}

FIGURE(soldier) {
  const bool forwards = f.pose == 1 || f.pose == 5, backwards = f.pose == 3 || f.pose == 8 || f.pose == 10;
  const bool shoots = f.pose >= 2 && f.pose != 4;
  drawBody(f, soldierBody(f.named("girl"), gunNamed(f.worn("_gun"))),
           {.stride = forwards    ? f.wave()
                      : backwards ? -f.wave()
                                  : 0,
            .recoil = shoots ? 1 - f.progress : 0});
}

FIGURE(companion) {
  drawBody(
      f,
      {.shirt = {96, 140, 92}, .hat = Palette::red, .head = Head::Band, .width = 1.15, .gun = Gun::Minigun},
      {.stride = f.index == 3 ? f.wave() : 0, .recoil = f.index == 5 ? 1 - f.progress : 0});
}

FIGURE(leaper) {
  f.feet.y += 10 * f.pulse();
  drawBody(f, soldierBody(f.index >= 3, Gun::None), {.stride = 1, .reach = 0.8});
}

FIGURE(npc) {
  f.faces = {-0.3, -0.95};
  constexpr Head heads[] = {Head::Hair, Head::Ponytail, Head::Helmet, Head::Band};
  drawBody(f, {.shirt = f.color(0.45, 0.75), .hat = f.color(0.5, 0.45), .head = heads[f.name.back() % 4]},
           {.reach = f.index == 1 ? 0.5 * f.pulse() : 0});
}

FIGURE(mount) {
  const Color shell = f.color(0.45, 0.75);
  f.canvas.glow(f.at(0, -6), 70, 16, f.paint({130, 210, 255}, 0.7 + 0.2 * f.wave()));
  f.canvas.line(f.at(-56, 8), f.at(-70, 36), 7, f.inked(darker(shell, 0.2)));
  f.canvas.box({f.feet.x - 66, f.feet.y - 6, 132, 18}, 9, f.inked(shell));
}
}  // namespace
