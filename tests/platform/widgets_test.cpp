#include "platform/ui/widgets.h"

#include <gtest/gtest.h>

TEST(TextTest, BreaksBetweenWordsAndBetweenChineseCharacters) {
  struct {
    std::string text;
    double width;
    std::vector<std::string_view> lines;
  } const cases[] = {
      {"", 100, {""}},
      {"one two three", 0, {"one two three"}},
      {"one\ntwo", 0, {"one", "two"}},
      {"one two three", 40, {"one two ", "three"}},
      {"incredible", 20, {"incr", "edib", "le"}},
      {"金币不足", 20, {"金币", "不足"}},
      {"ab金币", 25, {"ab金", "币"}},
      {"金币不足？", 40, {"金币不", "足？"}},
      {"！！", 10, {"！", "！"}},
      {"\xE9\xE9", 5, {"\xE9", "\xE9"}},
      {"x", 1, {"x"}},
  };
  for (const auto& c : cases) EXPECT_EQ(breakLines(c.text, 10, c.width, c.width), c.lines) << c.text;
}

TEST(WidgetsTest, LabelsAreAsLargeAsTheirText) {
  auto label = HXUILabelTTF::create("ab", 20, {});
  EXPECT_EQ(label->getContentSize(), (Size{20, 24}));
  label->setText("金币ab");
  EXPECT_EQ(label->getContentSize(), (Size{60, 24}));
  label->setMaxWidth(40);
  EXPECT_EQ(label->getContentSize(), (Size{40, 48}));
  EXPECT_EQ(HXUILabelTTF::create("金币金币", 20, {}, 3)->getText(), "金币金");
  auto digits = HXUILabelAtlasFont::create();
  digits->setText("+12");
  EXPECT_EQ(digits->getContentSize(), (Size{108, 52}));
}

TEST(TextTest, NoLineIsWiderThanSomeScreens) {
  for (char filling : {'x', ' '})
    for (double width : {0, 300}) EXPECT_LT(measureText(std::string(32'000, filling), 24, width).w, 10'000);
}
