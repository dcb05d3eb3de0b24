// Texts and numbers: splitting, testing, cutting and formatting.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"

namespace Util {
/// The pieces between the separators, empty ones too. With a count the text behind that many pieces is
/// dropped. A "%" before the separator is allowed and means nothing.
std::vector<std::string> Split(std::string_view text, std::string_view separator, int count = 0);
/// Without white space at both ends.
std::string_view trim(std::string_view text);
/// Between double quotes, with escapes that table text can be read back from.
std::string quoted(std::string_view text);

/// ASCII digits, at least one.
bool isNumbers(std::string_view text);

/// Pieces of so many UTF-8 characters each; the last one may be shorter.
std::vector<std::string> getSubUTF8String(std::string_view text, int charactersPerPiece);

/// 9,876,543 and -123,456.
std::string numToMoneyStyleString(double number);
/// 9,876,543; a negative number stays plain.
std::string chgCountFormat(double count);
/// Fixed number of decimals, filled with blanks on the left to the width.
std::string dealNumFormat(double number, int width = 0, int decimals = 6);
/// The exact sum for a whole number of any length.
std::string dealLongNumber(std::string_view number, int64_t add);

/// Texts of the server mark every place for a value by "{0}"; the values fill them in order.
std::string fillSlots(std::string_view text, std::initializer_list<Value> values);

/// Bytes of a server message, enciphered with the key of the packets. None when they are damaged.
std::optional<std::string> deCryptByteVector(const Value& bytes);
}  // namespace Util
