// Plain shapes in place of pictures that are not drawn yet. The looks stand in looks/.
#pragma once

#include "platform/screen/drawing.h"

/// A picture to be sketched in its box.
struct Sketch : Drawing {
  std::string_view name, words;
  Rect box;

  Color own(double strength, double brightness) const { return colorOf(name, strength, brightness); }
  /// Gives a place in fractions of the box.
  Point at(double x, double y) const { return {box.x + box.w * x, box.y + box.h * y}; }
  /// Gives a length in fractions of the box's smaller side.
  double length(double part) const { return std::min(box.w, box.h) * part; }

  using Look = void (*)(Sketch&);
  static bool add(std::string_view name, Look look);
};

/// SKETCH(tree) { s.canvas.line(...); } is the look "tree" of pictures.txt.
#define SKETCH(name)                                                                  \
  void sketch_##name(Sketch&);                                                        \
  [[maybe_unused]] const bool sketchAdded_##name = Sketch::add(#name, sketch_##name); \
  void sketch_##name([[maybe_unused]] Sketch& s)

void drawSketch(Canvas& canvas, std::string_view file, Rect box);

void drawPanel(Canvas& canvas, Rect box);
void drawButton(Canvas& canvas, Rect box, Color color);
/// Gives the name of a picture without its folder and ending: "icon_gold" for "image/icon_gold.png".
std::string_view baseName(std::string_view path);
/// Gives the colour that a name mentions, such as "red" or "fire", else the other one.
Color namedColor(std::string_view name, Color otherwise);
bool containsAny(std::string_view text, std::initializer_list<std::string_view> words);
