// Pictures and texts as bitmaps.
#pragma once

#include <memory>
#include <string_view>

#include "platform/screen/canvas.h"

/// Gives the picture of a file, or null when there is none. It holds until the next call.
const Bitmap* pictureFile(std::string_view path);

/// Draws a line in white, its letters so many pixels high, grown by an outline. Null when no font is
/// installed.
std::unique_ptr<Bitmap> textBitmap(std::string_view line, int pixels, int outline);
/// Gives the width and height of a line as it is drawn.
Size measureWithFont(std::string_view line, double fontSize);
bool isFontInstalled();

bool savePng(const Bitmap& bitmap, const char* path);
