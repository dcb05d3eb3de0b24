// Plain shapes in place of pictures that are not drawn yet.
#pragma once

#include <string_view>

#include "platform/screen/canvas.h"

struct SketchStyle {
  Color tint{255, 255, 255};
  double opacity = 1;
  bool gray = false;
};

void drawSketch(Canvas& canvas, std::string_view file, Rect box, const SketchStyle& style);

void drawPanel(Canvas& canvas, Rect box, const SketchStyle& style);
void drawButton(Canvas& canvas, Rect box, Color color, const SketchStyle& style);
/// What remains of a picture's name or an element's: "image/icon_gold.png" gives "icon_gold".
std::string_view baseName(std::string_view path);
/// Many names say their colour.
Color namedColor(std::string_view name, Color otherwise);
bool containsAny(std::string_view text, std::initializer_list<std::string_view> words);
