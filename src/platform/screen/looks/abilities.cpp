// What the abilities of monsters show and leave behind.
#include "platform/screen/looks/bursts.h"
#include "platform/screen/sketch.h"

namespace {
using namespace Material;
constexpr Color arcane{226, 110, 255}, healing{110, 240, 160}, danger{255, 84, 64};

SKETCH(crack) {
  const Point middle = s.at(0.5, 0.5);
  Pattern pattern(s.name);
  s.canvas.glow(middle, s.box.w * 0.4, s.box.h * 0.4, s.paint({24, 20, 20}, 0.8));
  for (int i = 0; i < 8; ++i) {
    auto along = [&](double share) {
      const Point way = heading(i * 0.785 + pattern.next(-0.25, 0.25)) * share;
      return s.at(0.5 + way.x, 0.5 + way.y);
    };
    const Point bend = along(0.24), tip = along(pattern.next(0.36, 0.5));
    s.canvas.taper(middle, bend, 6, 3.5, s.paint({36, 30, 28}));
    s.canvas.taper(bend, tip, 3.5, 0.5, s.paint({36, 30, 28}));
  }
}

// ---- bombs

/// Left by the dead.
FIGURE(ani_item_bomb001) {
  drawFlames(f, f.at(0, 16), {44, 52}, Light::fire);
  f.disc(f.at(0, 16), 16 + f.wave(), Paint({255, 236, 150}, {230, 80, 30}));
}

FIGURE(ani_item_bomb002) {
  f.canvas.line(f.at(6, 34), f.at(14, 46), 3, f.paint(wood));
  f.disc(f.at(0, 18), 19, f.inked(dark));
  f.glow(f.at(-7, 26), 8, Palette::white, 0.6);
  f.disc(f.at(0, 16), 6, f.paint(danger, 0.3 + 0.7 * f.pulse()));
  f.glow(f.at(14, 46), 9 + 3 * f.wave(), Light::gold);
}

FIGURE(ani_item_bomb003) {
  for (int i = 0; i < 7; ++i)
    f.canvas.taper(f.at(0, 18), f.at(0, 18) + heading(i * 0.9 + 0.67) * 30, 16, 1,
                   f.inked(lighter(Light::ice, 0.5)));
  f.disc(f.at(0, 18), 16, f.inked({64, 130, 206}));
  f.glow(f.at(0, 18), 13, Palette::white, 0.3 + 0.7 * f.pulse());
}

/// A ring of lamps that go out.
FIGURE(countdown) {
  constexpr int lamps = 12;
  const Color light = mix(Light::gold, danger, f.progress);
  f.disc(f.feet, 28, f.paint(Palette::night, 0.75));
  for (int i = 0; i < lamps; ++i)
    f.disc(f.feet + heading(M_PI / 2 - i * 2 * M_PI / lamps) * 20, 4,
           f.paint(light, i < lamps * f.progress ? 0.15 : 1));
  f.canvas.line(f.feet, f.feet + heading(M_PI / 2 - f.progress * 2 * M_PI) * 13, 3.5,
                f.paint(Palette::white));
}

// The first two are scaled up, three and four times.
FIGURE(ani_eskill_eskill001_1) { drawExplosion(f, f.at(0, 6), 40, Light::fire); }
FIGURE(ani_eskill_eskill002) { drawExplosion(f, f.at(0, 4), 30, Light::ice); }
FIGURE(ani_eskill_eskill004) { drawExplosion(f, f.at(0, 16), 130, {255, 84, 36}); }

/// It feels its way down, and strikes after a third of its time.
FIGURE(thunder) {
  const double struck = (f.progress - 0.3) / 0.7;
  const Point sky = f.at(20, f.size.h - 20);
  if (struck < 0)
    return drawLightning(f, sky, sky + (f.feet - sky) * (0.2 + f.progress * 2.6), Light::thunder);
  f.canvas.glow(f.feet, 110, 70, f.paint(Light::thunder, 1 - struck));
  drawSparks(f, f.feet, 110, Light::thunder);
  if (struck > 0.7) return;
  f.canvas.taper(sky, f.feet, 14, 36, f.paint(Light::thunder, 0.4 * (1 - struck)));
  for (double aside : {-6, 0, 6}) drawLightning(f, sky, f.at(aside, 0), Light::thunder);
}

// ---- what lingers

/// While it appears a thin line tells where the beam will be.
FIGURE(orb) {
  const bool appears = f.index == 2;
  const double grown = appears ? f.progress : 1 + 0.08 * f.wave();
  const Point tip{f.size.w - 10, f.feet.y};
  f.canvas.line(f.feet, tip, appears ? 2 : 22 * grown, f.paint(arcane, 0.55));
  if (!appears) f.canvas.line(f.feet, tip, 7, f.paint(lighter(arcane, 0.85)));
  f.glow(f.feet, 48 * grown, arcane, 0.9);
  f.disc(f.feet, 19 * grown, f.inked(lighter(arcane, 0.6)));
}

FIGURE(ani_eskill_venom) {
  Pattern pattern(f.name);
  f.canvas.ellipse(f.feet, 56, 46, f.paint({70, 118, 36}, 0.75));
  for (int i = 0; i < 5; ++i)
    f.canvas.ellipse(f.feet + heading(i * 1.3) * 40, 22, 15, f.paint({70, 118, 36}, 0.6));
  f.canvas.glow(f.feet, 54, 44, f.paint(Light::venom, 0.85));
  for (int i = 0; i < 5; ++i) {
    const double age = std::fmod(f.progress + i / 5.0, 1);
    f.canvas.ring(f.feet + heading(i * 2.4) * pattern.next(10, 36), 2 + 7 * age, 2 + 6 * age, 2,
                  f.paint(lighter(Light::venom, 0.6), 1 - age));
  }
}

FIGURE(ani_eskill_ice) {
  f.canvas.polygon({f.at(-64, 4), f.at(-38, -44), f.at(22, -52), f.at(64, -10), f.at(44, 42), f.at(-24, 52)},
                   Paint(Palette::white, Light::ice, 0.6));
  for (int i = 0; i < 3; ++i) {
    const Point arm = heading(i * M_PI / 3 + 0.3) * 30;
    f.canvas.line(f.feet - arm, f.feet + arm, 2.5, f.paint(Palette::white, 0.6 + 0.3 * f.wave()));
  }
}

/// The fumes around a monster that leaves venom.
FIGURE(ani_eskill_eskill003) {
  for (int i = 0; i < 6; ++i)
    f.glow(f.feet + heading((f.progress + i) * M_PI / 3) * 36, 32, darker(Light::venom, 0.2), 0.6);
}

/// A teleport: rings close on the monster (0), and open where it arrives (1).
FIGURE(ani_eskill_eskill007) {
  const double open = f.index == 0 ? 1 - f.progress : f.progress;
  f.canvas.glow(f.feet, 26 + 30 * open, 100, f.paint(arcane, 0.9));
  f.canvas.glow(f.feet, 8 + 14 * open, 80, f.paint(Palette::white));
  for (int i : {-1, 0, 1})
    f.canvas.ring(f.at(0, i * 46 * open), 12 + 46 * open, 4 + 13 * open, 3, f.paint(lighter(arcane, 0.5)));
}

/// A pillar with a green cross: it rises (0) and sinks (2).
FIGURE(statue) {
  const double height = 18 + 84 * (f.index == 0 ? f.progress : f.index == 2 ? 1 - f.progress : 1);
  const Point cross = f.at(0, height + 22 + 2 * f.wave());
  f.shadow(50);
  f.canvas.taper(f.at(0, 24), f.at(0, height - 8), 40, 26, f.inked({156, 166, 166}));
  f.canvas.box({f.feet.x - 36, f.feet.y, 72, 20}, 4, f.inked({128, 134, 140}));
  f.canvas.box({f.feet.x - 24, f.feet.y + height - 8, 48, 12}, 4, f.inked({128, 134, 140}));
  f.glow(cross, 36, healing, 0.7 + 0.2 * f.wave());
  for (Point arm : {Point{11, 0}, Point{0, 11}})
    f.canvas.line(cross - arm, cross + arm, 9, f.paint(lighter(healing, 0.7)));
}
FIGURE(ani_effect_buff027) { drawMotes(f, healing); }
}  // namespace
