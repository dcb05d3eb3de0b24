// Reading of built-in tables, piece by piece.
#pragma once

#include <string_view>

/// Gives the text up to the separator and takes both away from it.
std::string_view cut(std::string_view& text, char separator);
