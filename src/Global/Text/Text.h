// Texts and numbers: splitting, testing, cutting and formatting. Only tests call isPhoneNumber,
// isEmailAddress, isLetters, isLettersAndNumbers, isHasBlankChar, isHasPunctuation, getUtfstrlen,
// getSubStringCount, gbkToUtf, utfToGbk and numToMoneyStyleString so far.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"

namespace Util {
/// Gives the pieces between the separators, empty ones too. With a count the text behind that many pieces is
/// dropped. A "%" before the separator is allowed and means nothing.
std::vector<std::string> Split(std::string_view text, std::string_view separator, int count = 0);
/// Gives a text without the white space at both ends.
std::string_view trim(std::string_view text);
/// Puts a text between double quotes, with escapes, as table text has it.
std::string quoted(std::string_view text);

// These tests know ASCII only: a Chinese character is neither letter nor punctuation. An empty text fails
// all.
/// Tells whether a text is "1" and ten digits.
bool isPhoneNumber(std::string_view text);
/// Tells whether a text is something, an "@", something, a dot, something.
bool isEmailAddress(std::string_view text);
bool isNumbers(std::string_view text);
bool isLetters(std::string_view text);
bool isLettersAndNumbers(std::string_view text);
bool isHasBlankChar(std::string_view text);
bool isHasPunctuation(std::string_view text);

/// Cuts a text into pieces of so many UTF-8 characters. The last one may be shorter.
std::vector<std::string> getSubUTF8String(std::string_view text, int charactersPerPiece);
/// Gives a text's width on the screen: 1 for an ASCII character, 2 for any other.
int getUtfstrlen(std::string_view text);
/// Counts the occurrences of a part, without overlap, between two positions, which count from 1 and are both
/// included.
int getSubStringCount(std::string_view text, std::string_view part, int from = 1, int to = -1);
/// Converts between GBK and UTF-8. A text that can't be converted is a script error.
std::string gbkToUtf(std::string_view text);
std::string utfToGbk(std::string_view text);

/// Writes a number like 9,876,543 or -123,456.
std::string numToMoneyStyleString(double number);
/// Writes a number like 9,876,543. A negative one gets no commas.
std::string chgCountFormat(double count);
/// Writes a number with so many decimals, filled with blanks on the left to the width.
std::string dealNumFormat(double number, int width = 0, int decimals = 6);
/// Adds to a whole number of any length, exactly.
std::string dealLongNumber(std::string_view number, int64_t add);
/// Gives the values of a list as texts. Nothing calls this yet.
Ref<Table> numberTostring(const Table& numbers);

/// Fills the places for values in a text of the server, which are all marked "{0}", in order.
std::string fillSlots(std::string_view text, std::initializer_list<Value> values);

/// Deciphers bytes of a server message with the key of the packets. Gives none when they are damaged.
std::optional<std::string> deCryptByteVector(const Value& bytes);
}  // namespace Util
