// What stands on a map whose pictures are not drawn yet.
#pragma once

#include <algorithm>
#include <string_view>

#include "platform/screen/canvas.h"
#include "platform/screen/colors.h"
#include "platform/screen/sketches.h"

/// A picture to be sketched in its box.
struct Sketch {
  Canvas& canvas;
  std::string_view name, words;
  Rect box;
  SketchStyle style;

  Color toned(Color color) const {
    int gray = (color.r * 3 + color.g * 6 + color.b) / 10;
    return tinted(style.gray ? Color{gray, gray, gray} : color, style.tint);
  }
  Paint paint(Color color, double opacity = 1) const { return {toned(color), opacity * style.opacity}; }
  Paint shaded(Color color, double opacity = 1) const {
    return {toned(lighter(color, 0.12)), toned(darker(color, 0.18)), opacity * style.opacity};
  }
  Color own(double strength, double brightness) const { return colorOf(name, strength, brightness); }
  /// A place in fractions of the box.
  Point at(double x, double y) const { return {box.x + box.w * x, box.y + box.h * y}; }
  /// A length in fractions of the smaller side.
  double length(double part) const { return std::min(box.w, box.h) * part; }
};

void drawGround(Sketch& s);
void drawRoad(Sketch& s);
void drawHouse(Sketch& s);
void drawTree(Sketch& s);
void drawRock(Sketch& s);
void drawWall(Sketch& s);
void drawLamp(Sketch& s);
void drawWreck(Sketch& s);
