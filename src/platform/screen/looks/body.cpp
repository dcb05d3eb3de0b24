#include "platform/screen/looks/body.h"

namespace {
using namespace Material;

void drawLegs(Figure& f, const Body& body) {
  double stride = body.walks ? f.wave() : 0;
  for (int side : {-1, 1}) {
    double lift = std::max(0.0, side * stride) * 6;
    Point foot = f.at(side * 8 * body.width + f.faces.x * side * stride * 11, 3 + lift);
    f.canvas.line(f.at(side * 7 * body.width, 32), foot, 10 * body.width, f.paint(body.trousers));
    f.canvas.line(foot, foot + Point{f.faces.x * 4, 0}, 8, f.paint(dark));
  }
}

void drawArms(Figure& f, const Body& body, double lean) {
  Point hands = f.at(lean, 52) + f.faces * (16 + 18 * body.reach);
  for (int side : {-1, 1}) {
    Point shoulder = f.at(lean + side * 15 * body.width, 60);
    Point hand =
        body.armed || body.reach > 0 ? hands + Point{side * 5.0, 0} : f.at(lean + side * 19 * body.width, 38);
    f.canvas.line(shoulder, hand, 8 * body.width, f.paint(darker(body.wild ? body.skin : body.shirt, 0.12)));
    f.canvas.ellipse(hand, 5, 5, f.paint(body.skin));
    if (body.wild && body.reach > 0)
      for (int claw : {-1, 0, 1})
        f.canvas.line(hand, hand + f.faces * 11 + Point{claw * 4.0, claw * 2.0}, 2.2,
                      f.paint({236, 232, 214}));
  }
  if (!body.armed) return;
  Point grip = f.at(lean, 54) + f.faces * 12, muzzle = grip + f.faces * 42;
  f.canvas.line(grip, muzzle, 7, f.paint(dark));
  f.canvas.line(grip + f.faces * 14, grip + f.faces * 30, 10, f.paint(metal));
}

void drawHead(Figure& f, const Body& body, double lean) {
  Point head = f.at(lean, 88);
  f.canvas.ellipse(head, 21, 20, f.shaded(body.hat));
  if (f.faces.y > 0.6) return;  // seen from behind
  Point face = head + Point{f.faces.x * 8, f.faces.y * 5 - 2};
  f.canvas.ellipse(face, 15 - 4 * std::abs(f.faces.x), 13, f.paint(body.skin));
  double apart = 6 * std::max(0.35, std::abs(f.faces.y));
  Color eyes = body.wild ? Color{236, 72, 56} : dark;
  for (int side : {-1, 1})
    f.canvas.ellipse(face + Point{f.faces.x * 4 + side * apart, 1}, 2.4, 3.2, f.paint(eyes));
  if (body.wild) f.canvas.line(face + Point{-5, -7}, face + Point{5, -7}, 2.5, f.paint(dark));
}
}  // namespace

void drawBody(Figure& f, const Body& body) {
  double bob = body.walks ? std::abs(f.wave()) * 2 : f.wave() * 0.8, lean = f.faces.x * 6 * body.reach;
  f.shadow(34 * body.width);
  drawLegs(f, body);
  f.feet.y += bob;
  bool away = f.faces.y > 0.3;
  if (away) drawArms(f, body, lean);
  Rect torso{f.feet.x + lean - 16 * body.width, f.feet.y + 28, 32 * body.width, 42};
  f.canvas.box(torso, 12, f.shaded(body.shirt));
  f.canvas.box({torso.x, torso.y, torso.w, 8}, 3, f.paint(darker(body.trousers, 0.2)));
  if (!away) drawArms(f, body, lean);
  drawHead(f, body, lean);
  f.feet.y -= bob;
}
