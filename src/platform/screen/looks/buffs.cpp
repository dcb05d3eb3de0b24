// What shows on somebody while a buff lasts. Animation 1 is its breaking.
#include "platform/screen/looks/bursts.h"

namespace {
// The strength of a look: full while the buff lasts, falling to 0 as it breaks.
double lasting(const Figure& f) { return f.index == 1 ? 1 - f.progress : 1; }

/// Arrows that rise for a gain and sink for a loss.
void drawArrows(Figure& f, Color light, double way) {
  f.canvas.ring(f.feet, 38, 13, 2.5, f.paint(light, 0.7));
  for (int i = 0; i < 3; ++i) {
    // The three arrows are a third of a cycle apart. Each fades to nothing at both ends of its
    // way, so its jump back to the start is not seen.
    const double age = std::fmod(f.progress + i / 3.0, 1);
    // With way 1 the tip climbs from 15 to 85, with -1 it sinks from 85 to 15. The same sign turns
    // the barbs over below.
    const Point tip = f.at((i - 1) * 32, 50 + way * (age - 0.5) * 70);
    for (double x : {-8, 8})
      f.canvas.line(tip, tip + Point{x, -9 * way}, 5, f.paint(light, std::sin(age * M_PI)));
  }
}

void drawBubble(Figure& f, Color light) {
  // The filling is kept thin so that whoever is inside can still be seen; the rim carries the
  // shape.
  f.canvas.ellipse(f.at(0, 52), 56, 66, f.paint(light, 0.18 + 0.05 * f.wave()));
  f.canvas.ring(f.at(0, 52), 56, 66, 3, f.paint(lighter(light, 0.4), 0.8));
  f.canvas.glow(f.at(-24, 92), 18, 12, f.paint(Palette::white, 0.7));
}

/// Specks that circle the head.
void drawDaze(Figure& f, Color light) {
  f.canvas.ring(f.at(0, 114), 29, 10, 1.5, f.paint(light, 0.6 * lasting(f)));
  for (int i = 0; i < 3; ++i) {
    // The circle is flattened to 28 by 9, to look like a ring lying level around the head.
    const Point way = heading((f.progress + i / 3.0) * 2 * M_PI), at = f.at(way.x * 28, 114 + way.y * 9);
    // 1.257 is a fifth of a full turn, so the five rays make an even star.
    for (int ray = 0; ray < 5; ++ray)
      f.canvas.taper(at, at + heading(ray * 1.257 + 0.3) * 8, 6, 1, f.paint(light, lasting(f)));
  }
}

FIGURE(buff) { drawMotes(f, f.color(0.6, 1), lasting(f)); }
/// Under the friend who has come to help.
FIGURE(ani_effect_ef013) {
  f.canvas.ring(f.feet, 42 + 3 * f.wave(), 15 + f.wave(), 4, f.paint(Light::venom, 0.8));
  drawMotes(f, Light::gold);
}
FIGURE(ani_effect_buff001) { drawArrows(f, Light::ice, -1); }  // slowed
FIGURE(ani_effect_buff002) { drawMotes(f, Light::venom); }     // poisoned
FIGURE(ani_effect_buff003) { drawFlames(f, f.at(0, 8), {56, 64}, Light::fire); }
FIGURE(ani_effect_buff004) { drawBubble(f, Light::gold); }       // invincible
FIGURE(ani_effect_buff005) { drawArrows(f, Light::fire, 1); }    // attack
FIGURE(ani_effect_buff006) { drawArrows(f, Palette::blue, 1); }  // defence
FIGURE(ani_effect_buff007) { drawMotes(f, Light::blood); }       // rage
FIGURE(ani_effect_buff008) { drawDaze(f, Light::gold); }         // stunned
FIGURE(ani_effect_buff010) { drawBubble(f, Light::thunder); }    // throws hits back
FIGURE(ani_effect_buff011) { drawArrows(f, Light::venom, 1); }   // quickened
FIGURE(ani_effect_buff012) { drawArrows(f, Light::blood, -1); }  // armour broken
FIGURE(ani_effect_buff028) { drawDaze(f, {255, 130, 220}); }     // confused

/// Healed: crosses rise.
FIGURE(ani_eskill_eskill011) {
  // The crosses stand at -30, -10, 10 and 30. The odd ones start 30 higher, and all rise by 50.
  // The pulse governs how strongly they show.
  for (int i = 0; i < 4; ++i) {
    const Point at = f.at(i * 20 - 30, 24 + i % 2 * 30 + 50 * f.progress);
    f.glow(at, 15, {90, 240, 130}, 0.7 * f.pulse());
    for (Point arm : {Point{6, 0}, Point{0, 6}})
      f.canvas.line(at - arm, at + arm, 5, f.paint({200, 255, 210}, f.pulse()));
  }
}

/// An elite's power shield, with plates that circle it ("_1"), and its burst.
FIGURE(ani_effect_shield) {
  // A name with neither fire nor ice in it counts as thunder.
  const Color light = f.named("fire") ? Light::fire : f.named("ice") ? Light::ice : Light::thunder;
  if (f.name.ends_with("_2")) {
    drawShockwave(f, f.middle(), 130, light);
    return drawSparks(f, f.middle(), 130, light);
  }
  f.disc(f.middle(), 64, f.paint(light, 0.2 + 0.04 * f.wave()));
  f.canvas.ring(f.middle(), 64, 64, 2, f.paint(light, 0.8));
  for (int i = 0; i < 6; ++i) {
    // In one animation a plate moves a sixth of a turn, to where the next one began, so the loop
    // has no seam. A plate covers 0.55 of the 1.05 radians between two starts, which leaves gaps.
    const double angle = (f.progress + i) * M_PI / 3;
    const Point from = f.middle() + heading(angle) * 67, to = f.middle() + heading(angle + 0.55) * 67;
    // Thunder has bolts for plates, ice has even bars, and fire has tongues that widen from 1 to
    // 7.
    if (f.named("thunder"))
      drawLightning(f, from, to, light);
    else
      f.canvas.taper(from, to, f.named("ice") ? 7 : 1, 7, f.paint(lighter(light, 0.4)));
  }
}

/// Frozen.
FIGURE(ani_effect_buff013) {
  // The tall middle block is drawn last and stands in front. The side blocks lean outwards: their
  // middle is at 24 below and at 36 on top.
  for (int i : {-1, 1, 0}) {
    const double x = i * 24, top = i ? 74 : 118;
    f.canvas.polygon({f.at(x - 20, -6), f.at(x + 20, -6), f.at(x * 1.4 + 22, top - 24), f.at(x * 1.5, top),
                      f.at(x * 1.4 - 22, top - 20)},
                     Paint(Palette::white, Light::ice, 0.45 * lasting(f)));
  }
}

/// Blinded.
FIGURE(ani_effect_buff029) {
  // Four dark clouds circle the face, a quarter turn in each animation, so that each ends where
  // the next began.
  for (int i = 0; i < 4; ++i)
    f.glow(f.at(0, 86) + heading((f.progress + i) * M_PI / 2) * 12, 26, {24, 14, 40}, 0.8);
}

/// Held fast.
FIGURE(ani_effect_buff030) {
  // Three hoops, 22 apart, bob together and fade when the hold breaks.
  for (double y : {6, 28, 50})
    f.canvas.ring(f.at(0, y + 2 * f.wave()), 36, 12, 4, f.paint(Light::thunder, 0.9 * lasting(f)));
}

/// Silenced.
FIGURE(ani_effect_buff031) {
  const Point sign = f.at(0, 126 + 2 * f.wave());
  // A ring with one stroke across it. The stroke's ends are about 10 from the middle and stay
  // inside the radius of 13.
  f.canvas.ring(sign, 13, 13, 4, f.paint(Light::blood));
  f.canvas.line(sign - Point{7, 7}, sign + Point{7, 7}, 4, f.paint(Light::blood));
}
}  // namespace
