#include "platform/screen/sketches.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>

#include "platform/images.h"
#include "platform/screen/colors.h"
#include "platform/screen/controls.h"
#include "platform/screen/lettering.h"
#include "platform/screen/scenery.h"

std::string_view baseName(std::string_view path) {
  path = path.substr(0, path.find(','));
  path.remove_prefix(path.rfind('/') + 1);
  return path.substr(0, path.find('.'));
}

bool containsAny(std::string_view text, std::initializer_list<std::string_view> words) {
  return std::any_of(words.begin(), words.end(),
                     [&](auto word) { return text.find(word) != std::string_view::npos; });
}

namespace {
void words(Sketch& s) {
  bool isBlue = s.name.find("blue") != std::string_view::npos;
  drawCaption(s.canvas, s.words.empty() ? s.name : s.words, s.box, s.box.h * 0.8,
              Paint(s.toned(isBlue ? Color{190, 226, 255} : Color{255, 236, 190}), s.toned({74, 46, 22}),
                    s.style.opacity),
              s.box.h * 0.05);
}

/// A sign of its own for each name, so that things can be told apart.
void icon(Sketch& s) {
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

void head(Sketch& s, Point middle, double r) {
  bool girl = s.name.find("girl") != std::string_view::npos;
  Color hair = girl ? Color{138, 74, 62} : Color{84, 70, 62};
  s.canvas.ellipse(middle, r * 1.08, r * 1.08, s.shaded(hair));
  if (girl)
    s.canvas.box({middle.x - r * 1.08, middle.y - r * 1.3, r * 2.16, r * 1.3}, r * 0.5, s.shaded(hair));
  s.canvas.ellipse(middle - Point{0, r * 0.18}, r * 0.82, r * 0.8, s.paint({240, 200, 168}));
  for (int side : {-1, 1})
    s.canvas.ellipse(middle + Point{side * r * 0.32, -r * 0.16}, r * 0.09, r * 0.13, s.paint({44, 50, 62}));
  s.canvas.line(middle + Point{-r * 0.18, -r * 0.55}, middle + Point{r * 0.18, -r * 0.55}, r * 0.08,
                s.paint({186, 104, 92}));
}

void bust(Sketch& s, double headSize) {
  double r = s.length(headSize);
  Point middle = s.at(0.5, 0.56);
  Color cloth = s.own(0.4, 0.6);
  s.canvas.box({middle.x - r * 1.5, s.box.y, r * 3, middle.y - r * 0.9 - s.box.y}, r * 0.8, s.shaded(cloth));
  head(s, middle, r);
}

void face(Sketch& s) {
  s.canvas.box(s.box, s.length(0.16), s.shaded({70, 88, 118}));
  bust(s, 0.28);
  s.canvas.boxOutline(s.box, s.length(0.16), s.length(0.04), s.paint(Palette::amber, 0.8));
}

void person(Sketch& s) {
  double r = s.length(0.17);
  Point middle{s.at(0.5, 0).x, s.box.y + s.box.h - r * 1.3};
  Color cloth = s.own(0.4, 0.6);
  double shoulders = middle.y - r * 1.1, left = middle.x - r * 1.25, width = r * 2.5;
  for (int side : {-1, 1})
    s.canvas.line({middle.x + side * r * 1.35, shoulders - r * 0.5},
                  {middle.x + side * r * 1.6, std::max(s.box.y + r * 0.3, shoulders - r * 3)}, r * 0.62,
                  s.shaded(darker(cloth, 0.15)));
  s.canvas.box({left, s.box.y, width, shoulders - s.box.y}, r * 0.55, s.shaded(cloth));
  s.canvas.box({left, shoulders - r * 2.9, width, r * 0.35}, 2, s.paint({70, 62, 58}));
  std::array collar{Point{middle.x - r * 0.6, shoulders}, Point{middle.x + r * 0.6, shoulders},
                    Point{middle.x, shoulders - r * 0.8}};
  s.canvas.polygon(collar, s.paint(lighter(cloth, 0.6)));
  head(s, middle, r);
}

void shadow(Sketch& s) {
  s.canvas.glow(s.at(0.5, 0.5), s.box.w / 2, s.box.h / 2, s.paint(Palette::black, 0.5));
}

void stain(Sketch& s) {
  Color color = s.name.find("dilie") != std::string_view::npos ? Color{52, 44, 40} : Color{112, 36, 34};
  s.canvas.ellipse(s.at(0.45, 0.5), s.box.w * 0.36, s.box.h * 0.34, s.paint(color, 0.7));
  s.canvas.ellipse(s.at(0.78, 0.62), s.box.w * 0.14, s.box.h * 0.15, s.paint(color, 0.7));
  s.canvas.ellipse(s.at(0.2, 0.28), s.box.w * 0.1, s.box.h * 0.12, s.paint(color, 0.7));
}

void skull(Sketch& s) {
  s.canvas.ellipse(s.at(0.5, 0.58), s.length(0.38), s.length(0.36), s.shaded({238, 236, 226}));
  s.canvas.box({s.at(0.32, 0).x, s.at(0, 0.08).y, s.box.w * 0.36, s.box.h * 0.3}, s.length(0.08),
               s.shaded({238, 236, 226}));
  for (double x : {0.36, 0.64})
    s.canvas.ellipse(s.at(x, 0.52), s.length(0.1), s.length(0.11), s.paint({50, 46, 50}));
}

void burst(Sketch& s) {
  for (int i = 0; i < 6; ++i) {
    Point way = Point{std::cos(i * M_PI / 6), std::sin(i * M_PI / 6)} * s.length(0.42);
    s.canvas.line(s.at(0.5, 0.5) - way, s.at(0.5, 0.5) + way, s.length(0.16), s.paint({236, 116, 72}));
  }
}

void panel(Sketch& s) {
  if (s.name.starts_with("bg_label"))
    s.canvas.box(s.box, s.box.h * 0.2, s.shaded(namedColor(s.name, Palette::panelEdge)));
  else
    drawPanel(s.canvas, s.box, s.style);
}

void button(Sketch& s) { drawButton(s.canvas, s.box, namedColor(s.name, Palette::buttonTop), s.style); }

void close(Sketch& s) {
  drawButton(s.canvas, s.box, {184, 92, 88}, s.style);
  s.canvas.line(s.at(0.33, 0.33), s.at(0.67, 0.67), s.length(0.09), s.paint(Palette::white));
  s.canvas.line(s.at(0.33, 0.67), s.at(0.67, 0.33), s.length(0.09), s.paint(Palette::white));
}

void back(Sketch& s) {
  drawButton(s.canvas, s.box, Palette::buttonTop, s.style);
  s.canvas.line(s.at(0.58, 0.7), s.at(0.4, 0.5), s.length(0.09), s.paint(Palette::white));
  s.canvas.line(s.at(0.58, 0.3), s.at(0.4, 0.5), s.length(0.09), s.paint(Palette::white));
}

void info(Sketch& s) {
  drawButton(s.canvas, s.box, Palette::buttonTop, s.style);
  s.canvas.ellipse(s.at(0.5, 0.7), s.length(0.06), s.length(0.06), s.paint(Palette::white));
  s.canvas.line(s.at(0.5, 0.54), s.at(0.5, 0.3), s.length(0.09), s.paint(Palette::white));
}

/// A hollow in a panel.
void inset(Sketch& s) {
  double radius = std::min(8.0, s.length(0.25));
  s.canvas.box(s.box, radius, {s.toned({22, 27, 38}), s.toned({29, 35, 49}), s.style.opacity * 0.9});
  s.canvas.boxOutline(s.box, radius, 1.5, s.paint({70, 83, 108}, 0.5));
}

/// A plate for a heading.
void plate(Sketch& s) {
  double radius = std::min(10.0, s.length(0.25));
  s.canvas.box({s.box.x, s.box.y - 2, s.box.w, s.box.h}, radius, s.paint(Palette::black, 0.3));
  s.canvas.box(s.box, radius, {s.toned({64, 82, 122}), s.toned({40, 52, 82}), s.style.opacity});
  s.canvas.boxOutline(s.box, radius, 1.5, s.paint(Palette::amber, 0.65));
}

/// Turns while something is awaited.
void wheel(Sketch& s) {
  constexpr int dots = 10;
  for (int i = 0; i < dots; ++i) {
    double angle = i * 2 * M_PI / dots, size = s.length(0.045 + 0.05 * i / dots);
    Point at = s.at(0.5, 0.5) + Point{std::sin(angle), std::cos(angle)} * s.length(0.38);
    s.canvas.ellipse(at, size, size, s.paint({226, 236, 252}, 0.2 + 0.8 * i / dots));
  }
}

/// The frame of an item, in the colour that its name says.
void frame(Sketch& s) {
  bool isPlain = s.name.find("gray") != std::string_view::npos;
  Color edge = isPlain ? Color{120, 132, 154} : namedColor(s.name, Palette::amber);
  double radius = s.length(0.14);
  s.canvas.box(s.box, radius,
               {s.toned(mix(edge, {24, 29, 40}, 0.55)), s.toned({27, 33, 46}), s.style.opacity});
  double width = s.length(s.name.find("sel") == std::string_view::npos ? 0.04 : 0.07);
  s.canvas.boxOutline(s.box, radius, width, s.paint(lighter(edge, 0.15)));
}

/// Points to the upper right.
void hand(Sketch& s) {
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
void bubble(Sketch& s) {
  constexpr Color paper{255, 248, 226};
  const double tail = s.box.h * 0.2, radius = (s.box.h - tail) * 0.3;
  const Rect body{s.box.x, s.box.y + tail, s.box.w, s.box.h - tail};
  const std::array tip{Point{s.box.x, s.box.y}, Point{s.box.x + radius, body.y + radius},
                       Point{s.box.x + radius + tail * 1.4, body.y}};
  s.canvas.polygon(tip, s.paint(paper));
  s.canvas.box(body, radius, s.paint(paper));
  s.canvas.boxOutline(body, radius, 1.5, s.paint({190, 160, 110}));
}

void line(Sketch& s) { s.canvas.box(s.box, s.box.h / 2, s.paint({150, 166, 194}, 0.6)); }

void bar(Sketch& s) {
  s.canvas.box(s.box, std::min(6.0, s.box.h / 2), s.shaded(namedColor(s.name, Palette::green)));
}

void chest(Sketch& s) {
  Color color = s.own(0.5, 0.8);
  bool open = s.name.find("open") != std::string_view::npos;
  s.canvas.box({s.at(0.1, 0).x, s.at(0, 0.08).y, s.box.w * 0.8, s.box.h * 0.46}, s.length(0.06),
               s.shaded(color));
  s.canvas.box({s.at(0.08, 0).x, s.at(0, open ? 0.68 : 0.5).y, s.box.w * 0.84, s.box.h * 0.3}, s.length(0.14),
               s.shaded(darker(color, 0.15)));
  if (open) s.canvas.glow(s.at(0.5, 0.6), s.box.w * 0.4, s.box.h * 0.2, s.paint({255, 240, 190}));
  s.canvas.box({s.at(0.43, 0).x, s.at(0, 0.4).y, s.box.w * 0.14, s.box.h * 0.2}, s.length(0.03),
               s.paint(lighter(color, 0.6)));
}

void star(Sketch& s) {
  for (int i = 0; i < 5; ++i) {
    auto corner = [&](double turn, double r) {
      double angle = (i + turn) * 2 * M_PI / 5;
      return s.at(0.5, 0.48) + Point{std::sin(angle), std::cos(angle)} * s.length(r);
    };
    std::array ray{s.at(0.5, 0.48), corner(-0.5, 0.22), corner(0, 0.5), corner(0.5, 0.22)};
    s.canvas.polygon(ray, s.paint(Palette::amber));
  }
}

void arrow(Sketch& s) {
  s.canvas.line(s.at(0.15, 0.5), s.at(0.6, 0.5), s.length(0.24), s.paint(Palette::amber));
  std::array tip{s.at(0.55, 0.85), s.at(0.95, 0.5), s.at(0.55, 0.15)};
  s.canvas.polygon(tip, s.paint(Palette::amber));
}

void glow(Sketch& s) {
  s.canvas.glow(s.at(0.5, 0.5), s.box.w / 2, s.box.h / 2, s.paint({255, 236, 190}, 0.7));
}

void nothing(Sketch&) {}

/// A picture that nobody has described: its colour and name tell it from others.
void unknown(Sketch& s) {
  Color color = s.own(0.35, 0.62);
  if (s.box.w >= 600 && s.box.h >= 350) {  // a whole background
    Color sky = mix(Palette::night, color, 0.35);
    s.canvas.box(s.box, 0, Paint(s.toned(lighter(sky, 0.06)), s.toned(darker(sky, 0.25)), s.style.opacity));
    return;
  }
  double radius = std::min(8.0, s.length(0.2));
  s.canvas.box(s.box, radius, s.shaded(color));
  s.canvas.boxOutline(s.box, radius, 1, s.paint(lighter(color, 0.4), 0.6));
  drawCaption(s.canvas, s.name, s.box, 13, Paint(Palette::white, s.style.opacity * 0.75));
}
}  // namespace

Color namedColor(std::string_view name, Color otherwise) {
  static constexpr std::pair<std::string_view, Color> colors[] = {
      {"red", {196, 84, 78}},     {"fire", {206, 96, 66}},  {"orange", {212, 134, 62}},
      {"yellow", {206, 150, 66}}, {"gold", {206, 150, 66}}, {"thunder", {216, 176, 76}},
      {"green", {96, 154, 90}},   {"blue", {84, 124, 178}}, {"ice", {110, 172, 206}},
      {"purple", {142, 98, 182}}, {"gray", {104, 110, 120}}};
  for (const auto& [word, color] : colors)
    if (name.find(word) != std::string_view::npos) return color;
  return otherwise;
}

void drawPanel(Canvas& canvas, Rect box, const SketchStyle& style) {
  double radius = std::min({10.0, box.w / 4, box.h / 4});
  canvas.box(
      box, radius,
      Paint(tinted(Palette::panelTop, style.tint), tinted(Palette::panelBottom, style.tint), style.opacity));
  canvas.boxOutline(box, radius, 1.5, Paint(tinted(Palette::panelEdge, style.tint), style.opacity * 0.7));
}

void drawButton(Canvas& canvas, Rect box, Color color, const SketchStyle& style) {
  double radius = std::min(12.0, std::min(box.w, box.h) * 0.28);
  if (style.gray) color = {104, 110, 120};
  canvas.box({box.x, box.y - 2, box.w, box.h}, radius, Paint(Palette::black, style.opacity * 0.3));
  canvas.box(box, radius,
             Paint(tinted(color, style.tint), tinted(darker(color, 0.3), style.tint), style.opacity));
  canvas.boxOutline(box, radius, 1.5, Paint(tinted(lighter(color, 0.4), style.tint), style.opacity * 0.8));
}

void drawSketch(Canvas& canvas, std::string_view file, Rect box, const SketchStyle& style) {
  static const std::unordered_map<std::string_view, SketchLook> looks{
      {"text", words},        {"icon", icon},     {"face", face},       {"person", person},
      {"shadow", shadow},     {"stain", stain},   {"skull", skull},     {"burst", burst},
      {"panel", panel},       {"button", button}, {"close", close},     {"back", back},
      {"info", info},         {"line", line},     {"bar", bar},         {"chest", chest},
      {"star", star},         {"arrow", arrow},   {"glow", glow},       {"none", nothing},
      {"inset", inset},       {"plate", plate},   {"frame", frame},     {"wheel", wheel},
      {"ground", drawGround}, {"road", drawRoad}, {"house", drawHouse}, {"tree", drawTree},
      {"rock", drawRock},     {"wall", drawWall}, {"lamp", drawLamp},   {"wreck", drawWreck},
      {"hand", hand},         {"bubble", bubble}};
  if (box.w <= 0 || box.h <= 0) return;
  const PictureSketch* known = pictureSketch(file);
  Sketch sketch{canvas, baseName(file), known ? std::string_view(known->words) : "", box, style};
  if (!known) return unknown(sketch);
  auto found = looks.find(known->look);
  SketchLook look = found == looks.end() ? findControlLook(known->look) : found->second;
  (look ? look : unknown)(sketch);
}
