// Converts texts between character encodings.
#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Converts a text. Encodings go by their usual names: "UTF-8", "GBK". Gives none when the text is damaged or
/// has a character that the other encoding lacks.
std::optional<std::string> convertEncoding(std::string_view text, const char* from, const char* to);
