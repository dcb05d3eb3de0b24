/*
 * Checks values and tables that behave as in a script: nil differs from false, zero and empty
 * text, and a table holds a list and named entries side by side. The list counts from 1 and its
 * length ends at the first gap, while count() takes in every entry.
 */
#include "core/value.h"

#include <gtest/gtest.h>

#include "core/error.h"

TEST(Value, AbsentDiffersFromFalseZeroAndEmpty) {
  auto t = table({{"zero", 0}, {"no", false}, {"empty", ""}});
  EXPECT_TRUE(t->get("absent").isNil());
  EXPECT_FALSE(t->get("zero").isNil());
  // Zero and empty text count as true, unlike in C++.
  EXPECT_TRUE(t->get("zero").truthy());
  EXPECT_FALSE(t->get("no").truthy());
  EXPECT_TRUE(t->get("empty").truthy());
  EXPECT_THROW(t->get("zero").text(), ScriptError);
  EXPECT_THROW(t->get("absent")["x"], ScriptError);
}

TEST(Value, NumberAndTextKeysStayApart) {
  auto t = table({{7, "number"}, {"7", "text"}});
  EXPECT_EQ(t->get(7).text(), "number");
  EXPECT_EQ(t->get("7").text(), "text");
}

TEST(Table, EntriesFillTheListInAnyOrder) {
  auto t = table({{3, "c"}, {2, "b"}});
  EXPECT_EQ(t->length(), 0);
  // Entries 2 and 3 were already there but had no 1 before them, so the length goes from 0
  // straight to 3.
  t->set(1, "a");
  EXPECT_EQ(t->length(), 3);
  t->set(2, nil);
  EXPECT_EQ(t->length(), 1);
  EXPECT_EQ(t->count(), 2);
  EXPECT_EQ(t->get(3).text(), "c");
  // Goes to the place after the length, here 2, which closes the gap before "c".
  t->append("B");
  EXPECT_EQ(t->length(), 3);
}

TEST(Table, EntriesMayBeRemovedDuringTheWalk) {
  auto t = list({1, 2, 3});
  for (int i = 0; i < 40; ++i) t->set("k" + std::to_string(i), i);
  int met = 0;
  for (auto [key, value] : *t) {
    ++met;
    // Removing the entry just met must neither skip nor repeat another: 3 list entries and 40
    // named ones make 43.
    t->remove(key);
  }
  EXPECT_EQ(met, 43);
  EXPECT_TRUE(t->empty());
}

TEST(Table, ManyChangesKeepItWhole) {
  Table t;
  for (int round = 0; round < 5; ++round)
    for (int i = 0; i < 500; ++i) {
      // Each round starts 100 keys later, so it meets 400 keys of the round before, some still
      // present and some removed.
      t.set("k" + std::to_string(i + round * 100), i);
      if (i % 3 == 0) t.remove("k" + std::to_string(i + round * 100));
    }
  int met = 0;
  for (auto [key, value] : t) {
    ++met;
    EXPECT_EQ(t.get(key), value);
  }
  EXPECT_EQ(met, t.count());
}

TEST(StrictTable, KnowsOnlyItsNames) {
  const std::vector<std::string_view> names{"nLevel"};
  StrictTable table(names);
  table.set("nLevel", 3);
  EXPECT_EQ(table["nLevel"], Value(3));
  EXPECT_THROW(table["nLevle"], ScriptError);
  EXPECT_THROW(table.set("nLevle", 3), ScriptError);
}

TEST(Table, ItsLengthEndsAtTheFirstGap) {
  auto t = list({1, 2, 3, 4});
  const struct {
    int index;
    Value value;
    int length;
  } steps[] = {{3, nil, 2}, {6, 6, 2},   {5, 5, 2},   {1, nil, 0}, {3, 3, 0},
               {1, 1, 6},   {6, nil, 5}, {4, nil, 3}, {5, nil, 3}, {4, 4, 4}};
  for (const auto& step : steps) {
    t->set(step.index, step.value);
    EXPECT_EQ(t->length(), step.length) << step.index;
  }
}

TEST(Table, RefusesKeysThatWereChosenForOneHash) {
  Table::Entries named;
  // Gathers 300 texts whose hashes share their lowest ten bits. The table must refuse them whether
  // they come singly or together.
  for (int i = 0; named.size() < 300; ++i)
    if (hashText(std::to_string(i)) % 1024 == 0) named.push_back({std::to_string(i), 1});
  Table oneByOne;
  EXPECT_THROW(for (const auto& entry : named) oneByOne.set(entry.key, 1), ScriptError);
  EXPECT_THROW(make<Table>(named), ScriptError);
}
