// What roles and guilds may be called.
#pragma once

#include <string_view>

namespace Names {
/// Tells whether a text of at most so many bytes is a name: one word in which every character shows, so that
/// none looks like another, and none is taken for a tag.
bool isName(std::string_view text, size_t longest);
}  // namespace Names
