// UTF-8 as it comes from outside, well-formed or not.
#pragma once

#include <string>
#include <string_view>

/// Gives the number of bytes of the character at the start of the text, which isn't empty. A byte that begins
/// no character counts as one.
size_t characterSize(std::string_view text);
/// Gives how many bytes from the start of the text are well-formed.
size_t wellFormedSize(std::string_view text);
/// Gives the text with U+FFFD in place of each byte that belongs to no character.
std::string mendUtf8(std::string_view text);
