// The large enemies.
#include "platform/screen/looks/body.h"
#include "platform/screen/looks/bursts.h"

namespace {
using namespace Material;

/// A boss always comes as an elite, who is enlarged: at full size he would reach under the HUD.
#define BOSS(name)                              \
  void boss_##name(Figure& f);                  \
  FIGURE(name) {                                \
    enlarged(f, 0.75, [&] { boss_##name(f); }); \
  }                                             \
  void boss_##name(Figure& f)

/// From 0 to 1 and back: a jump takes up the first two thirds of its animation.
double flight(const Figure& f) { return std::sin(std::min(1.0, f.progress * 1.5) * M_PI); }

/// Lifts what is drawn next. The ground warns while it is in the air, and quakes when it has come down.
void leap(Figure& f, double height, Color light) {
  // Below zero until two thirds of the animation, the moment flight is back at 0, then from 0 to 1
  // while the ground quakes.
  const double quake = f.progress * 3 - 2;
  if (quake < 0) f.canvas.glow(f.feet, 220, 90, f.paint(Light::blood, 0.7 * f.progress));
  // Three rings run outwards 70 apart, fading as they go. At a progress of 5/6 the quake is 0.5
  // and they reach 190, 120 and 50.
  for (double reach : {380 * quake, 380 * quake - 70, 380 * quake - 140})
    if (reach > 0) f.canvas.ring(f.feet, reach, reach * 0.55, 12, f.paint(light, 1.1 - reach / 380));
  // The feet stay raised for the caller. The warning and the rings come before this line because
  // they belong on the ground, and so must a shadow that is to stay there.
  f.feet.y += height * flight(f);
}

/// Arrows on the ground, the way it will run.
void drawCourse(Figure& f) {
  // The arrows appear one after another: the first at once, the second after a quarter and the
  // third after half of the animation.
  for (int i = 0; i < 3 && i < f.progress * 4; ++i)
    for (int side : {-1, 1})
      f.canvas.taper(f.ahead(170 + i * 55, 0, 0), f.ahead(135 + i * 55, side * 55, 0), 14, 5,
                     f.paint(Light::blood, 0.85));
}

void drawDust(Figure& f) {
  for (int i = 0; i < 8; ++i) {
    // Eight puffs, each an eighth of a cycle behind the last, go through three whole cycles, so
    // the trail joins up when the animation repeats. A puff drifts from 40 to 170 behind the body
    // while it grows and fades.
    const double age = std::fmod(f.progress * 3 + i / 8.0, 1);
    f.disc(f.ahead(-40 - 130 * age, i % 2 ? 28 : -28, 8 + 26 * age), 12 + 20 * age,
           f.paint({226, 208, 172}, 0.75 * (1 - age)));
  }
}

/// A walking machine; it jumps in pose 4.
BOSS(boss) {
  constexpr Color shell{96, 128, 168}, core{255, 150, 70};
  const Gait gait = gaitOf(f);
  const double turn = f.faces.x;
  // Drawn before the leap lifts the feet, so the shadow stays on the ground.
  f.shadow(80);
  if (f.pose == 4) leap(f, 110, Light::ice);
  for (int side : {-1, 1}) {
    const Point foot =
        f.at(side * 42 + turn * side * gait.stride * 16, 10 + std::max(0.0, side * gait.stride) * 14);
    const Point knee = foot + Point{side * 10 + turn * 10, 38};
    // The jets under the feet follow the flight: 90 long at the top of the jump, and gone on
    // landing.
    if (f.pose == 4) f.canvas.taper(foot, foot - Point{0, 90 * flight(f)}, 26, 1, f.paint(Light::ice, 0.8));
    f.canvas.line(f.at(side * 28, 80), knee, 20, f.inked(dark));
    f.canvas.taper(knee, foot, 30, 22, f.inked(shell));
    f.canvas.box({foot.x - 26 + turn * 8, foot.y - 12, 52, 20}, 8, f.inked(metal));
    f.canvas.line(f.at(side * 34 - turn * 12, 160), f.at(side * 40 - turn * 12, 204), 14, f.inked(dark));
  }
  // The legs are finished, so from here on only the hull and the arms sway and recoil.
  f.feet = f.ahead(-10 * gait.recoil, 0, 2 * f.wave());
  f.canvas.polygon(
      {f.at(-36, 70), f.at(36, 70), f.at(66, 140), f.at(52, 172), f.at(-52, 172), f.at(-66, 140)},
      f.inked(shell));
  f.canvas.box({f.feet.x + turn * 12 - 27, f.feet.y + 152, 54, 44}, 16, f.inked(lighter(shell, 0.25)));
  // The back shows three dark slots; the glowing core and the red visor are seen only from the
  // front.
  if (f.facesAway()) {
    for (double y : {104, 118, 132}) f.canvas.line(f.at(-24, y), f.at(24, y), 7, f.paint(dark));
  } else {
    f.disc(f.at(turn * 16, 116), 21, f.inked(dark));
    f.glow(f.at(turn * 16, 116), 34, core, 0.8 + 0.2 * f.wave());
    f.disc(f.at(turn * 16, 116), 9, f.paint(lighter(core, 0.7)));
    f.canvas.line(f.at(turn * 18 - 13, 175), f.at(turn * 18 + 13, 175), 9, f.inked(Light::blood));
  }
  for (int side : {-1, 1}) {
    // The arms come last, over the hull. A full reach drives the fists from 18 to 54 along the
    // facing.
    const Point elbow = f.at(side * 84, 112), fist = elbow + Point{0, -26} + f.faces * (18 + 36 * gait.reach);
    f.canvas.line(f.at(side * 70, 150), elbow, 18, f.inked(dark));
    f.canvas.taper(elbow, fist, 26, 38, f.inked(shell));
    f.disc(fist, 12, f.inked(dark));
    f.canvas.box({f.feet.x + side * 72 - 26, f.feet.y + 136, 52, 40}, 14, f.inked(Palette::amber));
  }
}

/// Paws the ground (4), charges (5), crashes (6) and leaps (7).
BOSS(ani_chara_monboss001) {
  // gaitOf knows no charge, so poses 4 and 5 replace its answer. Six times pi makes three whole
  // strides in one animation. Pawing leans further and further back; charging holds the reach at
  // 1, with the head low and the jaw open.
  Gait gait = gaitOf(f);
  if (f.pose == 4) gait = {.stride = 0.5 * std::sin(f.progress * 6 * M_PI), .recoil = f.progress};
  if (f.pose == 5) gait = {.stride = std::sin(f.progress * 6 * M_PI), .reach = 1};
  if (f.pose == 4) drawCourse(f);
  if (f.pose == 5) drawDust(f);
  if (f.pose == 7) leap(f, 100, Light::fire);
  // It scales about the feet as leap has left them, so the beast grows by 2.3 but the height of
  // its jump does not. Course and dust are drawn before it, at the outer scale.
  enlarged(f, 2.3, [&] {
    drawBeast(
        f, {.fur = {140, 104, 92}, .belly = 23, .spikes = Color{226, 214, 186}, .tusks = true, .horn = true},
        gait);
  });
  // The crash bursts 120 ahead of the feet, over the beast.
  if (f.pose != 6) return;
  drawShockwave(f, f.ahead(120, 0, 50), 130, Light::gold);
  drawSparks(f, f.ahead(120, 0, 50), 130, Light::gold);
}

/// The assassin, who flashes away in pose 4.
BOSS(ani_chara_monboss002) {
  // He is gone at a progress of 0.625, and the rest of the animation belongs to the beam of light.
  const double gone = f.pose == 4 ? std::min(1.0, f.progress * 1.6) : 0;
  if (gone > 0) f.canvas.glow(f.at(0, 110), 70, 170, f.paint({130, 250, 240}, gone));
  // The comparison is exact because min returns 1.0 itself. Returning here also means that the
  // body is never drawn with a width of zero. The beam thins from 12.75 to 1.5.
  if (gone == 1)
    return f.canvas.line(f.feet, f.at(0, 230), 30 * (1.05 - f.progress), f.paint(Palette::white));
  // Only the width shrinks, slowly at first: half gone, it is still 1.275 of the full 1.7.
  const Point scales{1.7 * (1 - gone * gone), 1.7};
  // The offset keeps the feet in place, as enlarged does, but with a scale of its own for each
  // direction.
  f.placed({f.feet.x * (1 - scales.x), f.feet.y * (1 - scales.y)}, 0, scales, [&] {
    drawBody(f,
             {.skin = {40, 36, 58},
              .shirt = {66, 56, 112},
              .hat = {88, 66, 150},
              .head = Head::Hood,
              .eyes = {120, 255, 240},
              .blade = Color{130, 250, 240},
              .cape = Color{190, 48, 84}},
             gaitOf(f));
  });
}

/// The king of scorpions; venom gathers at its sting in pose 4.
BOSS(ani_chara_monboss004) {
  constexpr Color shell{176, 84, 52};
  const Gait gait = gaitOf(f);
  // Six joints follow an arc that rises behind the body and curls forward over it. At rest the
  // last joint bends by 2.52 and ends about 77 behind and 174 up; a full reach brings it to about
  // 55 behind and 187 up.
  auto tail = [&] {
    Point last = f.ahead(-44, 0, 44);
    for (int i = 1; i <= 6; ++i) {
      const double bend = i * (0.42 + 0.07 * gait.reach) + 0.04 * f.wave();
      const Point next = f.ahead(-44 - 56 * std::sin(bend), 0, 44 + 72 * (1 - std::cos(bend)));
      // exchange hands over the old end and stores the new one, so each joint starts where the
      // last one stopped. It also starts 4 wider than that one ended, which makes the tail knotty.
      f.canvas.taper(std::exchange(last, next), next, 32 - 2 * i, 26 - 2 * i,
                     f.inked(darker(shell, i % 2 * 0.15)));
    }
    f.canvas.taper(last, last + Point{f.faces.x * 38, -22}, 22, 1, f.inked({170, 230, 90}));
    if (f.pose != 4) return;
    // While venom gathers, the glow grows from 30 to 100 and the drop from 8 to 30.
    f.glow(last, 30 + 70 * f.progress, Light::venom);
    f.disc(last, 8 + 22 * f.progress, f.inked(lighter(Light::venom, 0.4)));
  };
  auto claws = [&] {
    for (int side : {1, -1}) {
      const Point hand = f.ahead(72 + 30 * gait.reach, side * 58, 40);
      f.canvas.line(f.ahead(30, side * 26, 44), hand, 15, f.inked(darker(shell, 0.2)));
      // The two fingers close as the claw reaches out: their tips go from 40 to 12 apart.
      for (int finger : {-1, 1})
        f.canvas.taper(hand, f.ahead(116 + 30 * gait.reach, side * 50 + finger * (20 - 14 * gait.reach), 38),
                       28, 3, f.inked(shell));
    }
  };
  f.shadow(120);
  // Marks the ground in front, up to 270 ahead, and grows stronger from 0.15 to 0.45 as the pose
  // goes on.
  if (f.pose == 4)
    f.canvas.polygon({f.feet, f.ahead(200, -190, 0), f.ahead(270, 0, 0), f.ahead(200, 190, 0)},
                     f.paint(Light::venom, 0.15 + 0.3 * f.progress));
  // Tail and claws change places around the body with the facing, as head and tail do in
  // drawBeast.
  f.facesAway() ? claws() : tail();
  enlarged(f, 2, [&] { drawSpider(f, shell, shell, gait); });
  f.facesAway() ? tail() : claws();
}

/// The warlord.
BOSS(ani_chara_monboss005) {
  // He carries a gun, so drawBody turns the reach of his attack poses into recoil. Together with
  // BOSS his scale comes to about 1.31.
  enlarged(f, 1.75, [&] {
    drawBody(f,
             {.skin = {196, 150, 120},
              .shirt = {92, 84, 78},
              .hat = {198, 158, 70},
              .head = Head::Horns,
              .eyes = {255, 70, 50},
              .width = 1.45,
              .gun = Gun::Minigun,
              .armor = Color{198, 158, 70},
              .cape = Color{150, 36, 40}},
             gaitOf(f));
  });
}

FIGURE(plane) {
  Color shell = mix(metal, f.color(0.4, 0.55), 0.4);
  for (int side : {-1, 1})
    f.canvas.taper(f.at(side * 50, 50), f.at(side * 96, 112), 44, 10, f.inked(Palette::red));
  // The barrels end at the bones, wherever the animation has moved them, and a bone that is not
  // found gets none. Wings and hull come later and cover the upper ends.
  for (std::string_view bone : {"sight1", "sight2", "sight3", "sight4", "sight5", "sight6"})
    if (auto muzzle = f.bone(bone)) f.canvas.line(*muzzle + Point{0, 64}, *muzzle, 12, f.inked(dark));
  for (int side : {-1, 1})
    f.canvas.polygon({f.at(0, 64), f.at(side * 222, 26), f.at(side * 190, -30), f.at(0, -48)},
                     f.inked(darker(shell, 0.2)));
  f.canvas.ellipse(f.at(0, 24), 120, 66, f.inked(shell));
  f.canvas.ellipse(f.at(0, 40), 56, 30, f.inked({120, 180, 206}));
  f.canvas.ellipse(f.at(-18, 52), 22, 8, f.paint(Palette::white, 0.5));
  // The square of i bends the row of lights along the lower edge of the hull: -20 in the middle,
  // -8 at the ends. Adding i to the phase makes the light run along the row, in two whole beats an
  // animation.
  for (int i = -2; i <= 2; ++i)
    f.glow(f.at(i * 34, i * i * 3 - 20), 11, {255, 110, 70},
           0.65 + 0.35 * std::sin(f.progress * 4 * M_PI + i));
  for (int side : {-1, 1}) {
    f.canvas.ellipse(f.at(side * 176, 30), 34, 30, f.inked(darker(shell, 0.1)));
    f.canvas.glow(f.at(side * 176, -8), 26, 34 + 6 * f.wave(), f.paint({120, 200, 255}, 0.8));
  }
}
}  // namespace
