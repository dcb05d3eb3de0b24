// The monsters that come in waves.
#include "platform/screen/looks/body.h"

namespace {
using namespace Material;
// Gives each monster its looks and leaves most of the drawing to shared bodies: drawBody for those
// on two legs, drawBeast and drawSpider for the others. Each passes gaitOf(f), which carries the
// pose of the current frame. Two helpers hold what the infected and the raiders have in common, so
// a change there alters several monsters at once. The turret alone is put together here, shape by
// shape.
constexpr Color redEyes{255, 70, 50}, yellowEyes{255, 224, 80};

// Only flesh and shirt vary. The fields are named, and C++ wants such names in the order in which
// the struct declares them, so a new one can't go just anywhere; those left out keep their
// defaults.
void drawInfected(Figure& f, Color flesh, Color shirt) {
  drawBody(f,
           {.skin = flesh,
            .shirt = shirt,
            .trousers = {88, 76, 66},
            .hat = {206, 120, 130},
            .head = Head::Bald,
            .eyes = redEyes,
            .width = 1.15,
            .claws = true},
           gaitOf(f));
}

// Mixes the figure's own colour half and half with a fixed green, so the flesh varies but keeps a
// sickly tint.
FIGURE(monster) { drawInfected(f, mix({136, 170, 104}, f.color(0.5, 0.7), 0.5), f.color(0.35, 0.5)); }
FIGURE(ani_chara_mon001) { drawInfected(f, {136, 178, 100}, {118, 100, 140}); }

/// The runner.
FIGURE(ani_chara_mon001_2) {
  drawBody(f,
           {.skin = {220, 128, 104},
            .shirt = {84, 60, 62},
            .hat = {250, 150, 50},
            .head = Head::Spikes,
            .eyes = yellowEyes,
            .width = 0.9,
            .claws = true},
           gaitOf(f));
}

/// In heavy armour.
FIGURE(ani_chara_mon002) {
  drawBody(f,
           {.skin = metal,
            .shirt = {74, 80, 96},
            .hat = {140, 150, 168},
            .head = Head::Visor,
            .eyes = redEyes,
            .width = 1.7,
            .armor = Color{156, 166, 184}},
           gaitOf(f));
}

/// The coward.
FIGURE(ani_chara_mon003) {
  // A factor below 1 shrinks: this one is drawn at 85 percent of the usual size.
  enlarged(f, 0.85, [&] {
    drawBody(f,
             {.skin = {58, 50, 44},
              .shirt = {186, 156, 70},
              .hat = {214, 182, 76},
              .head = Head::Hood,
              .eyes = {255, 250, 220},
              .claws = true,
              .pack = wood},
             gaitOf(f));
  });
}

/// The swordsman.
FIGURE(ani_chara_mon003_2) {
  drawBody(f,
           {.skin = {176, 184, 160},
            .shirt = {56, 58, 74},
            .trousers = {140, 52, 52},
            .hat = {220, 56, 52},
            .head = Head::Band,
            .eyes = redEyes,
            .blade = Color{226, 234, 244}},
           gaitOf(f));
}

FIGURE(ani_chara_mon004) { drawBeast(f, {.fur = {156, 104, 84}, .spikes = Color{206, 70, 70}}, gaitOf(f)); }

/// The avenger.
FIGURE(ani_chara_mon005) {
  drawBody(f,
           {.skin = {158, 124, 196},
            .shirt = {70, 48, 96},
            .hat = {84, 56, 120},
            .head = Head::Horns,
            .eyes = {130, 255, 160},
            .width = 1.3,
            .claws = true,
            .cape = Color{60, 40, 76}},
           gaitOf(f));
}

FIGURE(ani_chara_mon006) { drawSpider(f, {88, 64, 66}, {240, 104, 44}, gaitOf(f)); }
FIGURE(ani_chara_mon006_2) { drawSpider(f, {84, 116, 160}, {130, 208, 244}, gaitOf(f)); }

/// The rat.
FIGURE(ani_chara_mon020) {
  // The body is the same beast as a larger monster's, and the scale of 0.55 is what makes it
  // small.
  enlarged(f, 0.55, [&] {
    drawBeast(f, {.fur = {140, 136, 140}, .belly = 19, .roundEars = true}, gaitOf(f));
  });
}

// The hat is derived from the shirt, a little darker, so one colour sets the outfit. The gun
// affects the build too: a shotgun makes the raider 1.35 wide, any other gun 1.
void drawRaider(Figure& f, Color shirt, Gun gun, Head head) {
  drawBody(f,
           {.skin = {172, 180, 132},
            .shirt = shirt,
            .hat = darker(shirt, 0.15),
            .head = head,
            .eyes = redEyes,
            .width = gun == Gun::Shotgun ? 1.35 : 1,
            .gun = gun},
           gaitOf(f));
}

FIGURE(shooter) { drawRaider(f, f.color(0.55, 0.65), Gun::Rifle, Head::Band); }
FIGURE(ani_chara_monfar001) { drawRaider(f, {186, 66, 58}, Gun::Rifle, Head::Band); }
FIGURE(ani_chara_monfar001_2) { drawRaider(f, {214, 132, 52}, Gun::Shotgun, Head::Spikes); }

/// Shoots frost.
FIGURE(ani_chara_monfar002) {
  drawBody(f,
           {.skin = {36, 56, 92},
            .shirt = {126, 182, 220},
            .hat = {206, 232, 246},
            .head = Head::Hood,
            .eyes = {120, 240, 255},
            .gun = Gun::Laser,
            .cape = Color{92, 146, 200}},
           gaitOf(f));
}

/// A turret on tracks.
FIGURE(ani_chara_monfar003) {
  const Gait gait = gaitOf(f);
  // The stride lifts the dome, and the aerial, slit, eye and barrel are placed from this point, so
  // they bob together while the tracks stay on the ground.
  const Point dome = f.at(0, 56 + gait.stride);
  auto barrel = [&] {
    // The barrel draws back as reach grows: the muzzle is 48 from the dome at reach 0 and 38 at
    // reach 1.
    const Point muzzle = dome + f.faces * (48 - 10 * gait.reach);
    f.canvas.line(dome + f.faces * 18, muzzle, 11, f.inked(metal));
    f.disc(muzzle, 7.5, f.inked(dark));
  };
  f.shadow(52);
  f.canvas.box({f.feet.x - 38, f.feet.y, 76, 24}, 12, f.inked(dark));
  // Here the same stride shifts the wheels sideways, which makes the tracks seem to roll.
  for (double x : {-25, -8, 8, 25}) f.disc(f.at(x + gait.stride, 12), 6, f.inked(metal));
  // Seen from behind, the barrel is on the far side, so it has to be drawn before the dome that
  // covers it.
  if (f.facesAway()) barrel();
  // The aerial's foot, 20 above the dome's point, disappears under the dome, whose top is at 26.
  f.canvas.line(dome + Point{14, 20}, dome + Point{19, 44}, 2, f.inked(metal));
  f.disc(dome + Point{19, 44}, 3, f.inked(redEyes));
  // With no stride the dome's lower edge is at 56 - 32 = 24, exactly on top of the tracks.
  f.canvas.box({dome.x - 28, dome.y - 32, 56, 58}, 20, f.inked({222, 176, 66}));
  // From behind there is no slit or eye to show, and the barrel is already drawn.
  if (f.facesAway()) return;
  f.canvas.line(dome + Point{f.faces.x * 8 - 11, 13}, dome + Point{f.faces.x * 8 + 11, 13}, 10,
                f.paint(dark));
  // The eye wanders along the slit: a wave of 1 moves it 8 from the middle, short of the slit's
  // end at 11.
  f.glow(dome + Point{f.faces.x * 8 + 8 * f.wave(), 13}, 9, redEyes);
  // Facing the viewer, the barrel comes last so that it passes in front of the dome and the slit.
  barrel();
}
}  // namespace
