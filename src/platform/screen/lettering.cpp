#include "platform/screen/lettering.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/utf8.h"
#include "platform/screen/glyphs.h"

namespace {
/// A line of any length is drawn in short pieces, and only those that lie on the canvas.
std::string_view takePiece(std::string_view& text) {
  constexpr size_t longest = 96;  // bytes
  size_t end = 0;
  while (end < std::min(text.size(), longest)) end += characterSize(text.substr(end));
  const std::string_view piece = text.substr(0, end);
  text.remove_prefix(piece.size());
  return piece;
}

/// Letters have whole pixels. These are never more than asked for: a line that grows out of the box that it
/// was measured for would lose its edges.
double pixelsOf(double fontSize, double scale) { return std::floor(fontSize * scale + 1e-6); }

/// About the middle of its box.
void drawPiece(Canvas& canvas, std::string_view text, Rect box, double fontSize, double outline,
               const Paint& paint) {
  constexpr double largest = 200;  // pixels; larger letters are stretched
  const double scale = std::min(canvas.scale(), largest / fontSize), margin = outline + fontSize / 4;
  if (!canvas.touch({box.x - margin, box.y - margin, box.w + 2 * margin, box.h + 2 * margin})) return;
  const auto letters = textBitmap(text, static_cast<int>(pixelsOf(fontSize, scale)),
                                  static_cast<int>(std::ceil(std::min(outline, fontSize) * scale)));
  if (!letters) return;
  const double w = letters->width / scale, h = letters->height / scale;
  Rect at{box.x + (box.w - w) / 2, box.y + (box.h - h) / 2, w, h};
  const Transform& t = canvas.transform();
  if (t.b == 0 && t.c == 0) {  // upright: sharp when it starts at a whole pixel
    const Point corner = t.apply({at.x, at.y + at.h});
    at.x += (std::floor(corner.x + 0.5) - corner.x) / t.a;
    at.y += (std::floor(corner.y + 0.5) - corner.y) / t.d;
  }
  canvas.bitmap(*letters, {0, 0, double(letters->width), double(letters->height)}, at, paint);
}
}  // namespace

void drawLine(Canvas& canvas, std::string_view text, Rect box, double align, double fontSize,
              const Paint& paint, double outline) {
  const double pixels = pixelsOf(fontSize, canvas.scale());
  if (!(pixels >= 1)) return;
  std::vector<std::pair<std::string_view, double>> pieces;
  double width = 0;
  while (!text.empty()) {
    const std::string_view piece = takePiece(text);
    width += pieces.emplace_back(piece, measureWithFont(piece, pixels).w / canvas.scale()).second;
  }
  auto draw = [&](double grown, Color color) {
    Rect at{box.x + (box.w - width) * align, box.y + box.h / 2 - fontSize * 0.6, 0, fontSize * 1.2};
    for (const auto& [piece, pieceWidth] : pieces) {
      at.x += std::exchange(at.w, pieceWidth);
      drawPiece(canvas, piece, at, fontSize, grown, Paint(color, paint.opacity));
    }
  };
  if (outline > 0) draw(outline, paint.bottom);
  draw(0, paint.top);
}

void drawCaption(Canvas& canvas, std::string_view text, Rect box, double largest, const Paint& paint,
                 double outline) {
  constexpr double smallest = 8;
  double width = measureWithFont(text, largest).w;
  if (width <= 0) return;
  double size = std::min({largest, largest * (box.w - 6) / width, box.h * 0.8});
  if (size >= smallest) drawLine(canvas, text, box, 0.5, size, paint, outline);
}
