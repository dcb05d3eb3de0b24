// UTF-8 as it comes from outside, well-formed or not.
#pragma once

#include <string>
#include <string_view>

/// Bytes of the character at the start of the text; a byte that begins none counts as one. The text isn't
/// empty.
size_t characterSize(std::string_view text);
/// Length of the well-formed beginning.
size_t wellFormedSize(std::string_view text);
/// The text with U+FFFD for each byte that belongs to no character.
std::string mendUtf8(std::string_view text);
