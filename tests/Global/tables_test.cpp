/*
 * Pins down the table helpers, the time texts and the memoizer by their results on small literal
 * inputs. Tables are built with table() and list(), handed to a Util function, and then read back
 * either through the returned value or through the changed table itself, since some helpers work
 * in place. Tables are shared by reference, so several tests change or inspect a nested table
 * afterwards to tell a copy from an alias. The tests keep their data local and need no order among
 * themselves.
 */
#include "Global/Util/Tables.h"

#include <gtest/gtest.h>

#include "Global/Util/Memoize.h"
#include "core/error.h"

namespace {
// Puts a blank after each key, the last one included, which is why the expected texts end in a
// blank.
std::string keysOf(const std::vector<Table::Entry>& entries) {
  std::string text;
  for (const auto& entry : entries) text += entry.key.toText() + " ";
  return text;
}
}  // namespace

TEST(Tables, CopyIsDeepAndCoversOnDemand) {
  auto inner = table({{"n", 1}});
  auto from = table({{"plain", "new"}, {"in", inner}, {"again", inner}});
  // The table now contains itself, so a deep copy that simply followed nested tables would never
  // end.
  from->set("self", from);
  auto to = table({{"plain", "old"}, {"again", "kept"}, {"other", 5}});
  // With false, keys the target already has keep their values: "plain" stays "old" and "again"
  // stays "kept", while the absent "in" is added.
  Util::copyTableNew(*to, from, false);
  EXPECT_EQ(to->get("plain").text(), "old");
  EXPECT_EQ(to->get("again").text(), "kept");
  EXPECT_EQ(to->get("other").integer(), 5);
  // Changed after the copy: the target still reads 1, so it holds a nested table of its own.
  inner->set("n", 2);
  EXPECT_EQ(to->get("in")["n"].integer(), 1);
  // Without the flag, values from the source replace those of the target.
  Util::copyTableNew(*to, from);
  EXPECT_EQ(to->get("plain").text(), "new");
  Util::copyTableNew(*to, nil);
  // Breaks the reference the table holds to itself, which would otherwise keep it alive after the
  // test.
  from->clear();
}

TEST(Tables, OrdersAndRenumbersByKey) {
  auto data = table({{9, "c"}, {-1, "a"}, {2.5, "b"}});
  EXPECT_EQ(keysOf(Util::pairsByKeys(*data)), "-1 2.5 9 ");
  EXPECT_EQ(keysOf(Util::pairsByKeys(*data, false)), "9 2.5 -1 ");
  EXPECT_EQ(Util::getMinKey(*data), -1);
  EXPECT_EQ(Util::getMaxKey(*data), 9);
  // An empty table has no smallest key, so callers get this number instead and must expect it.
  EXPECT_EQ(Util::getMinKey(*table()), -9999999);
  // Entries are renumbered from 0 in ascending key order, and the result maps each new number to
  // the old key. As the map holds int, 2.5 appears as 2. The table itself changes too: "c" moves
  // from 9 to 2, and a count of 3 shows that no old key is left over.
  EXPECT_EQ(Util::reSortData(*data, 0), (std::map<int, int>{{0, -1}, {1, 2}, {2, 9}}));
  EXPECT_EQ(data->get(2).text(), "c");
  EXPECT_EQ(data->count(), 3);
  EXPECT_THROW(Util::pairsByKeys(*table({{"x", 1}})), ScriptError);
}

TEST(Tables, ComparesDownToADepth) {
  auto a = table({{"x", 1}, {"in", table({{"y", 2}})}});
  auto b = table({{"x", 1}, {"in", table({{"y", 3}})}});
  EXPECT_FALSE(Util::chkIsTheSame(a, b));
  // At depth 0 the differing "y" inside "in" is not looked at; in the next line "in" is skipped by
  // name.
  EXPECT_TRUE(Util::chkIsTheSame(a, b, 0));
  EXPECT_TRUE(Util::chkIsTheSame(a, b, 10, {"in"}));
  b->set("more", 1);
  // A key found on one side only makes a difference in both directions, even at depth 0.
  EXPECT_FALSE(Util::chkIsTheSame(a, b, 0));
  EXPECT_FALSE(Util::chkIsTheSame(b, a, 0));
  EXPECT_FALSE(Util::chkIsTheSame(1, "1"));

  // The second list must be contained in the first, whatever the order or repeats. Below, 2 is
  // missing from the first list, though the lengths agree.
  EXPECT_TRUE(Util::chkIsAllInTable(list({1, 2, 3, 1}), list({3, 1})));
  EXPECT_FALSE(Util::chkIsAllInTable(list({1, 1}), list({1, 2})));
}

TEST(Tables, SortsTheElementsOfSeveralLists) {
  auto row = [](int level, Value open, const char* name) {
    return table({{"level", level}, {"open", open}, {"name", name}});
  };
  // The rows are spread over two inner lists; the sorted result is one flat list of all four.
  auto lists =
      list({list({row(1, true, "a"), row(2, nil, "b")}), list({row(2, true, "c"), row(2, false, "d")})});
  auto names = [&](std::vector<Util::SortKey> keys) {
    std::string text;
    auto sorted = Util::reorderTableList(*lists, keys);
    for (auto [at, element] : *sorted) text += element["name"].text();
    return text;
  };
  using enum Util::SortType;
  // Level 2 comes first, and there "c" leads as the open one. For a boolean key nil and false are
  // equal, so "b" and "d" keep their input order.
  EXPECT_EQ(names({{down, "level"}, {downBool, "open"}}), "cbda");
  EXPECT_EQ(names({{upBool, "open"}, {up, "level"}}), "bdac");
  EXPECT_EQ(names({{up, "name"}}), "abcd");
  // A plain sort refuses the mix of booleans and nil in "open"; such a key needs upBool or
  // downBool.
  EXPECT_THROW(names({{up, "open"}}), ScriptError);
}

TEST(TimeTexts, Countdowns) {
  EXPECT_EQ(Util::chgTimeFormat(0), "00:00");
  // The fraction is cut off, not rounded, and true forces the hours that the line above leaves
  // out. Hours also appear by themselves once there are some: 3725 = 3600 + 2 * 60 + 5.
  EXPECT_EQ(Util::chgTimeFormat(59.9, true), "00:00:59");
  EXPECT_EQ(Util::chgTimeFormat(3725), "01:02:05");
  EXPECT_EQ(Util::chgTimeFormat(360000), "100:00:00");
}

TEST(TimeTexts, TimeSinceAnEvent) {
  struct {
    double seconds;
    const char *ago, *duration, *status;
  } cases[] = {{59, "最近", "1分钟", "离线 刚刚"},         {3599, "最近", "59分钟", "离线 刚刚"},
               {3600, "1小时前", "1小时", "小时"},         {86400, "1天前", "1天", "天"},
               {8 * 86400, "1周前", "1周", "离线超过7天"}, {-1, "最近", "1分钟", "在线"}};
  // The cases sit on the borders between units. A duration is rounded down but is at least one
  // minute, so 59 seconds give 1分钟 and 8 days give 1周. A negative time means online, and its other
  // two texts read as for a recent event.
  for (const auto& c : cases) {
    Util::TimeAgo text = Util::chgTimeFormatReckon(c.seconds);
    EXPECT_EQ(text.ago, c.ago);
    EXPECT_EQ(text.duration, c.duration);
    EXPECT_NE(text.status.find(c.status), std::string::npos) << text.status;
  }
}

TEST(TimeTexts, LifetimeOfAnItem) {
  EXPECT_EQ(Util::ItemHourToTimeString(23), "23小时");
  EXPECT_EQ(Util::ItemHourToTimeString(48), "2天");
  EXPECT_EQ(Util::ItemHourToTimeString(-1), "永久");
}

TEST(TimeTexts, ADateIsFoundAnywhere) {
  auto time = Util::DateFormatFromStringToDateTableWithFormatString("from 2024-12-31 23:59:00 on");
  // Must stop the test on failure, because the next line dereferences the result.
  ASSERT_TRUE(time);
  EXPECT_EQ(std::vector({time->month, time->day, time->hour, time->min}), std::vector({12, 31, 23, 59}));
  EXPECT_FALSE(Util::DateFormatFromStringToDateTableWithFormatString("12-31"));
}

TEST(Tables, ClearingSparesKeysAndLeavesSharedTablesAlone) {
  const auto shared = list({1});
  const auto data = table({{"plain", 1}, {"nested", shared}, {"spared", 2}});
  Util::releaseTableMemery(*data, {"spared"});
  // "plain" is gone, while "nested" has been given an empty table in place of the shared one.
  // Emptying the shared list in place would take its element from other holders.
  EXPECT_TRUE(Util::chkIsTheSame(data, table({{"nested", table()}, {"spared", 2}})));
  EXPECT_EQ(shared->length(), 1);
}

TEST(Memoize, ComputesOnceButKeepsNoNil) {
  int calls = 0;
  const auto half = Util::memoize([&](const Value& number) {
    ++calls;
    return number.integer() % 2 ? nil : Value(number.integer() / 2);
  });
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(half(8), 4);
    EXPECT_TRUE(half(7).isNil());
  }
  // 8 is computed once and 7 in both rounds, since a nil result is not stored: 1 + 2 = 3.
  EXPECT_EQ(calls, 3);
}
