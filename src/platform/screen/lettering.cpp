#include "platform/screen/lettering.h"

#include <algorithm>
#include <cmath>

#include "platform/screen/glyphs.h"

void drawLine(Canvas& canvas, std::string_view text, Rect box, double align, double fontSize,
              const Paint& paint, double outline) {
  double scale = canvas.scale();
  if (scale <= 0) return;
  int pixels = static_cast<int>(std::lround(fontSize * scale));
  auto show = [&](int grown, Color color) {
    const Bitmap* letters = textBitmap(text, pixels, grown);
    if (!letters) return;
    double w = letters->width / scale, h = letters->height / scale;
    Rect at{box.x + (box.w - w) * align, box.y + (box.h - h) / 2, w, h};
    const Transform& t = canvas.transform();
    if (t.b == 0 && t.c == 0) {  // upright: sharp when it starts at a whole pixel
      Point corner = t.apply({at.x, at.y + at.h});
      at.x += (std::round(corner.x) - corner.x) / t.a;
      at.y += (std::round(corner.y) - corner.y) / t.d;
    }
    canvas.bitmap(*letters, {0, 0, double(letters->width), double(letters->height)}, at, color,
                  paint.opacity);
  };
  int grown = static_cast<int>(std::ceil(outline * scale));
  if (grown > 0) show(grown, paint.bottom);
  show(0, paint.top);
}

void drawCaption(Canvas& canvas, std::string_view text, Rect box, double largest, const Paint& paint,
                 double outline) {
  constexpr double smallest = 8;
  double width = measureWithFont(text, largest).w;
  if (width <= 0) return;
  double size = std::min({largest, largest * (box.w - 6) / width, box.h * 0.8});
  if (size >= smallest) drawLine(canvas, text, box, 0.5, size, paint, outline);
}
