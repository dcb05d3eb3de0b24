#include "platform/screen/sketch.h"

#include <map>

#include "core/error.h"
#include "platform/screen/lettering.h"
#include "platform/ui/images.h"

namespace {
auto& looks() {
  static std::map<std::string_view, Sketch::Look> byName;
  return byName;
}

/// A picture that nobody has described: its colour and name tell it from others.
void unknown(Sketch& s) {
  Color color = s.own(0.35, 0.62);
  if (s.box.w >= 600 && s.box.h >= 350) {  // a whole background
    Color sky = mix(Palette::night, color, 0.35);
    s.canvas.box(s.box, 0, Paint(lighter(sky, 0.06), darker(sky, 0.25)));
    return;
  }
  double radius = std::min(8.0, s.length(0.2));
  s.canvas.box(s.box, radius, s.shaded(color));
  s.canvas.boxOutline(s.box, radius, 1, s.paint(lighter(color, 0.4), 0.6));
  drawCaption(s.canvas, s.name, s.box, 13, Paint(Palette::white, 0.75));
}
}  // namespace

bool Sketch::add(std::string_view name, Look look) {
  check(looks().emplace(name, look).second, "two sketches are named " + std::string(name));
  return true;
}

void drawSketch(Canvas& canvas, std::string_view file, Rect box) {
  if (box.w <= 0 || box.h <= 0) return;
  const PictureSketch* known = pictureSketch(file);
  Sketch sketch{{canvas}, baseName(file), known ? std::string_view(known->words) : "", box};
  auto look = known ? looks().find(known->look) : looks().end();
  (look == looks().end() ? unknown : look->second)(sketch);
}

void drawPanel(Canvas& canvas, Rect box) {
  double radius = std::min({10.0, box.w / 4, box.h / 4});
  canvas.box(box, radius, Paint(Palette::panelTop, Palette::panelBottom));
  canvas.boxOutline(box, radius, 1.5, Paint(Palette::panelEdge, 0.7));
}

void drawButton(Canvas& canvas, Rect box, Color color) {
  double radius = std::min(12.0, std::min(box.w, box.h) * 0.28);
  canvas.box({box.x, box.y - 2, box.w, box.h}, radius, Paint(Palette::black, 0.3));
  canvas.box(box, radius, Paint(color, darker(color, 0.3)));
  canvas.boxOutline(box, radius, 1.5, Paint(lighter(color, 0.4), 0.8));
}

std::string_view baseName(std::string_view path) {
  path = path.substr(0, path.find(','));
  path.remove_prefix(path.rfind('/') + 1);
  return path.substr(0, path.find('.'));
}

bool containsAny(std::string_view text, std::initializer_list<std::string_view> words) {
  return std::any_of(words.begin(), words.end(),
                     [&](auto word) { return text.find(word) != std::string_view::npos; });
}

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
