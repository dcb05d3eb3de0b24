/*
 * Draws figures from layered strokes, discs and polygons, shaped by a description and posed by a
 * gait. What is drawn later covers what came before, so the order of the calls stands in for
 * depth, and parts of it turn round when a figure faces away. drawBody and drawBeast shift the
 * shared feet point to lunge, recoil and bob, and put it back at the end. Parts are placed from
 * that point, with heights counted upwards, so whatever is drawn in between moves along.
 */
#include "platform/screen/looks/body.h"

namespace {
using namespace Material;
constexpr Color ivory{236, 230, 208};

// Dark eyes are the plain ones: they do not glow, and they stand 1.4 times as tall as they are
// wide. At size 2.5 a dark eye measures 2.5 by 3.5, with a white glint of radius 1 up and to the
// left.
void drawEye(Figure& f, Point at, Color color, double size) {
  if (color != dark) f.glow(at, size * 2.6, color, 0.6);
  f.canvas.ellipse(at, size, color == dark ? size * 1.4 : size, f.paint(color));
  f.disc(at + Point{-0.3, 0.45} * size, size * 0.4, f.paint(Palette::white));
}

// The side flips the sign of the stride, so one leg goes forward as the other goes back, and only
// the forward foot is lifted. Facing right with stride 1 and width 1, the feet are at 17, 11 and
// -17, 4. When faces.x is 0 the step shows only in the lifted foot.
void drawLegs(Figure& f, const Body& body, Gait gait) {
  for (int side : {1, -1}) {
    const double swing = side * gait.stride, apart = side * (4 + 4 * std::abs(f.faces.y)) * body.width;
    const Point foot = f.at(apart + f.faces.x * swing * 13, 4 + std::max(0.0, swing) * 7);
    f.canvas.line(f.at(apart, 32), foot, 10 * body.width, f.inked(body.trousers));
    f.canvas.line(foot, foot + Point{f.faces.x * 5, 0}, 9 * body.width, f.inked(darker(wood, 0.55)));
  }
}

// The caller chooses the hand, while the shoulder moves outwards as the body turns to the front or
// the back. The hand is drawn last, to cover the end of the sleeve and the roots of the claws.
void drawArm(Figure& f, const Body& body, int side, Point hand) {
  const Point shoulder = f.at(side * (7 + 9 * std::abs(f.faces.y)) * body.width, 58);
  f.canvas.line(shoulder, hand, 8 * body.width, f.inked(body.claws ? body.skin : body.shirt));
  if (body.armor) f.disc(shoulder + Point{0, 2}, 7.5 * body.width, f.inked(*body.armor));
  if (body.claws)
    for (int claw : {-1, 0, 1})
      f.canvas.taper(hand, hand + f.faces * 12 + Point{f.faces.y, -f.faces.x} * (claw * 6), 4, 0.5,
                     f.inked(ivory));
  f.disc(hand, 4.5 * body.width, f.inked(body.skin));
}

/// The muzzle is where shots start; from the front and from behind the gun is seen beside the body.
void drawArmed(Figure& f, const Body& body, Gait gait) {
  // Full recoil pulls the muzzle back from 55 to 49 ahead of the body.
  const Point muzzle = f.at(0, 54) + f.faces * (55 - 6 * gait.recoil);
  // Only the direction of this vector counts. In profile faces.y is 0 and the gun lies straight
  // along the facing; from the front it is tilted by 12 to the side, from behind by 24.
  const Point slant = f.faces * 46 - Point{f.faces.y * f.faces.y * (f.facesAway() ? 24 : 12), 0};
  const double angle = std::atan2(slant.y, slant.x);
  // Worked back from the muzzle, because drawGun puts the muzzle 46 from the grip. The tilt
  // therefore moves the hands and leaves the muzzle in place.
  const Point grip = muzzle - heading(angle) * 46;
  // This hand holds the gun 19 along from the grip and is drawn first, so the gun covers it. The
  // other arm follows after the gun and lies over the grip.
  drawArm(f, body, -1, grip + heading(angle) * 19 - Point{0, 4});
  f.placed(grip, angle, {1, -1}, [&] { drawGun(f, body.gun); });
  drawArm(f, body, 1, grip - Point{0, 4});
}

// Arms for bodies without a gun; those with one go to drawArmed. Fighters with claws or a blade
// hold their hands 20 forward and 50 high, others let them hang at 36.
void drawArms(Figure& f, const Body& body, Gait gait) {
  if (body.gun != Gun::None) return drawArmed(f, body, gait);
  const bool fights = body.claws || body.blade;
  for (int side : {-1, 1}) {
    // The stride is subtracted here, while drawLegs adds it, so each arm swings against the leg on
    // its own side.
    const double forward = (fights ? 20 : 0) + 24 * gait.reach - side * gait.stride * 7;
    const Point hand = f.ahead(forward, 0, (fights ? 50 : 36) + 10 * gait.reach) +
                       Point{side * (9 + 12 * std::abs(f.faces.y)) * body.width, 0};
    if (body.blade && side < 0) {
      // The angle is on the screen and ignores the facing: 1.9 radians is nearly upright, and a
      // full reach swings the blade on to 3.6, past the horizontal. It is drawn before the arm so
      // that the hand closes over the hilt.
      const Point way = heading(1.9 + 1.7 * gait.reach);
      f.canvas.taper(hand, hand + way * 54, 8, 2, f.inked(*body.blade));
      const Point guard = hand + way * 7, across = Point{way.y, -way.x} * 7;
      f.canvas.line(guard - across, guard + across, 3, f.inked(Palette::amber));
    }
    drawArm(f, body, side, hand);
  }
}

/// What sticks out of a head.
void drawCrest(Figure& f, const Body& body, Point head, Gait gait) {
  // Five spikes fan out half a radian apart around the vertical. The term with faces.x tips the
  // fan backwards, against the facing.
  if (body.head == Head::Spikes)
    for (int i = -2; i <= 2; ++i)
      f.canvas.taper(head, head + heading(M_PI / 2 + i * 0.5 + f.faces.x * 0.4) * 33, 24, 1,
                     f.inked(body.hat));
  if (body.head == Head::Horns)
    for (int side : {-1, 1}) {
      // The upper piece is drawn first, so the thicker lower one covers the joint; both are 8 wide
      // where they meet.
      const Point bend = head + Point{side * 25.0, 15};
      f.canvas.taper(bend, bend + Point{0, 17}, 8, 1, f.inked(ivory));
      f.canvas.taper(head, bend, 14, 8, f.inked(ivory));
    }
  if (body.head == Head::Hood)
    f.canvas.taper(head, head + Point{-f.faces.x * 18, 26}, 34, 2, f.inked(body.hat));
  // A ponytail colour adds a tail to whatever head there is, and without one the tail takes the
  // hat colour. A band gets a thin tail, 7 wide instead of 16.
  if (body.head == Head::Ponytail || body.head == Head::Band || body.ponytail) {
    const Point knot = head + Point{10 - f.faces.x * 11, 11};
    f.canvas.taper(knot, knot + Point{9, -26 + 5 * gait.stride}, body.head == Head::Band ? 7 : 16, 3,
                   f.inked(body.ponytail.value_or(body.hat)));
  }
}

void drawFace(Figure& f, const Body& body, Point face) {
  // Narrows the face as it turns to the side: the half-width falls from 15.5 to 12.5, and the eyes
  // move from 13 to 9 apart.
  const double turned = std::abs(f.faces.x);
  // A visor takes the place of face and mouth, but the eyes below are still drawn on top of it.
  if (body.head == Head::Visor) {
    f.canvas.line(face - Point{11 - 3 * turned, -2}, face + Point{11 - 3 * turned, 2}, 9,
                  f.paint(darker(dark, 0.5)));
  } else {
    f.canvas.ellipse(face, 15.5 - 3 * turned, 13, f.paint(body.skin));
    const Point mouth = face + Point{f.faces.x * 4, -7};
    if (body.claws) f.canvas.line(mouth - Point{5, 0}, mouth + Point{5, 0}, 5, f.paint({70, 24, 28}));
    if (body.claws)
      for (double x : {-3, 3})
        f.canvas.taper(mouth + Point{x, 2}, mouth + Point{x, -2}, 3, 0.5, f.paint(ivory));
    else
      f.canvas.line(mouth - Point{2, 0}, mouth + Point{2, 0}, 1.4, f.paint(darker(body.skin, 0.4)));
  }
  for (int side : {-1, 1})
    drawEye(f, face + Point{f.faces.x * 3 + side * (6.5 - 2 * turned), 1.5}, body.eyes, 2.5);
}

// Crest first, then skull, then face, so that the crest's roots disappear behind the skull. The
// skull is painted in the hat colour unless the head is bald or banded, so that colour also serves
// as hair.
void drawHead(Figure& f, const Body& body, Gait gait) {
  // A body with claws carries its head 6 forward instead of 1, which makes it stoop.
  const Point head = f.at(f.faces.x * (body.claws ? 6 : 1), 85);
  const bool bare = body.head == Head::Bald || body.head == Head::Band;
  drawCrest(f, body, head, gait);
  f.canvas.ellipse(head, 21, 20, f.inked(bare ? body.skin : body.hat));
  f.canvas.ellipse(head + Point{-6, 13}, 8, 3.5, f.paint(Palette::white, 0.22));
  const Point face = head + Point{f.faces.x * 8, -5};
  // Once it is turned far enough away the face is left out, and only the skull shows.
  if (f.faces.y < 0.6) drawFace(f, body, face);
  if (body.head == Head::Band) f.canvas.line(head + Point{-18, 7}, head + Point{18, 7}, 6, f.inked(body.hat));
  if (body.head == Head::Bald) f.canvas.ellipse(head + Point{8, 12}, 8, 5, f.inked(body.hat));
  // The brim and the two lenses below belong to the helmet alone.
  if (body.head != Head::Helmet) return;
  f.canvas.line(head + Point{-20 + f.faces.x * 3, 4}, head + Point{20, 4}, 4,
                f.inked(darker(body.hat, 0.15)));
  if (f.faces.y < 0.6)
    for (int side : {-1, 1}) f.canvas.ellipse(face + Point{side * 6.5, 16}, 5.5, 4, f.inked({130, 214, 240}));
}

void drawBack(Figure& f, const Body& body, Gait gait) {
  // The hem trails against the facing, and further with the stride. Facing right at rest with
  // width 1, flutter is -18 and the hem runs from -42 to 6, under shoulders from -15 to 15.
  const double behind = -f.faces.x, w = 15 * body.width, flutter = behind * (18 + 5 * gait.stride);
  if (body.cape)
    f.canvas.polygon({f.at(-w, 66), f.at(w, 66), f.at(w + 9 + flutter, 14), f.at(-w - 9 + flutter, 10)},
                     f.inked(*body.cape));
  if (body.pack) f.canvas.box({f.feet.x + behind * 16 - 12, f.feet.y + 35, 24, 28}, 7, f.inked(*body.pack));
}

void drawTorso(Figure& f, const Body& body) {
  const double w = (16 - 2 * std::abs(f.faces.x)) * body.width;
  f.canvas.box({f.feet.x - w, f.feet.y + 27, 2 * w, 42}, 10, f.inked(body.shirt));
  if (body.armor) f.canvas.box({f.feet.x - w + 4, f.feet.y + 40, 2 * w - 8, 22}, 6, f.inked(*body.armor));
  // Strips in a darker skin colour look like tears in the hem. The return leaves out the belt and
  // its buckle.
  if (body.claws) {  // in rags
    for (double x : {-0.6, 0.1, 0.6})
      f.canvas.taper(f.at(x * w, 30), f.at(x * w, 41), 7, 1, f.paint(darker(body.skin, 0.15)));
    return;
  }
  f.canvas.box({f.feet.x - w, f.feet.y + 29, 2 * w, 6}, 2, f.paint(darker(wood, 0.5)));
  // The buckle slides towards the facing, by 8.4 in full profile at width 1, and is hidden from
  // behind.
  if (!f.facesAway())
    f.canvas.box({f.feet.x + f.faces.x * w * 0.6 - 3, f.feet.y + 29, 6, 6}, 1, f.paint(Palette::amber));
}

void drawSnout(Figure& f, const Beast& beast, Gait gait) {
  // A bite moves the head 8 forward and 6 down. The ears, nose and tusks are measured from the
  // same two numbers, so they follow.
  const double forward = 26 + 8 * gait.reach, height = 42 - 6 * gait.reach;
  const Point head = f.ahead(forward, 0, height), nose = f.ahead(forward + 21, 0, height - 5);
  for (int side : {1, -1}) {
    const Point ear = f.ahead(forward - 4, side * 13, height + (beast.roundEars ? 14 : 24));
    if (beast.roundEars)
      f.disc(ear, 8, f.inked(mix(beast.fur, {240, 160, 160}, 0.6)));
    else
      f.canvas.taper(head, ear, 16, 1, f.inked(darker(beast.fur, 0.2)));
  }
  f.disc(head, 15, f.inked(beast.fur));
  // From behind only the ears and the back of the head are seen.
  if (f.facesAway()) return;
  // The lower jaw drops from 4 to 13 below the nose with the reach. The upper muzzle comes next
  // and covers its top.
  f.canvas.taper(head - Point{0, 7}, nose - Point{0, 4 + 9 * gait.reach}, 12, 7, f.inked({150, 52, 56}));
  f.canvas.taper(blend(head, nose, 0.4), nose, 16, 11, f.inked(lighter(beast.fur, 0.2)));
  f.disc(nose + Point{f.faces.x * 3, 1}, 3.5, f.paint(dark));
  for (int side : {1, -1}) {
    const Point root = f.ahead(forward + 14, side * 7, height - 9);
    if (beast.tusks) f.canvas.taper(root, f.ahead(forward + 27, side * 15, height + 6), 5, 1, f.inked(ivory));
    drawEye(f, head + Point{f.faces.x * 4 + side * (7 - 3 * std::abs(f.faces.x)), 5}, beast.eyes, 2.4);
  }
  if (beast.horn)
    f.canvas.taper(f.ahead(forward + 12, 0, height + 5), f.ahead(forward + 22, 0, height + 30), 8, 1,
                   f.inked(ivory));
}
}  // namespace

Gait gaitOf(const Figure& f) {
  if (f.pose == 0) return {};
  if (f.pose == 1) return {.stride = f.wave()};
  if (f.pose == 3) return {.recoil = f.pulse()};
  return {.reach = std::pow(f.pulse(), 3)};
}

Color gradeColor(char grade) {
  // The digit '1' is 49, and 52 % 4 is 0, so '1' to '4' take the colours in order and '0' takes
  // the last. The unsigned 3 keeps the index from 0 to 3 for any character.
  constexpr Color metals[] = {{120, 150, 110}, {96, 150, 220}, {176, 128, 226}, {244, 140, 56}};
  return metals[(grade + 3u) % 4];
}

void drawBody(Figure& f, const Body& body, Gait gait) {
  const bool armed = body.gun != Gun::None;
  // With a gun an attack is a kick and not a lunge, so the reach moves over to the recoil and is
  // set to zero. The gait is a copy, and the caller's stays as it was.
  if (armed) gait.recoil += std::exchange(gait.reach, 0);
  if (!gait.flies) f.shadow(34 * body.width);
  if (!f.facesAway()) drawBack(f, body, gait);
  drawLegs(f, body, gait);
  const Point feet = f.feet;
  // Shadow and legs are already drawn and stay put; only the upper body moves. At full recoil an
  // armed body goes back 2 and drawArmed adds 6 for the gun, while an unarmed body goes back 8.
  f.feet =
      f.ahead(10 * gait.reach - (armed ? 2 : 8) * gait.recoil, 0, std::abs(gait.stride) * 2 + f.wave() * 0.7);
  // From behind the arms lie under the torso and the cape or pack over it. From the front it is
  // the other way round.
  if (f.facesAway()) drawArms(f, body, gait);
  drawTorso(f, body);
  if (f.facesAway()) drawBack(f, body, gait);
  drawHead(f, body, gait);
  if (!f.facesAway()) drawArms(f, body, gait);
  f.feet = feet;
}

void drawBust(Figure& f, const Body& body) {
  f.canvas.box({f.feet.x - 20, f.feet.y + 56, 40, 14}, 6, f.inked(body.shirt));
  drawHead(f, body, {});
}

void drawBeast(Figure& f, const Beast& beast, Gait gait) {
  f.shadow(46);
  const Point feet = f.feet;
  // Unlike in drawBody, the legs come after this shift and move with the trunk.
  f.feet = f.ahead(14 * gait.reach - 8 * gait.recoil, 0, std::abs(gait.stride) * 3 + f.wave() * 0.6);
  // The product of side and end pairs the legs diagonally, as in a trot. At stride 1 the feet of
  // one pair are at 29 and -7, those of the other at -29 and 7.
  for (int side : {1, -1})
    for (int end : {-1, 1})
      f.canvas.taper(f.ahead(end * 16, side * 9, 28),
                     f.ahead(end * 18 + side * end * gait.stride * 11, side * 11, 3), beast.belly * 0.7,
                     beast.belly * 0.45, f.inked(darker(beast.fur, 0.25)));
  auto tail = [&] {
    f.canvas.taper(f.ahead(-12 - beast.belly, 0, 38), f.ahead(-52, 8 * f.wave(), 52), 7, 2,
                   f.inked(darker(beast.fur, 0.1)));
  };
  // The far end comes before the trunk and the near end after it: from behind the head is far,
  // otherwise the tail.
  f.facesAway() ? drawSnout(f, beast, gait) : tail();
  f.canvas.taper(f.ahead(-16, 0, 34), f.ahead(10, 0, 36), beast.belly * 1.7, beast.belly * 2,
                 f.inked(beast.fur));
  // The roots rise with the belly so that they stay at the trunk's upper edge, however fat the
  // beast is.
  if (beast.spikes)
    for (double along : {-18, -6, 6})
      f.canvas.taper(f.ahead(along, 0, 31 + beast.belly), f.ahead(along - 6, 0, 46 + beast.belly), 8, 1,
                     f.inked(*beast.spikes));
  f.facesAway() ? tail() : drawSnout(f, beast, gait);
  f.feet = feet;
}

void drawSpider(Figure& f, Color shell, Color belly, Gait gait) {
  f.shadow(48);
  for (int side : {1, -1})
    for (int i = 0; i < 4; ++i) {
      // Neighbouring legs, and legs opposite each other, take opposite signs, so four step forward
      // while four go back. Only those going forward lift their feet, by up to 6.
      const double step = (i % 2 ? side : -side) * gait.stride, along = (i - 1.5) * 15;
      const Point knee = f.ahead(along * 1.2 + step * 4, side * 28, 30);
      f.canvas.line(f.ahead(along * 0.4, side * 8, 20), knee, 4.5, f.inked(darker(shell, 0.2)));
      f.canvas.taper(knee, f.ahead(along * 1.9 + step * 8, side * 40, std::max(0.0, step) * 6), 4.5, 1.5,
                     f.inked(darker(shell, 0.2)));
    }
  const Point head = f.ahead(16 + 6 * gait.reach, 0, 22), back = f.ahead(-10, 0, 28);
  // From behind the head must be drawn before the belly that hides it; otherwise it comes after,
  // with fangs and eyes.
  if (f.facesAway()) f.disc(head, 13, f.inked(shell));
  f.canvas.ellipse(back, 22 + 5 * gait.reach, 18 + 5 * gait.reach, f.inked(belly));
  f.glow(back + Point{0, 4}, 17, lighter(belly, 0.7), 0.6 + 0.3 * f.wave());
  if (f.facesAway()) return;
  f.disc(head, 13, f.inked(shell));
  for (int side : {-1, 1}) {
    const Point cheek = head + Point{f.faces.x * 5 + side * 4.5, 0};
    f.canvas.taper(cheek - Point{0, 8}, cheek + Point{f.faces.x * 4, -17}, 4, 0.5, f.inked(ivory));
    drawEye(f, cheek + Point{0, 2}, {255, 220, 90}, 2.4);
  }
}
