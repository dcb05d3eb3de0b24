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

// These tests know ASCII only: a Chinese character is neither letter nor punctuation. An empty text fails
// all.
/// "1" and ten digits.
bool isPhoneNumber(std::string_view text);
/// Something, an "@", something, a dot, something.
bool isEmailAddress(std::string_view text);
bool isNumbers(std::string_view text);
bool isLetters(std::string_view text);
bool isLettersAndNumbers(std::string_view text);
bool isHasBlankChar(std::string_view text);
bool isHasPunctuation(std::string_view text);

/// Pieces of so many UTF-8 characters each; the last one may be shorter.
std::vector<std::string> getSubUTF8String(std::string_view text, int charactersPerPiece);
/// Width on screen: 1 for an ASCII character, 2 for any other.
int getUtfstrlen(std::string_view text);
/// Occurrences of part, without overlap, between two positions, both ends in and counted from 1.
int getSubStringCount(std::string_view text, std::string_view part, int from = 1, int to = -1);
/// Converts between GBK and UTF-8. A text that can't be converted is a script error.
std::string gbkToUtf(std::string_view text);
std::string utfToGbk(std::string_view text);

/// 9,876,543 and -123,456.
std::string numToMoneyStyleString(double number);
/// 9,876,543; a negative number stays plain.
std::string chgCountFormat(double count);
/// Fixed number of decimals, filled with blanks on the left to the width.
std::string dealNumFormat(double number, int width = 0, int decimals = 6);
/// The exact sum for a whole number of any length.
std::string dealLongNumber(std::string_view number, int64_t add);
/// List of the texts of a list's values.
Ref<Table> numberTostring(const Table& numbers);

/// Texts of the server mark every place for a value by "{0}"; the values fill them in order.
std::string fillSlots(std::string_view text, std::initializer_list<Value> values);

/// Bytes of a server message, enciphered with the key of the packets. None when they are damaged.
std::optional<std::string> deCryptByteVector(const Value& bytes);
}  // namespace Util
