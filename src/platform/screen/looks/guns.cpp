// Guns, in the hand and by themselves.
#include <cstdlib>

#include "platform/screen/looks/body.h"
#include "platform/screen/sketch.h"

using namespace Material;

// Turns the number in a gun's name into a Gun and draws that gun from a few plain shapes. The
// drawing uses its own units, with the muzzle towards positive x and the holding hand near 0, 0,
// so a caller places and scales it first. The figure and the icon at the end do just that, both
// going through gunNamed and then drawGun.
Gun gunNamed(std::string_view armature) {
  const size_t digits = armature.find_first_of("0123456789");
  // Reads at most three characters from the first digit on, which keeps atoi far from overflow; it
  // stops at the first non-digit, so "gun_12_a" gives 12. A name without digits counts as 1.
  const int number = digits == armature.npos ? 1 : std::atoi(std::string(armature.substr(digits, 3)).c_str());
  // Numbers beyond either end become the nearest gun, so the cast can't yield a value outside
  // Rifle to Minigun.
  return static_cast<Gun>(std::clamp(number, static_cast<int>(Gun::Rifle), static_cast<int>(Gun::Minigun)));
}

// Boxes are x, y, width, height, with x and y at the lower left. Order matters within a case:
// later parts hide the inner ends of earlier ones.
void drawGun(Drawing& f, Gun gun) {
  auto part = [&](Rect box, Color color) { f.canvas.box(box, 2.5, f.inked(color)); };
  switch (gun) {
    case Gun::None:
      return;
    case Gun::Rifle:
      part({-14, -6, 16, 9}, wood);
      part({11, -14, 6, 12}, dark);
      part({26, -2, 20, 4}, dark);
      part({8, 3, 12, 5}, dark);
      // The body spans x -1 to 30 and comes last, to cover where the stock, which ends at 2, and
      // the barrel, which starts at 26, run into it.
      return part({-1, -4, 31, 8}, metal);
    case Gun::Shotgun:
      f.canvas.taper({-12, -4}, {6, -1}, 11, 7, f.inked(wood));
      part({6, 0, 40, 4}, metal);
      part({6, -4, 40, 4}, metal);
      return part({16, -8, 16, 6}, wood);
    case Gun::Launcher:
      f.canvas.taper({38, 0}, {50, 0}, 13, 3, f.inked(Palette::red));
      part({-18, -7, 54, 14}, {98, 124, 76});
      part({30, -9, 8, 18}, dark);
      return part({4, -7, 5, 14}, Palette::amber);
    case Gun::Flamer:
      f.canvas.line({4, -10}, {20, -10}, 11, f.inked({224, 84, 52}));
      part({-8, -4, 42, 8}, dark);
      f.canvas.polygon({{32, -4}, {46, -7}, {46, 7}, {32, 4}}, f.inked({206, 160, 84}));
      return f.glow({48, 0}, 7, {110, 190, 255});
    case Gun::Laser:
      f.canvas.taper({-6, 0}, {44, 0}, 15, 6, f.inked({226, 234, 244}));
      for (double x : {16, 24, 32}) part({x, -7, 3, 14}, {80, 220, 255});
      return f.glow({46, 0}, 9, {110, 230, 255});
    case Gun::Spiker:
      f.canvas.taper({30, 0}, {48, 0}, 14, 1, f.inked({226, 214, 186}));
      part({-10, -8, 40, 16}, {150, 108, 70});
      return part({20, -9, 6, 18}, dark);
    case Gun::Bouncer:
      part({-8, -4, 54, 8}, {72, 150, 132});
      f.disc({14, -2}, 10, f.inked(dark));
      return f.disc({14, -2}, 5, f.paint({130, 255, 170}));
    case Gun::Blades:
      f.disc({34, 0}, 12, f.inked({214, 224, 236}));
      return part({-10, -4, 47, 8}, {138, 92, 186});
    case Gun::Seeker:
      for (double y : {-5, 5}) f.canvas.taper({36, y}, {46, y}, 7, 2, f.inked(Palette::red));
      part({-8, -10, 44, 20}, {84, 110, 150});
      return part({0, -2, 26, 4}, Palette::amber);
    case Gun::Sniper:
      f.canvas.taper({-16, -4}, {4, -1}, 12, 7, f.inked({70, 92, 124}));
      part({20, -1.5, 28, 3}, dark);
      part({2, -4, 24, 7}, {176, 196, 222});
      part({4, 4, 18, 6}, dark);
      return f.glow({23, 7}, 5, {130, 214, 255});
    case Gun::Grenadier:
      part({-12, -5, 18, 8}, wood);
      part({18, -5, 27, 11}, {206, 108, 50});
      part({4, -11, 18, 19}, dark);
      return part({7, -4, 12, 4}, Palette::amber);
    case Gun::Splitter:
      // The three barrels fan out from one point at x 24, which the body, reaching to 28, then
      // covers.
      for (double y : {-7, 7, 0}) f.canvas.line({24, 0}, {44, y}, 4, f.inked(metal));
      part({-10, -6, 38, 12}, {214, 170, 60});
      return part({4, -14, 7, 10}, dark);
    case Gun::Minigun:
      // Barrels 4 high at -6, -2 and 2 touch without a gap and fill the height from -6 to 6.
      for (double y : {-6, -2, 2}) part({16, y, 31, 4}, metal);
      part({38, -8, 4, 16}, dark);
      part({0, -17, 14, 11}, Palette::amber);
      return part({-10, -8, 30, 16}, dark);
  }
}

namespace {
FIGURE(gun) {
  f.placed(f.at(14, 0), 0, {1.7, 1.7}, [&] { drawGun(f, gunNamed(f.name)); });
}

/// An icon; the picture's number tells which.
SKETCH(gun) {
  // Makes 62 gun units one length of the box; the rifle, from -14 to 46, takes 60 of them.
  const double scale = s.length(1) / 62;
  s.placed(s.at(0.5, 0.5), 0.5, {scale, scale}, [&] {
    // Moves the rifle's middle, x 16, to the origin, so the outer placement turns the gun about
    // its middle and not about the hand.
    s.placed({-16, 1}, 0, {1, 1}, [&] { drawGun(s, gunNamed(s.name)); });
  });
}
}  // namespace
