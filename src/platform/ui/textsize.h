// Size and line breaks of drawn text.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/units.h"

/// Gives the size of a text when drawn: measured with the font if one is loaded, else half the font size per
/// single-byte character and the full one per other; lines are 1.2 font sizes high.
Size measureText(std::string_view text, double fontSize, double maxWidth = 0);

/// Gives a line as it fits into the width: whole, or cut behind a character and ended by "…"; "" when not
/// even that fits.
std::string shortenLine(std::string_view line, double fontSize, double width);

/// Measures one line with a loaded font. Setting null goes back to the estimate.
using TextMeasurer = Size (*)(std::string_view line, double fontSize);
void setTextMeasurer(TextMeasurer measurer);

/// Breaks a text into lines: at "\n" and wherever a line would grow wider than maxWidth (0: nowhere else):
/// between words, within words longer than a line, and between any two characters of scripts without spaces.
/// The first line has firstWidth, and is empty when nothing fits there. A line that is several screens wide
/// loses its end.
std::vector<std::string_view> breakLines(std::string_view text, double fontSize, double maxWidth,
                                         double firstWidth);
