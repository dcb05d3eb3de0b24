// Texts on a canvas.
#pragma once

#include <string_view>

#include "platform/screen/canvas.h"

/// Draws a line in a box, from its left edge (align 0) to its right (1). The paint's bottom colour is the
/// outline's.
void drawLine(Canvas& canvas, std::string_view text, Rect box, double align, double fontSize,
              const Paint& paint, double outline = 0);
/// Draws a caption in the middle of a box, as large as fits; nothing when that is too small to read.
void drawCaption(Canvas& canvas, std::string_view text, Rect box, double largest, const Paint& paint,
                 double outline = 0);
