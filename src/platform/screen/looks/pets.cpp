// Those that fly beside their owner.
#include "platform/screen/posing.h"
#include "platform/screen/sketch.h"

namespace {
using namespace Material;

/// A round body between two wings. Gives its middle.
Point drawFlier(Figure& f, Color color, Color wings) {
  // While the wing track runs from 0 to 1, the sine makes three full beats and ends where it
  // began, so the loop shows no jump. A strike belongs to animations above 0; at rest it is 0,
  // which also leaves out the lunge and the glow below.
  const double strike = f.index > 0 ? f.pulse() : 0, flap = std::sin(f.progressOf("wings_01") * 6 * M_PI) * 9;
  const Point middle = f.at(-8 * strike, 50 + 4 * f.wave());
  f.shadow(22);
  // The flier faces left, so the flash sits 34 before its middle. Both its presence and its size
  // follow the pulse, and animation 4 gets nearly twice the radius.
  if (strike > 0) f.glow(middle + Point{-34, 0}, (f.index == 4 ? 44 : 24) * strike, lighter(color, 0.5));
  // The wings come before the body, which hides their roots. Only the tips take the flap: the
  // front pair ends at x -2 and 7, the back pair at 30 and 39, with the second feather of a pair 8
  // lower.
  for (double back : {-4, 12})
    for (int feather = 0; feather < 2; ++feather)
      f.canvas.taper(middle + Point{back, 12},
                     middle + Point{back * 2 + 6 + feather * 9, 36 - feather * 8 + flap}, 6, 10,
                     f.inked(wings));
  for (double x : {-9, 10}) f.disc(middle + Point{x, -19}, 5, f.inked(darker(color, 0.25)));
  f.canvas.ellipse(middle, 24, 20, f.inked(color));
  // In the last tenth of the eye track the lids close to a fifth, so a white of 5.5 shrinks to
  // 1.1.
  const double blink = f.progressOf("eyes_01") > 0.9 ? 0.2 : 1;
  for (double x : {-16, -4}) {
    f.canvas.ellipse(middle + Point{x, 6}, 4.5, 5.5 * blink, f.paint(Palette::white));
    f.canvas.ellipse(middle + Point{x - 1, 6}, 2.6, 3.6 * blink, f.paint(dark));
  }
  return middle;
}

// Gives the snout instead of the middle, so that a caller can hang tusks on it and have them
// follow the bob and the lunge.
Point drawPig(Figure& f, Color color) {
  const Point middle = drawFlier(f, color, {244, 244, 250}), snout = middle + Point{-17, -6};
  f.canvas.taper(middle + Point{5, 14}, middle + Point{9, 24}, 10, 2, f.inked(darker(color, 0.15)));
  f.canvas.ellipse(snout, 9, 6.5, f.inked({240, 150, 156}));
  for (double x : {-3, 3}) f.disc(snout + Point{x, 0}, 1.6, f.paint(dark));
  return snout;
}

// Shared by the heads on the gauge and the flying figures, so that a pet has the same colour in
// both.
constexpr Color boar{156, 110, 78}, piglet{250, 186, 190}, turtle{130, 196, 116}, bird{250, 208, 72};

/// A pet's head, on its gauge.
SKETCH(pet) {
  // Looks for the number anywhere in the name. The chain below takes the first that fits, and a
  // name with none of them gets a colour of its own.
  auto is = [&s](std::string_view number) { return containsAny(s.name, {number}); };
  const Color fur = is("001")   ? boar
                    : is("002") ? piglet
                    : is("003") ? turtle
                    : is("004") ? bird
                                : s.own(0.4, 0.85);
  const bool isPig = is("001") || is("002"), isTurtle = is("003"), isBird = is("004");
  // Ears, shell and crest are drawn before the head, which then covers their inner parts.
  if (isPig)
    for (double x : {0.26, 0.74}) s.disc(s.at(x, 0.76), s.length(0.14), s.inked(darker(fur, 0.2)));
  if (isTurtle) {
    s.disc(s.at(0.5, 0.52), s.length(0.46), s.inked(metal));
    for (Point plate : {Point{0.22, 0.72}, {0.5, 0.85}, {0.78, 0.72}})
      s.disc(s.at(plate.x, plate.y), s.length(0.08), s.inked(lighter(metal, 0.4)));
  }
  if (isBird)
    for (double x : {0.32, 0.5, 0.68})
      s.canvas.taper(s.at(0.5, 0.72), s.at(x, 0.97), s.length(0.16), s.length(0.04), s.inked({244, 96, 60}));
  // A turtle's head is smaller and lower. Its top is at 0.4 + 0.32 = 0.72, which leaves the shell
  // and the plate at 0.85 in view above it.
  s.disc(s.at(0.5, isTurtle ? 0.4 : 0.46), s.length(isTurtle ? 0.32 : 0.38), s.inked(fur));
  for (double x : {0.36, 0.64}) s.disc(s.at(x, isTurtle ? 0.48 : 0.54), s.length(0.06), s.paint(dark));
  // A bird is finished here: the beak takes the place of the snout or mouth below.
  if (isBird)
    return s.canvas.polygon({s.at(0.37, 0.42), s.at(0.63, 0.42), s.at(0.5, 0.2)}, s.inked({244, 128, 52}));
  s.canvas.ellipse(s.at(0.5, isTurtle ? 0.28 : 0.34), s.length(0.14), s.length(isPig ? 0.1 : 0.05),
                   s.paint(isPig ? Color{230, 130, 140} : darker(fur, 0.4)));
}

FIGURE(pet) { drawFlier(f, f.color(0.4, 0.85), f.color(0.15, 1)); }

FIGURE(ani_pet_pet001) {
  const Point snout = drawPig(f, boar);
  // The tusks spread outwards as they rise: the one at -10 ends at -13, the one at 11 at 14.3.
  for (double x : {-10, 11})
    f.canvas.taper(snout + Point{x, -4}, snout + Point{x * 1.3, 7}, 5, 1, f.inked({244, 238, 216}));
}

FIGURE(ani_pet_pet002) { drawPig(f, piglet); }

/// No pet, but a monster: a black boar on the wings of a bat.
FIGURE(ani_pet_wild001) {
  constexpr Color hide{72, 60, 84}, skin{150, 36, 56}, ivory{236, 230, 208};
  // Repeats the pose of drawFlier, since this body and its wings have other shapes, but beats the
  // wings by the progress of the whole animation.
  const double strike = f.index > 0 ? f.pulse() : 0, flap = std::sin(f.progress * 6 * M_PI) * 10;
  const Point middle = f.at(-8 * strike, 50 + 4 * f.wave()), snout = middle + Point{-25, -7};
  f.shadow(30);
  // The negative side mirrors the front wing and makes it smaller. Two triangles share the edge
  // from root to claw; the claw and the outer tip move with the flap, while the root and the inner
  // tip stay.
  for (double side : {-0.6, 1.0}) {
    const Point root = middle + Point{6, 10}, claw = root + Point{side * 22, 34 + flap};
    for (Point tip : {Point{side * 54, 22 + flap}, {side * 40, 2}})
      f.canvas.polygon({root, claw, root + tip}, f.inked(skin));
  }
  // Bristles that lean back: those at -10, 0 and 10 end at -11, 4 and 19. The body drawn next
  // covers their roots.
  for (double x : {-10, 0, 10})
    f.canvas.taper(middle + Point{x, 12}, middle + Point{x * 1.5 + 4, 32}, 10, 1, f.inked(darker(hide, 0.3)));
  f.canvas.ellipse(middle, 28, 22, f.inked(hide));
  f.canvas.ellipse(snout, 10, 8, f.inked(lighter(hide, 0.25)));
  for (double x : {-9, 11})
    f.canvas.taper(snout + Point{x, -6}, snout + Point{x * 1.5 - 3, 14}, 7, 1, f.inked(ivory));
  for (double x : {-20, -5}) {
    f.glow(middle + Point{x, 7}, 9, {255, 60, 40});
    f.disc(middle + Point{x, 7}, 3, f.paint({255, 210, 120}));
  }
}

FIGURE(ani_pet_pet003) {
  // The shell sits 14 behind the middle and is drawn over the finished flier, so it hides the back
  // and leaves the face in view.
  const Point shell = drawFlier(f, turtle, {200, 226, 240}) + Point{14, 2};
  f.canvas.ellipse(shell, 15, 20, f.inked(metal));
  for (Point plate : {Point{-3, 9}, {5, 0}, {-3, -9}}) f.disc(shell + plate, 4, f.inked(lighter(metal, 0.4)));
}

FIGURE(ani_pet_pet004) {
  const Point middle = drawFlier(f, bird, {90, 160, 240});
  f.canvas.taper(middle + Point{-16, -4}, middle + Point{-34, -7}, 10, 1, f.inked({244, 128, 52}));
  f.canvas.taper(middle + Point{-10, 18}, middle + Point{-15, 31}, 7, 1, f.inked({244, 96, 60}));
  // The tail has the colour of the wings passed above; change both together.
  f.canvas.taper(middle + Point{22, -4}, middle + Point{40, -12}, 10, 2, f.inked({90, 160, 240}));
}
}  // namespace
