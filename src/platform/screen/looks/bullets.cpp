// Shots, from the muzzle to the hit. They fly to the right; animation 0 is the flight, 1 the hit.
#include "platform/screen/looks/bursts.h"

namespace {
using namespace Material;

// Most shots ask this first, since one function draws both the flight and the hit.
bool hits(const Figure& f) { return f.index == 1; }

void drawHit(Figure& f, Color light, double blast) {
  // A blast of 0 means a shot that does not explode: it only throws sparks.
  blast > 0 ? drawExplosion(f, f.middle(), blast, light) : drawSparks(f, f.middle(), 30, light);
}

/// The player's shots are streaks.
void drawStreak(Figure& f, Color light, double length, double width) {
  if (hits(f)) return drawHit(f, light, 0);
  const Point tip = f.middle() + Point{12, 0};
  // Three layers share one tip and get shorter, thinner and brighter. At length 44 they are 44,
  // 30.8 and 15.4 long, so the streak is white in front and fades towards its tail.
  f.canvas.taper(tip - Point{length, 0}, tip, 1, width * 1.7, f.paint(light, 0.4));
  f.canvas.taper(tip - Point{length * 0.7, 0}, tip, 1, width, f.paint(light));
  f.canvas.taper(tip - Point{length * 0.35, 0}, tip, 1, width * 0.55, f.paint(Palette::white));
}

/// Those of his enemies are balls, to be dodged. Rims of black and white set them off from any ground.
void drawBall(Figure& f, Color light, double radius, double blast = 0) {
  if (hits(f)) return drawHit(f, light, blast);
  // The ball is drawn larger than the number given. For a radius of 8 the coloured disc has 11,
  // the white rim reaches 13 and the dark one 15.
  radius += 3;
  f.canvas.taper(f.middle() - Point{radius * 3, 0}, f.middle(), 1, radius * 2, f.paint(light, 0.55));
  f.glow(f.middle(), radius * (2.1 + 0.2 * f.wave()), light, 0.9);
  // From the largest disc to the smallest, so that each leaves only a rim of the one before.
  f.disc(f.middle(), radius + 4, f.paint({30, 6, 14}));
  f.disc(f.middle(), radius + 2, f.paint(Palette::white));
  f.disc(f.middle(), radius, f.paint(light));
  f.disc(f.middle() + Point{radius * 0.15, 0}, radius * 0.42, f.paint(Palette::white));
}

/// A ball with spikes: it freezes.
void drawFrostBall(Figure& f, double radius, double blast = 0) {
  // The spikes are drawn first and the ball covers their roots. For a radius of 8 they reach 25.8,
  // well beyond the rim at 15. On a hit the loop is skipped and drawBall shows the blast alone.
  for (int i = 0; i < 6 && !hits(f); ++i)
    f.canvas.taper(f.middle(), f.middle() + heading((i + f.progress) * M_PI / 3) * (radius * 1.6 + 13),
                   radius * 1.8, 1, f.inked(Palette::white));
  drawBall(f, {60, 170, 255}, radius, blast);
}

void drawRocket(Figure& f, Color hull, double scale, double blast) {
  // The hit is drawn before the scale applies, so the blast is a true size on the screen, however
  // small the rocket.
  if (hits(f)) return drawHit(f, Light::fire, blast);
  f.placed(f.middle(), 0, {scale, scale}, [&] {
    for (double puff : {0, 1, 2}) {
      // Three times in an animation each puff moves on to the place of the next one, so the smoke
      // flows without a jump. With age it drifts back from 26 to 56 and grows from 3 to 8.
      const double age = (puff + std::fmod(f.progress * 3, 1)) / 3;
      f.disc({-26 - 30 * age, 0}, 3 + 5 * age, f.paint({210, 210, 214}, 0.55 * (1 - age)));
    }
    f.canvas.taper({-34 - 3 * f.wave(), 0}, {-14, 0}, 1, 10, f.paint(Light::fire));
    f.canvas.taper({-26, 0}, {-14, 0}, 1, 5, f.paint({255, 246, 200}));
    f.canvas.polygon({{-15, -9}, {-2, 0}, {-15, 9}}, f.inked(Palette::red));
    f.canvas.taper({8, 0}, {18, 0}, 9, 2, f.inked(Palette::red));
    // The hull comes last, to cover the joints of flame, fins and nose.
    f.canvas.box({-13, -4.5, 22, 9}, 2, f.inked(hull));
  });
}

FIGURE(bullet) { drawBall(f, f.color(0.6, 1), 8); }
FIGURE(ani_bullet_bul001) { drawStreak(f, Light::gold, 44, 7); }
FIGURE(ani_bullet_bul002) { drawStreak(f, {255, 176, 80}, 22, 7); }
FIGURE(ani_bullet_bul003) { drawRocket(f, {118, 146, 90}, 1.2, 110); }
FIGURE(ani_bullet_bul006) { drawStreak(f, {110, 255, 170}, 28, 10); }
// The same look serves for the flight and for the hit.
FIGURE(ani_bullet_bul008) {
  f.glow(f.middle(), 26 + 4 * f.wave(), lighter(Light::ice, 0.6));
  drawSparks(f, f.middle(), 40, Light::ice);
}
FIGURE(ani_bullet_bul009) { drawRocket(f, {214, 222, 232}, 0.8, 44); }
/// A shell that splits.
FIGURE(ani_bullet_bul010) {
  // drawStreak would catch the hit too, but the nose below would still be drawn, and this hit has
  // a blast of its own.
  if (hits(f)) return drawHit(f, Light::gold, 50);
  drawStreak(f, Light::gold, 56, 13);
  f.canvas.taper(f.middle(), f.middle() + Point{18, 0}, 13, 4, f.inked({170, 196, 214}));
}
FIGURE(ani_bullet_bul012) { drawStreak(f, {150, 200, 255}, 70, 7); }
FIGURE(ani_bullet_bul013) { drawRocket(f, {226, 120, 50}, 0.75, 70); }
FIGURE(ani_bullet_bul021) { drawBall(f, Light::blood, 8); }
FIGURE(ani_bullet_bul022) { drawBall(f, {255, 96, 190}, 7); }
FIGURE(ani_bullet_bul023) { drawFrostBall(f, 8); }
FIGURE(ani_bullet_bul024) { drawBall(f, Light::fire, 11, 80); }
FIGURE(ani_bullet_bul026) { drawBall(f, {255, 96, 40}, 20, 110); }
FIGURE(ani_bullet_bul027) { drawFrostBall(f, 18, 100); }
FIGURE(ani_bullet_bul031) { drawBall(f, Light::venom, 11, 40); }
FIGURE(ani_bullet_bul051) { drawRocket(f, {226, 230, 236}, 0.8, 56); }  // shown 3.8 times as large
FIGURE(ani_bullet_bul056) { drawRocket(f, {110, 160, 226}, 0.9, 50); }
FIGURE(ani_bullet_bul057) { drawStreak(f, Light::ice, 84, 13); }

// Those of pets.
FIGURE(ani_bullet_pet) { drawStreak(f, f.color(0.5, 1), 30, 11); }
FIGURE(ani_bullet_pet001) { drawStreak(f, {255, 190, 120}, 34, 13); }
FIGURE(ani_bullet_pet002) { drawRocket(f, {176, 126, 88}, 1, 56); }
FIGURE(ani_bullet_pet003) { drawStreak(f, {70, 210, 220}, 22, 13); }
FIGURE(ani_bullet_pet004) {
  if (hits(f)) return drawShockwave(f, f.middle(), 36, Light::ice);
  // Two arms sweep back from one point in front. On each, a paler and thinner layer of foam lies
  // over the first.
  for (double side : {-1, 1})
    for (double foam : {0.0, 0.8})
      f.canvas.taper(f.middle() + Point{10, 0}, f.middle() + Point{-8, side * 34}, 16 - 12 * foam, 2,
                     f.paint(lighter({70, 210, 220}, foam), 0.85));
}
FIGURE(ani_bullet_pet005) {
  drawStreak(f, {255, 240, 110}, 30, 8);
  // The streak has already shown its own hit, so the bolt is only for the flight.
  if (!hits(f)) drawLightning(f, f.middle() - Point{60, 0}, f.middle(), Light::gold);
}
FIGURE(ani_bullet_pet006) {
  drawShockwave(f, f.middle(), 130, Light::gold);
  // The bolts from above stop at 0.7 of the animation, and the shockwave finishes alone.
  if (f.progress > 0.7) return;
  for (double x : {-30, 0, 30}) drawLightning(f, f.middle() + Point{x, 190}, f.middle(), Light::gold);
}
FIGURE(ani_bullet_pet007) {
  constexpr Color pink{255, 130, 180};
  if (hits(f)) return drawHit(f, pink, 0);
  f.glow(f.middle(), 22, pink, 0.6);
  // Two lobes on either side of the axis narrow to one point in front.
  for (double side : {-1, 1})
    f.canvas.taper(f.middle() + Point{-5, side * 5.5}, f.middle() + Point{11, 0}, 13, 2, f.paint(pink));
}
/// It pushes the monsters away.
FIGURE(ani_bullet_pet008) {
  for (double radius : {120, 190}) drawShockwave(f, f.feet, radius, {120, 240, 200});
}

/// The flamer's.
FIGURE(ani_bullet_bul004) {
  // On a hit the flame dies down. The pale core uses the square and goes sooner: halfway through,
  // the outer glow still has half its strength and the core a quarter.
  const double left = hits(f) ? 1 - f.progress : 1;
  for (int i = 0; i < 4; ++i) {
    const Point at = f.middle() + heading(i * 1.6 + f.progress * 2 * M_PI) * 6;
    f.glow(at, 20, Light::ownFire, 0.7 * left);
    f.glow(at, 11, {200, 240, 255}, left * left);
  }
}

/// A blade that spins and comes back.
FIGURE(ani_bullet_bul007) {
  if (hits(f)) return drawHit(f, Light::thunder, 0);
  f.canvas.ring(f.middle(), 22, 22, 6, f.paint(Light::thunder, 0.45));
  // Four blades a quarter turn apart; the minus sign makes them spin clockwise, one whole turn in
  // each animation.
  for (int i = 0; i < 4; ++i)
    f.canvas.taper(f.middle(), f.middle() + heading((i / 2.0 - f.progress * 2) * M_PI) * 21, 11, 1,
                   f.inked({220, 228, 240}));
  f.disc(f.middle(), 4, f.inked(Light::thunder));
}

/// Marks its place, then strikes.
FIGURE(ani_bullet_bul011) {
  if (hits(f)) return drawHit(f, Light::fire, 100);
  f.canvas.ellipse(f.middle(), 60, 42, f.paint(Light::blood, 0.2));
  // The outer ring stays and shows the area. The inner one shrinks from it to the middle as the
  // animation runs out, and so counts down to the strike.
  for (double part : {1.0, 1 - f.progress})
    f.canvas.ring(f.middle(), 60 * part, 42 * part, 3, f.paint(Light::blood));
}

FIGURE(ani_bullet_bul025) {
  // drawBall also draws the hit; the return after it leaves out the bolts, which belong to the
  // flight.
  drawBall(f, Light::thunder, 8);
  if (hits(f)) return;
  for (int i = 0; i < 3; ++i)
    drawLightning(f, f.middle(), f.middle() + heading(i * 2.1 + f.progress * 9) * 26, Light::thunder);
}

/// Two cuts across each other.
FIGURE(ani_bullet_bul032) {
  constexpr Color edge{130, 250, 240};
  const double left = hits(f) ? 1 - f.progress : 1;
  f.glow(f.middle(), 110, {150, 80, 255}, 0.7 * left);
  // Each cut is drawn as two halves from the middle outwards, so that it is widest where the two
  // cross and pointed at its ends. On a hit they become thinner as well as paler.
  for (Point cut : {Point{130, 110}, Point{130, -110}})
    for (int end : {-1, 1}) {
      f.canvas.taper(f.middle(), f.middle() + cut * end, 22 * left, 1, f.paint(edge, left));
      f.canvas.taper(f.middle(), f.middle() + cut * end, 8 * left, 0, f.paint(Palette::white, left));
    }
  drawSparks(f, f.middle(), 130, edge);
}

/// Burning ground. The flames are low, so that those who stand in them can be seen.
FIGURE(ani_bullet_burn) {
  const double left = hits(f) ? 1 - f.progress : 1;
  f.canvas.glow(f.middle(), 104, 70, f.paint({14, 16, 36}, 0.6 * left));
  // The patch highest on the screen comes first, so that the nearer flames overlap those behind.
  // As the fire goes out the flames sink, but they keep their width.
  for (Point aside : {Point{-20, 24}, {38, 6}, {-24, -22}})
    drawFlames(f, f.middle() + aside, {64, 36 * left}, Light::ownFire);
}

/// The black hole.
FIGURE(ani_bullet_bul052) {
  if (hits(f)) return drawShockwave(f, f.middle(), 120, Light::thunder);
  f.glow(f.middle(), 42, Light::thunder);
  // The ring closes from 36 to 18 while it grows from invisible to full white, as if drawn into
  // the hole of radius 17.
  f.canvas.ring(f.middle(), 36 - 18 * f.progress, 36 - 18 * f.progress, 2,
                f.paint(Palette::white, f.progress));
  f.disc(f.middle(), 17, f.paint({14, 8, 28}));
}

/// A pulse.
FIGURE(ani_bullet_bul055) {
  if (hits(f)) return drawShockwave(f, f.middle(), 40, Light::ice);
  // Three upright rings follow each other, the first one foremost: their half-heights are 22, 17
  // and 12, their strengths 1, 0.7 and 0.4.
  for (int i = 0; i < 3; ++i)
    f.canvas.ring(f.middle() + Point{10.0 - 12 * i, 0}, 8 - i, 22 - 5 * i, 3.5,
                  f.paint(Light::ice, 1 - 0.3 * i));
}

/// Spikes of ice that shoot out of the ground and sink back; they grow along their row.
FIGURE(ani_bullet_spine) {
  // Here the index is the place in the row and not flight or hit. Each place starts 0.035 later
  // than the one before.
  const double age = std::max(0.0, f.progress - 0.035 * f.index);
  // Two slopes make the movement: full height a seventh of the animation after the start, and
  // sinking from 0.75 on, for the whole row at once. Index 4 starts at 0.14, is fully out at about
  // 0.28 and stands 68 high.
  const double out = std::clamp(std::min(age * 7, (1 - f.progress) * 4), 0.0, 1.0), height = 52 + 4 * f.index;
  const Point ground = f.middle() - Point{0, 40};  // shots fly that high
  f.canvas.glow(ground, 44, 17, f.paint(Light::ice, 0.8 * out));
  // From the outside in, so that the tallest spike stands in front. Each step outwards takes 27
  // percent off the height.
  for (int i : {-2, 2, -1, 1, 0}) {
    const Point root = ground + Point{i * 9.0, std::abs(i) * 2.0};
    const Point tip = root + Point{i * 8.0 + (f.index % 2 ? 5 : -3), height * (1 - 0.27 * std::abs(i))} * out;
    f.canvas.taper(root, tip, 14 * out, out, f.inked(lighter(Light::ice, 0.2), out));
    f.canvas.taper(root, tip, 4 * out, out, f.paint(Palette::white, 0.8 * out));
  }
}

/// Stretched to its length, so it is the same all along.
FIGURE(ray) {
  for (double core : {0.0, 0.5, 1.0}) {
    // The layers narrow from the full width to 22 percent of it, while their opacity goes from 0.3
    // to 1. Nothing changes along the length, so stretching does not show.
    const double width = (18 + 3 * f.wave()) * (1 - 0.78 * core);
    f.canvas.box({0, (f.size.h - width) / 2, f.size.w, width}, 0,
                 f.paint(lighter({60, 190, 255}, core), 0.3 + 0.7 * core));
  }
}

/// At the muzzle.
FIGURE(flash) {
  // When the animation is over nothing is left at the muzzle.
  if (f.progress >= 1) return;
  const Color light = f.named("005") || f.named("004") ? Light::ice
                      : f.named("003")                 ? Light::fire
                                                       : Light::gold;
  // Odd and even flashes differ in length, so that rapid fire flickers. Within one animation the
  // flash shrinks to half.
  const double length = (f.index % 2 ? 38 : 48) * (1 - 0.5 * f.progress);
  f.glow(f.at(length * 0.3, 0), length * 0.75, light, 0.7);
  // The angle doubles as a flag: the two side tongues are half as long and thinner, and the
  // straight one, at exactly 0, comes last and on top.
  for (double angle : {-0.9, 0.9, 0.0})
    f.canvas.taper(f.at(4, 0), f.feet + heading(angle) * (angle ? length / 2 : length), angle ? 8 : 15, 0.5,
                   f.paint(light));
  f.canvas.taper(f.at(4, 0), f.at(length * 0.6, 0), 8, 0.5, f.paint(Palette::white));
}

/// It is thrown from the height of the muzzle, and falls to the ground.
FIGURE(shell) {
  // A throw under gravity: with index 0 the shell rises almost 5, is back at its first height
  // after 0.37 of the animation and ends 85 below it. Each further index falls 9 deeper, so the
  // shells do not land in one line.
  const Point at = f.middle() + Point{0, f.progress * (50 - (135 + 9 * f.index) * f.progress)};
  // The index also turns the shell at the start, so that several in the air do not tumble in step.
  const Point half = heading(f.index + f.progress * 2 * M_PI) * 3.5;
  f.canvas.line(at - half, at + half, 4, f.shaded(f.named("002") ? Palette::red : Palette::amber));
}
}  // namespace
