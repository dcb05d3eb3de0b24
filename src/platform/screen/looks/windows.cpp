// What windows are made of: panels, buttons, icons.
#include <algorithm>
#include <array>

#include "platform/screen/lettering.h"
#include "platform/screen/sketch.h"

namespace {
SKETCH(text) {
  bool isBlue = s.name.find("blue") != std::string_view::npos;
  drawCaption(s.canvas, s.words.empty() ? s.name : s.words, s.box, s.box.h * 0.8,
              Paint(isBlue ? Color{190, 226, 255} : Color{255, 236, 190}, Color{74, 46, 22}), s.box.h * 0.05);
}

/// A sign of its own for each name, so that things can be told apart.
SKETCH(icon) {
  Color ground = s.own(0.4, 0.5), sign = s.own(0.3, 0.95);
  s.canvas.box(s.box, s.length(0.18), s.shaded(ground));
  s.canvas.boxOutline(s.box, s.length(0.18), s.length(0.03), s.paint(lighter(ground, 0.45), 0.7));
  double r = s.length(0.27);
  Point middle = s.at(0.5, 0.5);
  switch (hashText(s.name) / 360 % 6) {
    case 0:
      s.canvas.ellipse(middle, r, r, s.shaded(sign));
      break;
    case 1:
      s.canvas.ring(middle, r, r, r * 0.4, s.shaded(sign));
      break;
    case 2: {
      std::array diamond{middle + Point{0, r * 1.15}, middle + Point{r, 0}, middle - Point{0, r * 1.15},
                         middle - Point{r, 0}};
      s.canvas.polygon(diamond, s.shaded(sign));
      break;
    }
    case 3: {
      std::array shield{middle + Point{-r, r}, middle + Point{r, r}, middle + Point{r, -r * 0.2},
                        middle - Point{0, r * 1.2}, middle + Point{-r, -r * 0.2}};
      s.canvas.polygon(shield, s.shaded(sign));
      break;
    }
    case 4:
      s.canvas.line(middle - Point{r * 0.8, 0}, middle + Point{r * 0.8, 0}, r * 0.6, s.shaded(sign));
      s.canvas.line(middle - Point{0, r * 0.8}, middle + Point{0, r * 0.8}, r * 0.6, s.shaded(sign));
      break;
    default:
      s.canvas.line(middle + Point{-r * 0.8, -r * 0.8}, middle + Point{r * 0.8, r * 0.8}, r * 0.5,
                    s.shaded(sign));
      s.canvas.ellipse(middle + Point{r * 0.5, r * 0.5}, r * 0.5, r * 0.5, s.shaded(lighter(sign, 0.3)));
  }
}

SKETCH(panel) {
  if (s.name.starts_with("bg_label"))
    s.canvas.box(s.box, s.box.h * 0.2, s.shaded(namedColor(s.name, Palette::panelEdge)));
  else
    drawPanel(s.canvas, s.box);
}

SKETCH(button) { drawButton(s.canvas, s.box, namedColor(s.name, Palette::buttonTop)); }

SKETCH(close) {
  drawButton(s.canvas, s.box, {184, 92, 88});
  s.canvas.line(s.at(0.33, 0.33), s.at(0.67, 0.67), s.length(0.09), s.paint(Palette::white));
  s.canvas.line(s.at(0.33, 0.67), s.at(0.67, 0.33), s.length(0.09), s.paint(Palette::white));
}

SKETCH(back) {
  drawButton(s.canvas, s.box, Palette::buttonTop);
  s.canvas.line(s.at(0.58, 0.7), s.at(0.4, 0.5), s.length(0.09), s.paint(Palette::white));
  s.canvas.line(s.at(0.58, 0.3), s.at(0.4, 0.5), s.length(0.09), s.paint(Palette::white));
}

SKETCH(info) {
  drawButton(s.canvas, s.box, Palette::buttonTop);
  s.canvas.ellipse(s.at(0.5, 0.7), s.length(0.06), s.length(0.06), s.paint(Palette::white));
  s.canvas.line(s.at(0.5, 0.54), s.at(0.5, 0.3), s.length(0.09), s.paint(Palette::white));
}

/// A hollow in a panel.
SKETCH(inset) {
  double radius = std::min(8.0, s.length(0.25));
  s.canvas.box(s.box, radius, {Color{22, 27, 38}, Color{29, 35, 49}, 0.9});
  s.canvas.boxOutline(s.box, radius, 1.5, s.paint({70, 83, 108}, 0.5));
}

/// A plate for a heading.
SKETCH(plate) {
  double radius = std::min(10.0, s.length(0.25));
  s.canvas.box({s.box.x, s.box.y - 2, s.box.w, s.box.h}, radius, s.paint(Palette::black, 0.3));
  s.canvas.box(s.box, radius, {Color{64, 82, 122}, Color{40, 52, 82}});
  s.canvas.boxOutline(s.box, radius, 1.5, s.paint(Palette::amber, 0.65));
}

/// Turns while something is awaited.
SKETCH(wheel) {
  constexpr int dots = 10;
  for (int i = 0; i < dots; ++i) {
    double angle = i * 2 * M_PI / dots, size = s.length(0.045 + 0.05 * i / dots);
    Point at = s.at(0.5, 0.5) + Point{std::sin(angle), std::cos(angle)} * s.length(0.38);
    s.canvas.ellipse(at, size, size, s.paint({226, 236, 252}, 0.2 + 0.8 * i / dots));
  }
}

/// The frame of an item, in the colour that its name says. Who sees no difference between red and green, or
/// blue and purple, tells them by how bright they are.
SKETCH(frame) {
  static constexpr std::pair<std::string_view, Color> qualities[] = {
      {"gray", {120, 132, 154}},  {"green", {96, 154, 90}},   {"blue", {92, 142, 218}},
      {"purple", {124, 58, 186}}, {"yellow", {204, 142, 20}}, {"red", {180, 46, 44}}};
  const auto* quality = std::ranges::find_if(
      qualities, [&](const auto& each) { return s.name.find(each.first) != std::string_view::npos; });
  const Color edge = quality == std::end(qualities) ? namedColor(s.name, Palette::amber) : quality->second;
  double radius = s.length(0.14);
  s.canvas.box(s.box, radius, {mix(edge, {24, 29, 40}, 0.55), Color{27, 33, 46}});
  double width = s.length(s.name.find("sel") == std::string_view::npos ? 0.04 : 0.07);
  s.canvas.boxOutline(s.box, radius, width, s.paint(lighter(edge, 0.15)));
}

/// Points to the upper right.
SKETCH(hand) {
  constexpr Color skin{250, 216, 180}, cuff{72, 104, 164};
  auto part = [&](Point from, Point to, double width, Color color) {
    s.canvas.line(s.at(from.x, from.y), s.at(to.x, to.y), s.length(width), s.paint(color));
  };
  for (double edge : {0.05, 0.0}) {  // a dark rim first
    const Color outline{60, 44, 36};
    part({0.12, 0.12}, {0.2, 0.2}, 0.26 + edge, edge > 0 ? outline : cuff);
    part({0.3, 0.3}, {0.42, 0.42}, 0.34 + edge, edge > 0 ? outline : skin);
    part({0.42, 0.5}, {0.9, 0.9}, 0.13 + edge, edge > 0 ? outline : skin);
    part({0.5, 0.36}, {0.62, 0.46}, 0.13 + edge, edge > 0 ? outline : skin);
    part({0.32, 0.5}, {0.36, 0.64}, 0.12 + edge, edge > 0 ? outline : skin);
  }
}

/// What is said by whatever is at its lower left corner.
SKETCH(bubble) {
  constexpr Color paper{255, 248, 226};
  const double tail = s.box.h * 0.2, radius = (s.box.h - tail) * 0.3;
  const Rect body{s.box.x, s.box.y + tail, s.box.w, s.box.h - tail};
  const std::array tip{Point{s.box.x, s.box.y}, Point{s.box.x + radius, body.y + radius},
                       Point{s.box.x + radius + tail * 1.4, body.y}};
  s.canvas.polygon(tip, s.paint(paper));
  s.canvas.box(body, radius, s.paint(paper));
  s.canvas.boxOutline(body, radius, 1.5, s.paint({190, 160, 110}));
}

SKETCH(line) { s.canvas.box(s.box, s.box.h / 2, s.paint({150, 166, 194}, 0.6)); }

SKETCH(bar) { s.canvas.box(s.box, std::min(6.0, s.box.h / 2), s.shaded(namedColor(s.name, Palette::green))); }

SKETCH(chest) {
  Color color = s.name.ends_with("_nor") ? Color{112, 118, 132} : Color{214, 154, 62};
  bool open = containsAny(s.name, {"open", "_sel"});
  s.canvas.box({s.at(0.1, 0).x, s.at(0, 0.08).y, s.box.w * 0.8, s.box.h * 0.46}, s.length(0.06),
               s.shaded(color));
  s.canvas.box({s.at(0.08, 0).x, s.at(0, open ? 0.68 : 0.5).y, s.box.w * 0.84, s.box.h * 0.3}, s.length(0.14),
               s.shaded(darker(color, 0.15)));
  if (open) s.canvas.glow(s.at(0.5, 0.6), s.box.w * 0.4, s.box.h * 0.2, s.paint({255, 240, 190}));
  s.canvas.box({s.at(0.43, 0).x, s.at(0, 0.4).y, s.box.w * 0.14, s.box.h * 0.2}, s.length(0.03),
               s.paint(lighter(color, 0.6)));
}

SKETCH(star) {
  for (int i = 0; i < 5; ++i) {
    auto corner = [&](double turn, double r) {
      double angle = (i + turn) * 2 * M_PI / 5;
      return s.at(0.5, 0.48) + Point{std::sin(angle), std::cos(angle)} * s.length(r);
    };
    std::array ray{s.at(0.5, 0.48), corner(-0.5, 0.22), corner(0, 0.5), corner(0.5, 0.22)};
    s.canvas.polygon(ray, s.paint(s.name.ends_with("_sel") ? Color{92, 100, 118} : Palette::amber));
  }
}

/// Points upwards.
SKETCH(chevron) {
  for (double side : {0.0, 1.0})
    s.canvas.line(s.at(side, 0.1), s.at(0.5, 0.9), s.length(0.36), s.paint({255, 250, 228}, 0.95));
}

/// Marks a place on a map, in the colour that its name says.
SKETCH(pin) {
  const Color color = namedColor(s.name, Palette::amber);
  const Point middle = s.at(0.5, 0.5);
  const double r = s.length(0.46);
  s.canvas.glow(s.at(0.5, 0.3), r * 1.5, r * 1.1, s.paint(Palette::black, 0.55));
  s.canvas.ellipse(middle, r, r, s.shaded({244, 238, 222}));
  s.canvas.ellipse(middle, r * 0.84, r * 0.84, s.shaded(color));
  s.canvas.ellipse(s.at(0.5, 0.68), r * 0.5, r * 0.24, s.paint(Palette::white, 0.22));
}

SKETCH(arrow) {
  s.canvas.line(s.at(0.15, 0.5), s.at(0.6, 0.5), s.length(0.24), s.paint(Palette::amber));
  std::array tip{s.at(0.55, 0.85), s.at(0.95, 0.5), s.at(0.55, 0.15)};
  s.canvas.polygon(tip, s.paint(Palette::amber));
}

SKETCH(glow) { s.canvas.glow(s.at(0.5, 0.5), s.box.w / 2, s.box.h / 2, s.paint({255, 236, 190}, 0.7)); }

SKETCH(none) {}

}  // namespace
