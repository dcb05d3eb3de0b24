/*
 * Fixes the edge cases of the text helpers: splitting, character tests, cutting and measuring
 * UTF-8, counting, GBK conversion, number formats, sums of long numbers and decryption. Most calls
 * are pure, going from literal to expected value; the decryption test first sets a key that later
 * calls share. Failure is reported in different ways: conversions and sums throw ScriptError,
 * whereas decryption returns an empty result.
 */
#include "Global/Text/Text.h"

#include <gtest/gtest.h>

#include "core/error.h"
#include "platform/device/utility.h"

using Pieces = std::vector<std::string>;

TEST(Text, SplitKeepsEmptyPiecesAndStopsAtTheCount) {
  EXPECT_EQ(Util::Split("a__b", "_"), (Pieces{"a", "", "b"}));
  EXPECT_EQ(Util::Split("_a_", "_"), (Pieces{"", "a", ""}));
  // Empty text gives one empty piece, not an empty list.
  EXPECT_EQ(Util::Split("", "_"), Pieces{""});
  // The separator is a pattern in the manner of Lua, so a literal dot has to be written "%.".
  EXPECT_EQ(Util::Split("1.2.3", "%."), (Pieces{"1", "2", "3"}));
  // Pieces beyond the count are dropped: "c" is lost and not appended to "b".
  EXPECT_EQ(Util::Split("a_b_c", "_", 2), (Pieces{"a", "b"}));
  EXPECT_EQ(Util::Split("a_b_c", "_", 3), (Pieces{"a", "b", "c"}));
}

TEST(Text, TestsKnowTheirCharacters) {
  // Accepted are 11 digits starting with 1; the wrong ones have a digit too many, another first
  // digit or a letter.
  EXPECT_TRUE(Util::isPhoneNumber("13800000000"));
  for (const char* wrong : {"", "138000000001", "23800000000", "1380000000a"})
    EXPECT_FALSE(Util::isPhoneNumber(wrong));
  // The address test is loose: something, an @, something, a dot, something. The parts may
  // themselves be @ or dots, so "a@@.." passes, but "a.b@c" has no dot after its @.
  for (const char* right : {"a@b.c", "a@@..", "@@b.c"}) EXPECT_TRUE(Util::isEmailAddress(right)) << right;
  for (const char* wrong : {"", "@", "@b.c", "a@.c", "a@b.", "a.b@c", "a@b"})
    EXPECT_FALSE(Util::isEmailAddress(wrong)) << wrong;
  EXPECT_FALSE(Util::isNumbers("") || Util::isNumbers("1a") || Util::isLetters("") ||
               Util::isLettersAndNumbers(""));
  // The bytes of a multi-byte character must not be mistaken for letters, punctuation or blanks.
  EXPECT_FALSE(Util::isLetters("中") || Util::isHasPunctuation("中") || Util::isHasBlankChar("中"));
  EXPECT_TRUE(Util::isLettersAndNumbers("a1Z") && Util::isHasPunctuation("a_") &&
              Util::isHasBlankChar("a\vb"));
  EXPECT_EQ(Util::trim(" \t a b \n"), "a b");
  EXPECT_EQ(Util::trim("  "), "");
}

TEST(Text, CutsBetweenUtf8Characters) {
  EXPECT_EQ(Util::getSubUTF8String("一二三四五", 2), (Pieces{"一二", "三四", "五"}));
  // The last two bytes begin a three-byte character that never ends. They are kept together as a
  // piece, so no input is lost.
  EXPECT_EQ(Util::getSubUTF8String("a\xE4\xB8", 1), (Pieces{"a", "\xE4\xB8"}));
  EXPECT_TRUE(Util::getSubUTF8String("", 3).empty());
  // A Chinese character counts 2 and an ASCII one 1, so 2 + 2 + 1 = 5. The emoji also counts 2,
  // although it takes four bytes.
  EXPECT_EQ(Util::getUtfstrlen("中文a"), 5);
  EXPECT_EQ(Util::getUtfstrlen("😀"), 2);
}

TEST(Text, CountsWithinPositions) {
  EXPECT_EQ(Util::getSubStringCount("abcabc", "abc"), 2);
  EXPECT_EQ(Util::getSubStringCount("abcabc", "abc", 2), 1);
  EXPECT_EQ(Util::getSubStringCount("abcabc", "abc", 1, 5), 1);
  // Matches do not overlap; otherwise "aa" would be found three times. A start beyond the end
  // finds nothing.
  EXPECT_EQ(Util::getSubStringCount("aaaa", "aa"), 2);
  EXPECT_EQ(Util::getSubStringCount("aaaa", "a", 9), 0);
}

TEST(Text, ConvertsBetweenGbkAndUtf8) {
  EXPECT_EQ(Util::utfToGbk("中文!"), "\xD6\xD0\xCE\xC4!");
  EXPECT_EQ(Util::gbkToUtf("\xD6\xD0\xCE\xC4!"), "中文!");
  EXPECT_EQ(Util::gbkToUtf(""), "");
  // A lone lead byte is an error, and so is a character that GBK cannot express; neither is
  // replaced silently.
  EXPECT_THROW(Util::gbkToUtf("\xD6"), ScriptError);
  EXPECT_THROW(Util::utfToGbk("😀"), ScriptError);
}

TEST(Text, GroupsDigits) {
  EXPECT_EQ(Util::numToMoneyStyleString(9876543), "9,876,543");
  // Six digits fill two groups exactly, and no comma may slip in between the sign and the first
  // digit.
  EXPECT_EQ(Util::numToMoneyStyleString(-123456), "-123,456");
  EXPECT_EQ(Util::numToMoneyStyleString(-1234), "-1,234");
  EXPECT_EQ(Util::numToMoneyStyleString(1e15), "1,000,000,000,000,000");
  EXPECT_EQ(Util::chgCountFormat(1000005), "1,000,005");
  // Grouping stops at the decimal point. Negative numbers pass through this function ungrouped,
  // unlike in the one above.
  EXPECT_EQ(Util::chgCountFormat(1000.5), "1,000.5");
  EXPECT_EQ(Util::chgCountFormat(999), "999");
  EXPECT_EQ(Util::chgCountFormat(0), "0");
  EXPECT_EQ(Util::chgCountFormat(-1000), "-1000");
  EXPECT_EQ(Util::dealNumFormat(1.5), "1.500000");
  // Here 6 is the total width, filled up with blanks, and 2 the number of decimals.
  EXPECT_EQ(Util::dealNumFormat(1.5, 6, 2), "  1.50");
}

TEST(Text, AddsToNumbersOfAnyLength) {
  // The numbers are texts because they may exceed int64_t. The cases cover a carry that adds a
  // digit, a borrow that removes one, a change of sign and a result of zero. INT64_MIN is included
  // because its magnitude does not fit into int64_t, so plain negation would overflow.
  struct {
    const char* number;
    int64_t add;
    const char* sum;
  } cases[] = {
      {"100", 1, "101"},
      {"100000000000", -1, "99999999999"},
      {"12345678901234567", 5, "12345678901234572"},
      {"12345678999999999999", 1, "12345679000000000000"},
      {"100000000000000000000", -1, "99999999999999999999"},
      {"99999999999999999999", 1, "100000000000000000000"},
      {"9223372036854775807", INT64_MAX, "18446744073709551614"},
      {"-9223372036854775808", INT64_MIN, "-18446744073709551616"},
      {"9223372036854775808", INT64_MIN, "0"},
      {"-100000000000000000000", 1, "-99999999999999999999"},
      {"5", -7, "-2"},
  };
  for (const auto& c : cases) EXPECT_EQ(Util::dealLongNumber(c.number, c.add), c.sum) << c.number;
  EXPECT_THROW(Util::dealLongNumber("1.5", 1), ScriptError);
  EXPECT_THROW(Util::dealLongNumber("", 1), ScriptError);
}

TEST(Text, DeciphersBytesOfTheServer) {
  // Decryption takes no key argument and uses the one set here, so it must equal the key given to
  // EnCrypt below.
  PoktaCmUtil::setEncryptKey("k");
  EXPECT_EQ(Util::deCryptByteVector(Value::bytes(*PoktaCmUtil::EnCrypt("3|4", "k"))), "3|4");
  EXPECT_FALSE(Util::deCryptByteVector(Value::bytes("damaged")));
}
