// The markup of texts: <T C="255,0,0" S="20">text</T> <I Z="0.5">image</I> <A IMG="font.png">12</A>
// <BR>5</BR> <BL>5</BL>. Any player can send it. What is no tag is text, wrong values fall back to sensible
// ones, and there is an end to everything. "&lt;" and "&amp;" stand for "<" and "&".
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/units.h"

struct TextRun {
  enum class Kind { Text, Image, Number, Break, Gap };
  Kind kind = Kind::Text;
  std::string content;  // the text, the image's path or the digits
  double space = 0;     // of a break or gap, which may be negative
  Color color;
  double fontSize = 24;
  double scale = 1;
  bool mirrored = false;
  std::string atlas;  // picture of the digits
  Size cell{36, 52};
  int startChar = '(';
  /// Method of the window that a tap calls with the data. Texts can only name methods made for it,
  /// "click...".
  std::string hook, data;
};

std::vector<TextRun> parseMarkup(std::string_view markup);
/// Gives the markup that shows a text as it is. Names and whatever else players write must go through this.
std::string escapeMarkup(std::string_view text);
