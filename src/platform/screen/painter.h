// Draws an element and all below it. What has no picture file gets a plain shape instead.
#pragma once

#include <string_view>

#include "platform/screen/canvas.h"
#include "platform/screen/sketches.h"
#include "platform/widgets.h"

class Painter {
 public:
  explicit Painter(Canvas& canvas) : canvas_(canvas) {}
  void draw(const HXUIElement& element, const Transform& parentToPixels);

 private:
  using Look = void (Painter::*)(const HXUIElement& element);
  static Look lookOf(const HXUIElement& element);

  void drawClipped(const HXUIElement& element, const Transform& toPixels);
  void drawChildren(const HXUIElement& element, const Transform& toPixels, bool behind);

  void image(const HXUIElement& element);
  void stretchedImage(const HXUIElement& element);
  void container(const HXUIElement& element);
  void button(const HXUIElement& element);
  void checkBox(const HXUIElement& element);
  void progress(const HXUIElement& element);
  void colorLayer(const HXUIElement& element);
  void label(const HXUIElement& element);
  void digits(const HXUIElement& element);
  void particles(const HXUIElement& element);
  void armature(const HXUIElement& element);

  SketchStyle styleOf(const HXUIElement& element) const;
  /// False when the file is missing.
  bool picture(const HXUIElement& element, std::string_view file, bool gray = false);

  Canvas& canvas_;
};
