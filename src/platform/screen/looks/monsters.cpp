// The monsters that come in waves.
#include <array>

#include "platform/screen/looks/body.h"

namespace {
using namespace Material;

Body monsterBody(const Figure& f) {
  static constexpr Color skins[] = {
      {126, 160, 98}, {142, 130, 168}, {164, 146, 104}, {108, 152, 152}, {168, 120, 108}};
  Color skinColor = skins[hashText(f.name) % std::size(skins)];
  Body body{skinColor, f.color(0.35, 0.5), {84, 76, 70}, darker(skinColor, 0.2)};
  body.wild = true;
  body.walks = f.pose == 1;
  if (f.pose == 3) {  // hurt
    body.skin = lighter(body.skin, 0.5);
    body.shirt = lighter(body.shirt, 0.5);
  }
  return body;
}

FIGURE(monster) {
  Body body = monsterBody(f);
  body.width = 1.25;
  body.reach = f.pose == 2 ? f.pulse() : 0.15;
  drawBody(f, body);
}

FIGURE(shooter) {
  Body body = monsterBody(f);
  body.armed = true;
  drawBody(f, body);
}
}  // namespace
