/*
 * Draws an armature in its current state out of simple shapes. drawFigure looks up the drawing
 * function for the kind named in the armature's data and hands it a Figure, which has turned the
 * playing index and progress into a pose, a direction and a place for the feet. The looks of
 * people and common monsters fill in a Body and leave the work to drawBody, while the others put
 * their shapes on the canvas directly. Later shapes cover earlier ones, so the order of calls
 * decides what is in front. Coordinates count upwards from the feet or the picture's lower edge
 * and go through whatever transform the canvas already has, so the caller must set that first.
 */
#include "platform/screen/figures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>
#include <unordered_map>

#include "platform/armature.h"
#include "platform/armaturedata.h"
#include "platform/clock.h"
#include "platform/screen/colors.h"

namespace {
constexpr Color skin{240, 200, 168}, metal{116, 128, 146}, dark{44, 50, 62}, wood{166, 120, 76};

/// An armature with what its picture depends on.
struct Figure {
  // Needs an armature with data, as the reference is taken without a check. The members are set in
  // the order of their declaration, so data must stay before size, and index before pose.
  // Animations lie in groups of one per facing: with 8 facings, index 17 is pose 2. A negative
  // playing index counts as 0.
  Figure(Canvas& c, const HXArmature& a)
      : canvas(c),
        armature(a),
        data(*a.getData()),
        size(data.size),
        index(std::max(0, a.getPlayingIndex())),
        pose(index / data.facings),
        progress(a.getProgress()),
        own(hashText(a.getArmatureName())) {
    // The base point bone says where the figure stands. Without it the middle of the lower edge
    // serves.
    auto base = a.GetBoneRect("DefaultBasePoint");
    feet = base ? base->middle : Point{size.w / 2, 0};
    double angle = data.facingAngle(index);
    // Angle 0 gives 0, 1, which looks away from the viewer, and a quarter turn gives -1, 0, which
    // looks left.
    faces = {-std::sin(angle), std::cos(angle)};
  }
  // The armature's opacity goes up to 255 and scales the one asked for: 0.5 at an armature opacity
  // of 51 gives 0.1. Looks take their paints from here or from shaded, as a Paint made directly
  // would ignore the tint and fading of the armature.
  Paint paint(Color color, double opacity = 1) const {
    return {tinted(color, armature.getColor()), opacity * armature.getOpacity() / 255};
  }
  // Lightens and darkens before tinting, so that the tint also limits the bright upper end.
  Paint shaded(Color color, double opacity = 1) const {
    return {tinted(lighter(color, 0.12), armature.getColor()),
            tinted(darker(color, 0.15), armature.getColor()), opacity * armature.getOpacity() / 255};
  }
  /// Of this armature's own name.
  Color color(double strength, double brightness) const {
    return colorOf(armature.getArmatureName(), strength, brightness);
  }
  /// Up and down once in a pass.
  double wave() const { return std::sin(progress * 2 * M_PI); }
  /// From 0 to 1 and back once in a pass.
  double pulse() const { return std::sin(progress * M_PI); }
  // Follows feet, so a look that changes feet moves whatever it places with this afterwards.
  Point at(double x, double y) const { return feet + Point{x, y}; }

  Canvas& canvas;
  const HXArmature& armature;
  const ArmatureData& data;
  Size size;
  int index, pose;
  double progress;
  // The hash of the name, for choices that must stay the same for one armature from picture to
  // picture.
  uint64_t own;
  Point feet, faces;  // faces: the direction looked in, y upwards being away from the viewer
};

// Lies at the feet as they are now. Looks that lift the figure off its shadow have to call this
// before they change feet.
void shadow(Figure& f, double radius) {
  f.canvas.glow(f.feet, radius, radius * 0.35, f.paint(Palette::black, 0.45));
}

// ---- people and monsters

struct Body {
  Color skin, shirt, trousers, hat;
  double width = 1, reach = 0;  // reach: how far the hands are stretched out
  // Armed brings both hands forward to a gun, whatever the reach. Wild gives bare arms, red eyes
  // and a brow, and claws while the reach is above 0.
  bool walks = false, armed = false, wild = false;
};

void drawLegs(Figure& f, const Body& body) {
  // The legs swing against each other. With a stride of 1 the right foot is 6 higher and 11
  // further along the sideways part of the facing, while the left one stays low and goes 11 back.
  // Seen from the front or from behind, only the lifting shows.
  double stride = body.walks ? f.wave() : 0;
  for (int side : {-1, 1}) {
    double lift = std::max(0.0, side * stride) * 6;
    Point foot = f.at(side * 8 * body.width + f.faces.x * side * stride * 11, 3 + lift);
    f.canvas.line(f.at(side * 7 * body.width, 32), foot, 10 * body.width, f.paint(body.trousers));
    f.canvas.line(foot, foot + Point{f.faces.x * 4, 0}, 8, f.paint(dark));
  }
}

void drawArms(Figure& f, const Body& body, double lean) {
  // The point the hands meet at: 16 before the body at rest, 34 at full reach. The facing's y
  // counts as height in the picture, so hands stretched away from the viewer are drawn higher up.
  Point hands = f.at(lean, 52) + f.faces * (16 + 18 * body.reach);
  for (int side : {-1, 1}) {
    Point shoulder = f.at(lean + side * 15 * body.width, 60);
    // Hands that hold or reach for something lie 5 to either side of the common point. Otherwise
    // they hang beside the body.
    Point hand =
        body.armed || body.reach > 0 ? hands + Point{side * 5.0, 0} : f.at(lean + side * 19 * body.width, 38);
    f.canvas.line(shoulder, hand, 8 * body.width, f.paint(darker(body.wild ? body.skin : body.shirt, 0.12)));
    f.canvas.ellipse(hand, 5, 5, f.paint(body.skin));
    // Three short lines that spread from the hand along the facing. An armed monster with a reach
    // of 0 gets none.
    if (body.wild && body.reach > 0)
      for (int claw : {-1, 0, 1})
        f.canvas.line(hand, hand + f.faces * 11 + Point{claw * 4.0, claw * 2.0}, 2.2,
                      f.paint({236, 232, 214}));
  }
  if (!body.armed) return;
  // The gun starts 12 before the body and ends 54 before it. It is drawn after both arms, so it
  // lies over the hands.
  Point grip = f.at(lean, 54) + f.faces * 12, muzzle = grip + f.faces * 42;
  f.canvas.line(grip, muzzle, 7, f.paint(dark));
  f.canvas.line(grip + f.faces * 14, grip + f.faces * 30, 10, f.paint(metal));
}

void drawHead(Figure& f, const Body& body, double lean) {
  Point head = f.at(lean, 88);
  f.canvas.ellipse(head, 21, 20, f.shaded(body.hat));
  // The limit is higher than the one in drawBody. Between 0.3 and 0.6 the arms are already behind
  // the torso while part of the face can still be seen.
  if (f.faces.y > 0.6) return;  // seen from behind
  // The face slides over the head towards the side looked at, which makes the flat discs seem to
  // turn.
  Point face = head + Point{f.faces.x * 8, f.faces.y * 5 - 2};
  f.canvas.ellipse(face, 15 - 4 * std::abs(f.faces.x), 13, f.paint(body.skin));
  // The eyes draw together as the head turns: 6 from the middle when seen from the front, 2.1 from
  // the side, so that they don't fall into one.
  double apart = 6 * std::max(0.35, std::abs(f.faces.y));
  Color eyes = body.wild ? Color{236, 72, 56} : dark;
  for (int side : {-1, 1})
    f.canvas.ellipse(face + Point{f.faces.x * 4 + side * apart, 1}, 2.4, 3.2, f.paint(eyes));
  if (body.wild) f.canvas.line(face + Point{-5, -7}, face + Point{5, -7}, 2.5, f.paint(dark));
}

void drawBody(Figure& f, const Body& body) {
  // Walking bobs up twice in a pass, once for each step, because of the absolute value. Standing
  // sways gently once. Reaching sideways makes the upper body lean up to 6 that way.
  double bob = body.walks ? std::abs(f.wave()) * 2 : f.wave() * 0.8, lean = f.faces.x * 6 * body.reach;
  shadow(f, 34 * body.width);
  drawLegs(f, body);
  // Only what comes after the shadow and the legs is raised, so the feet stay on the ground while
  // the body bobs. The end of this function takes it back, as the Figure is shared.
  f.feet.y += bob;
  bool away = f.faces.y > 0.3;
  // Arms of someone who looks away are drawn first, so that the torso covers them. Otherwise they
  // are drawn over it.
  if (away) drawArms(f, body, lean);
  Rect torso{f.feet.x + lean - 16 * body.width, f.feet.y + 28, 32 * body.width, 42};
  f.canvas.box(torso, 12, f.shaded(body.shirt));
  // The lowest 8 of the torso become a belt, which also hides where the legs begin.
  f.canvas.box({torso.x, torso.y, torso.w, 8}, 3, f.paint(darker(body.trousers, 0.2)));
  if (!away) drawArms(f, body, lean);
  drawHead(f, body, lean);
  f.feet.y -= bob;
}

void soldier(Figure& f) {
  // The word may stand anywhere in the armature's name. It changes only the colours.
  bool girl = f.armature.getArmatureName().find("girl") != std::string::npos;
  Body body{skin,
            girl ? Color{176, 84, 122} : Color{72, 112, 170},
            {58, 66, 84},
            girl ? Color{112, 62, 54} : Color{74, 90, 72}};
  // Poses in which the legs move. Shooting is decided separately below, so pose 3 walks and
  // shoots, pose 1 only walks and pose 2 only shoots.
  constexpr std::array walking{1, 3, 5, 8, 10};
  body.walks = std::find(walking.begin(), walking.end(), f.pose) != walking.end();
  body.armed = true;
  bool shoots = f.pose >= 2 && f.pose != 4;
  // The recoil: hands start at 0.25, are drawn back to 0 in the middle of the pass and return by
  // its end. As they begin and end alike, repeated passes join without a jump.
  body.reach = shoots ? 0.25 * (1 - f.pulse()) : 0;
  drawBody(f, body);
}

Body monsterBody(const Figure& f) {
  static constexpr Color skins[] = {
      {126, 160, 98}, {142, 130, 168}, {164, 146, 104}, {108, 152, 152}, {168, 120, 108}};
  // One name keeps one skin: a hash of 12 gives 12 % 5 = 2, the third colour. Adding a colour to
  // the list would give many monsters another skin.
  Color skinColor = skins[f.own % std::size(skins)];
  Body body{skinColor, f.color(0.35, 0.5), {84, 76, 70}, darker(skinColor, 0.2)};
  body.wild = true;
  body.walks = f.pose == 1;
  // A hit shows as a paler skin and shirt. The hat was made from the unchanged skin colour and
  // keeps it.
  if (f.pose == 3) {  // hurt
    body.skin = lighter(body.skin, 0.5);
    body.shirt = lighter(body.shirt, 0.5);
  }
  return body;
}

void monster(Figure& f) {
  Body body = monsterBody(f);
  body.width = 1.25;
  // Outside the attack a small reach remains, which keeps the hands in front and the claws out.
  // The attack stretches them from 0 to 1 and back.
  body.reach = f.pose == 2 ? f.pulse() : 0.15;
  drawBody(f, body);
}

void shooter(Figure& f) {
  Body body = monsterBody(f);
  body.armed = true;
  drawBody(f, body);
}

void companion(Figure& f) {
  // Replaces the facing worked out from the index, so this look faces left in each of its
  // animations, and the index is free to tell only what it does.
  f.faces = {-1, 0};
  Body body{skin, {96, 140, 92}, {70, 72, 64}, {88, 70, 52}};
  body.armed = true;
  body.walks = f.index == 3;
  drawBody(f, body);
}

void leaper(Figure& f) {
  f.faces = {-1, 0};
  // One arc in a pass: 0 at both ends and 10 up in the middle.
  f.feet.y += 10 * f.pulse();
  Body body{skin, f.index < 3 ? Color{72, 112, 170} : Color{176, 84, 122}, {58, 66, 84}, {74, 90, 72}};
  body.reach = 0.8;
  drawBody(f, body);
}

void npc(Figure& f) {
  // Looks at the viewer and slightly to the left. The vector is close to length 1, as the drawing
  // of arms and face expects.
  f.faces = {-0.3, -0.95};
  Body body{skin, f.color(0.4, 0.72), {78, 84, 104}, colorOf(f.armature.getArmatureName(), 0.5, 0.45)};
  body.reach = f.index == 1 ? 0.3 * f.pulse() : 0;
  drawBody(f, body);
}

void boss(Figure& f) {
  Color shell = f.pose == 3 ? lighter(metal, 0.5) : mix(metal, f.color(0.5, 0.6), 0.4);
  // Stamp changes its sign in the middle of the pass, and a leg rises only when its side agrees
  // with it, so the legs take turns. Strike pushes both fists up to 26 along the facing and back.
  double stamp = f.pose == 1 ? f.wave() * 6 : 0, strike = f.pose >= 2 ? f.pulse() * 26 : 0;
  shadow(f, 90);
  for (int side : {-1, 1}) {
    f.canvas.line(f.at(side * 36, 70), f.at(side * 44, 14 + std::max(0.0, side * stamp)), 30,
                  f.shaded(darker(shell, 0.25)));
    Point hand = f.at(side * 80, 70) + f.faces * strike;
    f.canvas.line(f.at(side * 58, 150), hand, 26, f.shaded(darker(shell, 0.12)));
    f.canvas.ellipse(hand, 19, 19, f.shaded(dark));
  }
  f.canvas.box({f.feet.x - 62, f.feet.y + 62, 124, 110}, 30, f.shaded(shell));
  f.canvas.ellipse(f.at(0, 112), 24, 24, f.paint(dark));
  f.canvas.glow(f.at(0, 112), 30, 30, f.paint({255, 150, 70}, 0.75 + 0.25 * f.wave()));
  f.canvas.box({f.feet.x - 30, f.feet.y + 164, 60, 46}, 16, f.shaded(darker(shell, 0.1)));
  // The line of light across the head is the face, so it is left out when the boss looks away.
  if (f.faces.y < 0.6)
    f.canvas.line(f.at(f.faces.x * 14 - 14, 188), f.at(f.faces.x * 14 + 14, 188), 9, f.paint({255, 92, 70}));
}

void plane(Figure& f) {
  Color shell = mix(metal, f.color(0.4, 0.55), 0.4);
  f.canvas.line(f.at(-200, 20), f.at(200, 20), 34, f.shaded(darker(shell, 0.2)));
  // Each barrel ends exactly in the middle of its bone and begins 46 above it. Bones that this
  // armature lacks are skipped. The hull comes later and covers the barrels where they overlap.
  for (std::string_view bone : {"sight1", "sight2", "sight3", "sight4", "sight5", "sight6"})
    if (auto muzzle = f.armature.GetBoneRect(bone))
      f.canvas.line({muzzle->middle.x, muzzle->middle.y + 46}, muzzle->middle, 12, f.shaded(dark));
  f.canvas.ellipse(f.at(0, 24), 120, 66, f.shaded(shell));
  f.canvas.ellipse(f.at(0, 40), 56, 30, f.shaded({120, 180, 206}));
  for (int side : {-1, 1}) {
    f.canvas.ellipse(f.at(side * 176, 30), 34, 30, f.shaded(darker(shell, 0.1)));
    f.canvas.glow(f.at(side * 176, -8), 26, 34 + 6 * f.wave(), f.paint({120, 200, 255}, 0.8));
  }
}

void pet(Figure& f) {
  Color shell = f.color(0.4, 0.85);
  // The wings beat four times in a pass while the body hovers up and down once. Both are back at
  // their start when the pass ends.
  double hover = 4 * f.wave(), flap = std::sin(f.progress * 8 * M_PI) * 10,
         strike = f.index > 0 ? f.pulse() : 0;
  shadow(f, 22);
  // A strike jerks the pet up to 8 to the left, the side its eye is on, and the glow appears
  // before it there.
  Point middle = f.at(-8 * strike, 50 + hover);
  for (int side : {-1, 1})
    f.canvas.line(middle + Point{side * 16.0, 4}, middle + Point{side * 40.0, 14 + flap}, 11,
                  f.paint(lighter(shell, 0.5), 0.8));
  f.canvas.ellipse(middle, 25, 23, f.shaded(shell));
  f.canvas.ellipse(middle + Point{-10, 2}, 12, 11, f.paint(Palette::white));
  f.canvas.ellipse(middle + Point{-13, 2}, 5.5, 6.5, f.paint(dark));
  if (strike > 0)
    f.canvas.glow(middle + Point{-30, 0}, 24 * strike, 24 * strike, f.paint(lighter(shell, 0.4)));
}

void mount(Figure& f) {
  Color shell = f.color(0.45, 0.75);
  f.canvas.glow(f.at(0, -6), 70, 16, f.paint({130, 210, 255}, 0.7 + 0.2 * f.wave()));
  f.canvas.box({f.feet.x - 66, f.feet.y - 6, 132, 18}, 9, f.shaded(shell));
  f.canvas.line(f.at(-56, 8), f.at(-70, 36), 7, f.shaded(darker(shell, 0.2)));
}

// ---- things

void crate(Figure& f, Rect box, Color color) {
  f.canvas.box(box, 5, f.shaded(color));
  f.canvas.boxOutline(box, 5, 4, f.paint(darker(color, 0.3)));
  f.canvas.line({box.x + 8, box.y + 8}, {box.x + box.w - 8, box.y + box.h - 8}, 5,
                f.paint(darker(color, 0.2)));
}

void prop(Figure& f) {
  // The index counts how badly it is damaged, and the last animation is the collapse. With four
  // animations, 0 to 3, index 2 shows two cracks and index 3 shows three while the crate sinks.
  int stage = f.index, last = static_cast<int>(f.data.animations.size()) - 1;
  double gone = stage == last ? f.progress : 0;
  shadow(f, 56);
  // After the collapse only the shadow remains.
  if (gone >= 1) return;
  // Sinks to 30 percent of its height: 82 whole, 53.3 halfway, near 24.6 at the end. The cracks
  // hang from the upper edge and sink with it.
  Rect box{f.feet.x - 44, f.feet.y, 88, 82 * (1 - 0.7 * gone)};
  crate(f, box, mix(wood, f.color(0.3, 0.6), 0.35));
  for (int i = 0; i < stage && i < 3; ++i) {
    Point from{box.x + 22 + 20 * i, box.y + box.h - 6};
    f.canvas.line(from, from + Point{8, -20}, 3, f.paint(dark, 0.8));
    f.canvas.line(from + Point{8, -20}, from + Point{-2, -38}, 3, f.paint(dark, 0.8));
  }
}

void barrel(Figure& f) {
  shadow(f, 40);
  // The last moment of animation 2 leaves nothing but the shadow.
  if (f.index == 2 && f.progress >= 1) return;
  Rect drum{f.feet.x - 28, f.feet.y, 56, 74};
  f.canvas.box(drum, 12, f.shaded({190, 74, 60}));
  for (double y : {18.0, 52.0}) f.canvas.line(f.at(-26, y), f.at(26, y), 4, f.paint({128, 44, 38}));
  std::array flame{f.at(-10, 28), f.at(10, 28), f.at(0, 46)};
  f.canvas.polygon(flame, f.paint(Palette::amber));
}

void statue(Figure& f) {
  // Animation 0 raises the statue, 2 lowers it, and others show it at full height. The light below
  // sits on its upper end and moves along.
  double height = f.index == 0 ? f.progress : f.index == 2 ? 1 - f.progress : 1;
  shadow(f, 50);
  f.canvas.box({f.feet.x - 36, f.feet.y, 72, 20}, 4, f.shaded({128, 134, 140}));
  f.canvas.box({f.feet.x - 18, f.feet.y + 18, 36, 90 * height}, 14, f.shaded({156, 166, 166}));
  f.canvas.glow(f.at(0, 18 + 90 * height), 30, 30, f.paint({130, 240, 170}, 0.6 + 0.3 * f.wave()));
}

void turret(Figure& f) {
  // Animation 0 raises the gun out of its base and 3 lowers it again. Its middle goes from 28 to
  // 60, so half open it is at 44.
  double open = f.index == 0 ? f.progress : f.index == 3 ? 1 - f.progress : 1;
  shadow(f, 44);
  f.canvas.box({f.feet.x - 28, f.feet.y, 56, 30}, 8, f.shaded(metal));
  f.canvas.line(f.at(0, 24), f.at(0, 28 + 32 * open), 18, f.shaded(dark));
  f.canvas.ellipse(f.at(0, 28 + 32 * open), 20, 16, f.shaded(Palette::blue));
}

void car(Figure& f) {
  // The first of each three animations shakes the body. The wheels keep their height.
  double shake = f.index % 3 == 0 ? f.wave() * 2 : 0;
  shadow(f, 130);
  f.canvas.box({f.feet.x - 110, f.feet.y + 14 + shake, 220, 52}, 18, f.shaded({172, 96, 64}));
  f.canvas.box({f.feet.x - 46, f.feet.y + 58 + shake, 116, 40}, 16, f.shaded({140, 186, 204}));
  for (double x : {-66.0, 66.0}) {
    f.canvas.ellipse(f.at(x, 18), 24, 24, f.paint(dark));
    f.canvas.ellipse(f.at(x, 18), 10, 10, f.paint(metal));
  }
}

void portal(Figure& f) {
  shadow(f, 90);
  Point middle = f.at(0, 100);
  Color light = f.index == 1 ? Color{255, 206, 120} : Color{126, 190, 255};
  f.canvas.ellipse(middle, 64, 92, f.paint(mix(Palette::night, light, 0.25)));
  for (int i = 0; i < 4; ++i) {
    // Four rings a quarter of the way apart shrink to the middle, growing wider and brighter. At
    // progress 0.5 they are at 0.5, 0.75, 0 and 0.25. The remainder starts a ring again at the
    // rim, so passes join without a break.
    double part = std::fmod(f.progress + i / 4.0, 1);
    f.canvas.ring(middle, 62 * (1 - part), 90 * (1 - part), 3 + 3 * part, f.paint(light, 0.25 + 0.6 * part));
  }
  f.canvas.ring(middle, 74, 102, 12, f.shaded(metal));
  f.canvas.glow(middle, 110, 130, f.paint(light, 0.3));
}

void door(Figure& f) {
  for (int side : {-1, 1}) f.canvas.box({f.feet.x + side * 46 - 8, f.feet.y, 16, 170}, 6, f.shaded(metal));
  // Animation 1 fades the bars out. At 0 the loop draws none, and only the posts are left.
  double power = f.index == 1 ? 1 - f.progress : 1;
  for (int i = 0; i < 4 && power > 0; ++i)
    f.canvas.line(f.at(-40, 28 + 36 * i), f.at(40, 28 + 36 * i), 5, f.paint({120, 220, 255}, power));
}

void lighthouse(Figure& f) {
  // The part of the pass after which the tower lies flat, about 0.85. For the rest of it the angle
  // stays at a quarter turn.
  constexpr double untilGround = 2.2 / 2.6;
  // The cube makes the fall start slowly and speed up: halfway to the ground in time, the tower
  // has turned only an eighth of the way, 11.25 degrees.
  double fallen = f.index == 1 ? std::pow(std::min(1.0, f.progress / untilGround), 3) * M_PI / 2 : 0;
  // Up is the direction of the tower's axis, from 0, 1 when standing to 1, 0 when it has fallen to
  // the right. Stripes and lamp are measured along it, so they turn with the tower.
  Point up{std::sin(fallen), std::cos(fallen)}, foot = f.at(0, 20);
  shadow(f, 90);
  f.canvas.line(foot, foot + up * 300, 62, f.shaded({222, 216, 206}));
  for (double y : {70.0, 170.0})
    f.canvas.line(foot + up * y, foot + up * (y + 20), 60, f.paint(Palette::red));
  f.canvas.ellipse(foot + up * 330, 30, 30, f.shaded(dark));
  f.canvas.glow(foot + up * 330, 70, 70, f.paint({255, 236, 160}, 0.8));
}

void bump(Figure& f) {
  double light = f.index == 1 ? f.progress : 0;
  // Ten stripes share the width, each 6 narrower than its tenth: a width of 200 gives stripes of
  // 14 that begin at 3, 23, 43 and so on.
  for (int i = 0; i < 10; ++i)
    f.canvas.box(
        {f.size.w * i / 10 + 3, 8, f.size.w / 10 - 6, 44}, 6,
        f.paint(i % 2 ? mix({180, 150, 70}, {255, 236, 120}, light) : mix(dark, {255, 214, 90}, light),
                0.85));
}

// ---- loot

void chest(Figure& f, Color color) {
  f.canvas.box({f.feet.x - 20, f.feet.y, 40, 20}, 4, f.shaded(color));
  f.canvas.box({f.feet.x - 21, f.feet.y + 18, 42, 13}, 6, f.shaded(darker(color, 0.15)));
  f.canvas.box({f.feet.x - 4, f.feet.y + 13, 8, 10}, 2, f.paint(lighter(color, 0.6)));
}

void coin(Figure& f, Color color) {
  // The coin seems to turn as its half width goes from 14 to 4 and back to 14. The 4 keeps an edge
  // visible when it is seen from the side. The ring below must use the same width to stay on the
  // rim.
  f.canvas.ellipse(f.at(0, 14), 4 + 10 * std::abs(std::cos(f.progress * M_PI)), 14, f.shaded(color));
  f.canvas.ring(f.at(0, 14), 4 + 10 * std::abs(std::cos(f.progress * M_PI)), 14, 3,
                f.paint(darker(color, 0.25)));
}

void box(Figure& f, Color color, Color mark, bool cross) {
  f.canvas.box({f.feet.x - 18, f.feet.y, 36, 28}, 5, f.shaded(color));
  f.canvas.line(f.at(-8, 14), f.at(8, 14), 6, f.paint(mark));
  if (cross) f.canvas.line(f.at(0, 6), f.at(0, 22), 6, f.paint(mark));
}

void loot(Figure& f) {
  constexpr Color gold{240, 190, 74}, silver{190, 200, 212};
  // The two chests have four animations each and the other kinds three. Index 14 gives kind 2 + 6
  // / 3 = 4 and step 0, a green box that falls.
  int kind = f.index < 4 ? 0 : f.index < 8 ? 1 : 2 + (f.index - 8) / 3;
  int step = f.index < 8 ? f.index % 4 : (f.index - 8) % 3;  // falls, lies, is picked up
  // The shadow is drawn before the feet move, so it stays on the ground while the loot hops or
  // rises.
  shadow(f, 24);
  // Step 3, which only chests have, fits none of these lines: the chest just stands there.
  if (step == 0) f.feet.y += 24 * f.pulse();
  if (step == 1) f.canvas.glow(f.at(0, 14), 34, 30, f.paint({255, 240, 190}, 0.25 + 0.15 * f.wave()));
  if (step == 2) f.feet.y += 30 * f.progress;
  switch (kind) {
    case 0:
      return chest(f, gold);
    case 1:
      return chest(f, silver);
    case 2:
      return coin(f, gold);
    case 3:
      return coin(f, {150, 110, 220});
    case 4:
      return box(f, {92, 116, 76}, gold, false);
    case 5:
      return box(f, {236, 236, 232}, Palette::red, true);
    case 6:
      return box(f, {196, 84, 66}, gold, true);
    case 7:
      return box(f, dark, Palette::blue, false);
    default:
      return coin(f, {222, 112, 92});
  }
}

// ---- bullets and effects

void bullet(Figure& f) {
  Color light = f.color(0.35, 1);
  Point middle{f.size.w / 2, f.size.h / 2};
  // Animation 0 is the bullet in flight, lengthwise along x. Others are its impact, a glow that
  // grows from nothing while it fades.
  if (f.index == 0) {
    f.canvas.line(middle - Point{12, 0}, middle + Point{12, 0}, 9, f.paint(light));
    f.canvas.line(middle - Point{2, 0}, middle + Point{12, 0}, 4, f.paint(Palette::white));
  } else {
    f.canvas.glow(middle, 40 * f.progress, 40 * f.progress, f.paint(light, 1 - f.progress));
  }
}

void beam(Figure& f) {
  // The beam swells in animation 0 and thins out in 2. In between it flickers between 0.8 and 1 of
  // its width.
  double strength = f.index == 0 ? f.progress : f.index == 2 ? 1 - f.progress : 0.9 + 0.1 * f.wave();
  Point from{0, f.size.h / 2}, to{f.size.w, f.size.h / 2};
  f.canvas.line(from, to, 36 * strength, f.paint({110, 200, 255}, 0.5));
  f.canvas.line(from, to, 14 * strength, f.paint({226, 246, 255}));
}

void orb(Figure& f) {
  Point middle{f.size.w / 2, f.size.h / 2};
  // The trail spans the whole width and is drawn first, so that the orb lies over it.
  if (f.index == 0) f.canvas.line({0, middle.y}, {f.size.w, middle.y}, 18, f.paint({214, 130, 255}, 0.6));
  f.canvas.glow(middle, 54, 54, f.paint({214, 130, 255}, 0.8));
  f.canvas.ellipse(middle, 22 + 2 * f.wave(), 22 + 2 * f.wave(), f.paint({244, 224, 255}));
}

void pool(Figure& f) {
  // The word may stand anywhere in the armature's name. It changes only the colour of the liquid.
  bool ice = f.armature.getArmatureName().find("ice") != std::string::npos;
  Color liquid = ice ? Color{150, 214, 240} : Color{128, 184, 72};
  Point middle{f.size.w / 2, f.size.h / 2};
  f.canvas.ellipse(middle, f.size.w / 2, f.size.h / 2, f.paint(liquid, 0.55));
  f.canvas.ellipse(middle + Point{-20, 10}, 26 + 3 * f.wave(), 12, f.paint(lighter(liquid, 0.5), 0.6));
}

void thunder(Figure& f) {
  double strength = 1 - f.progress;
  Point last = f.at(0, 0);
  for (int i = 1; i <= 6; ++i) {
    // The corners jump between 24 right and 16 left of the feet at even heights. For a height of
    // 325 they are 50 apart, and the last is at 300, which leaves some room at the top.
    Point next = f.at(i % 2 ? 24 : -16, f.size.h * i / 6.5);
    f.canvas.line(last, next, 14, f.paint({130, 190, 255}, strength * 0.6));
    f.canvas.line(last, next, 6, f.paint(Palette::white, strength));
    last = next;
  }
  f.canvas.glow(f.feet, 90, 40, f.paint({170, 210, 255}, strength));
}

/// A burst: a ring and sparks that fly apart and fade.
void effect(Figure& f) {
  // A finished burst leaves the canvas as it was.
  if (f.progress >= 1) return;
  Point middle{f.size.w / 2, f.size.h / 2};
  double radius = std::min(f.size.w, f.size.h) / 2, fades = 1 - f.progress;
  Color light = mix({255, 190, 110}, f.color(0.5, 1), 0.4);
  f.canvas.glow(middle, radius, radius, f.paint(light, fades * 0.9));
  f.canvas.ring(middle, radius * (0.3 + 0.7 * f.progress), radius * (0.3 + 0.7 * f.progress), 5 * fades + 1,
                f.paint(lighter(light, 0.4), fades));
  for (int i = 0; i < 8; ++i) {
    Point way{std::cos(i * M_PI / 4 + 0.3), std::sin(i * M_PI / 4 + 0.3)};
    // The outer end of a spark runs ahead of the inner one. The spark reaches from 0 to 0.2 of the
    // radius at first and from 0.5 to 0.95 at last, so it stays inside the picture's smaller side.
    f.canvas.line(middle + way * (radius * 0.5 * f.progress),
                  middle + way * (radius * (0.2 + 0.75 * f.progress)), 4 * fades + 1,
                  f.paint(Palette::white, fades));
  }
}

void appear(Figure& f) {
  // The light comes and goes in one pass. The column's width follows it too and is 0 at the start.
  double strength = f.pulse();
  f.canvas.glow(f.at(0, 6), 62, 20, f.paint({140, 220, 255}, strength));
  f.canvas.box({f.feet.x - 34 * strength, f.feet.y, 68 * strength, f.size.h - 10}, 20,
               f.paint({180, 232, 255}, 0.5 * strength));
  f.canvas.ring(f.at(0, 6), 56, 17, 3, f.paint(Palette::white, strength));
}

void ring(Figure& f) {
  Point middle{f.size.w / 2, f.size.h / 2};
  bool warns = f.armature.getArmatureName().find("skill") != std::string::npos;
  Color light = warns ? Color{255, 96, 72} : f.color(0.4, 1);
  // The beat comes from the clock and not from the armature's progress, so two pictures of the
  // same state can differ. One that is kept would stand still.
  double seconds = static_cast<double>(Clock::ticks() % 1'000'000'000) / 1e6;
  // Goes from 0.88 to 1, so the middle of the outer line doesn't leave the picture's size.
  double grown = 0.94 + 0.06 * std::sin(seconds * 4);
  f.canvas.ellipse(middle, f.size.w / 2 * grown, f.size.h / 2 * grown, f.paint(light, 0.16));
  f.canvas.ring(middle, f.size.w / 2 * grown, f.size.h / 2 * grown, 4, f.paint(light, 0.8));
  f.canvas.ring(middle, f.size.w / 3, f.size.h / 3, 2, f.paint(lighter(light, 0.4), 0.6));
}

void flash(Figure& f) {
  if (f.progress >= 1) return;
  // The flame starts at the left edge and points right. It reaches 0.6 of the width at first and
  // the full width in the middle of the pass.
  double length = f.size.w * (0.6 + 0.4 * f.pulse()), y = f.size.h / 2;
  std::array star{Point{0, y - 4}, Point{length * 0.4, y - 12}, Point{length, y}, Point{length * 0.4, y + 12},
                  Point{0, y + 4}};
  f.canvas.glow({length * 0.3, y}, length * 0.7, length * 0.6, f.paint({255, 190, 90}, 0.8));
  f.canvas.polygon(star, f.paint({255, 240, 190}));
}

// Placed from the picture's lower left corner, without regard to feet or size.
void shell(Figure& f) { f.canvas.line({3, 5}, {13, 5}, 5, f.shaded({220, 176, 84})); }

void gun(Figure& f) {
  Color color = f.color(0.35, 0.6);
  double y = f.size.h / 2;
  f.canvas.line({24, y}, {30, 8}, 12, f.shaded(wood));
  f.canvas.box({12, y - 6, 66, 18}, 5, f.shaded(color));
  f.canvas.line({70, y + 4}, {112, y + 4}, 7, f.shaded(dark));
  f.canvas.box({42, y - 20, 11, 18}, 3, f.shaded(darker(color, 0.3)));
}

/// Points the way, to the right.
void arrow(Figure& f) {
  double y = f.size.h / 2, x = 14 + 5 * f.wave();
  f.canvas.line({x, y}, {x + 42, y}, 15, f.shaded(Palette::amber));
  // The head begins 2 before the shaft ends, so that no gap shows between them as the arrow
  // slides.
  std::array head{Point{x + 40, y - 21}, Point{x + 72, y}, Point{x + 40, y + 21}};
  f.canvas.polygon(head, f.shaded(Palette::amber));
}

/// A mark above a head.
void label(Figure& f) {
  double hop = 3 * f.wave();
  for (int i = 0; i < 3; ++i) {
    double x = f.size.w / 2 - 24 + i * 18, y = f.size.h / 2 + hop;
    // Each mark is a quarter of a pass behind the one to its left, so a light seems to run to the
    // right. At progress 0.25 they have 1, 0.5 and 0.
    double light = 0.5 + 0.5 * std::sin((f.progress - i / 4.0) * 2 * M_PI);
    f.canvas.line({x, y + 11}, {x + 11, y}, 6, f.paint(mix(Palette::amber, Palette::white, light)));
    f.canvas.line({x + 11, y}, {x, y - 11}, 6, f.paint(mix(Palette::amber, Palette::white, light)));
  }
}

void boxBones(Figure& f) {
  // The outlines skip the armature's tint and opacity, so they can be seen on a faded figure as
  // well. They come from the data and not from feet, and so don't follow the hops of a look.
  for (const ArmatureBone& bone : f.data.bones)
    if (f.armature.getBoneVisible(bone.name))
      f.canvas.boxOutline(f.data.boneBox(bone, f.index), 0, 1.5, Paint(Palette::red, 0.8));
}
}  // namespace

void drawFigure(Canvas& canvas, const HXArmature& armature) {
  // Built at the first call and kept. A new look needs its function and an entry here under the
  // kind that the data gives.
  static const std::unordered_map<std::string_view, void (*)(Figure&)> looks{{"soldier", soldier},
                                                                             {"monster", monster},
                                                                             {"shooter", shooter},
                                                                             {"companion", companion},
                                                                             {"leaper", leaper},
                                                                             {"npc", npc},
                                                                             {"boss", boss},
                                                                             {"plane", plane},
                                                                             {"pet", pet},
                                                                             {"mount", mount},
                                                                             {"prop", prop},
                                                                             {"barrel", barrel},
                                                                             {"statue", statue},
                                                                             {"turret", turret},
                                                                             {"car", car},
                                                                             {"portal", portal},
                                                                             {"door", door},
                                                                             {"bump", bump},
                                                                             {"lighthouse", lighthouse},
                                                                             {"loot", loot},
                                                                             {"bullet", bullet},
                                                                             {"beam", beam},
                                                                             {"orb", orb},
                                                                             {"pool", pool},
                                                                             {"thunder", thunder},
                                                                             {"appear", appear},
                                                                             {"ring", ring},
                                                                             {"flash", flash},
                                                                             {"shell", shell},
                                                                             {"gun", gun},
                                                                             {"arrow", arrow},
                                                                             {"label", label}};
  // Must come before the Figure is made, which relies on the data. An armature without it draws
  // nothing.
  if (!armature.getData()) return;
  // Made anew for each call, so a look may change feet and faces without any trace in the next
  // picture.
  Figure figure(canvas, armature);
  // A kind that isn't in the table is drawn as a burst.
  auto look = looks.find(figure.data.kind);
  (look == looks.end() ? effect : look->second)(figure);
  if (armature.getShowBoxBones()) boxBones(figure);
}
