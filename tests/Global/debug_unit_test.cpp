#include "Global/Debug/DebugUnit.h"

#include <gtest/gtest.h>

#include "Global/Debug/ByHand.h"
#include "core/error.h"
#include "platform/device/clock.h"
#include "tests/support/files.h"

namespace {
template <class Work>
std::string printedBy(Work work) {
  testing::internal::CaptureStderr();
  work();
  return testing::internal::GetCapturedStderr();
}

std::string dump(const Value& value, const DumpOptions& options = {}) {
  std::string text = printedBy([&] { PrintTableEx(value, options); });
  EXPECT_TRUE(text.starts_with("--[[\n") && text.ends_with("\n--]]\n"));
  return text.substr(5, text.size() - 11);
}
}  // namespace

TEST(Log, AbsentAndEmptyTextsShow) {
  EXPECT_EQ(printedBy([] { xlog(); }), "\n");
  EXPECT_EQ(printedBy([] { xlog(nil, nil); }), "\n");
  EXPECT_EQ(printedBy([] { xlog(""); }), "''\n");
  EXPECT_EQ(printedBy([] { xlog("a", nil, 2.5, true, nil); }), "a, nil, 2.5, true\n");
}

TEST(Log, TheSpecialPrintOpensOnlyTheGeneralLog) {
  auto work = [] {
    tlog("general");
    debuglog("step");
    zlog("fine");
  };
  EXPECT_EQ(printedBy(work), "");
  GlobalFunc::setSpecialPrint(true);
  EXPECT_EQ(printedBy(work), "general\n");
}

TEST(Log, TheBuildSwitchesItOnAndStepsShowTheTimeBetweenThem) {
  putFile("project.conf", "<conf><ForcePrint>1</ForcePrint></conf>");
  EXPECT_EQ(printedBy([] { debuglog("start", 5); }), "record [start,5], 1700000000\n");
  Clock::advance(0.25);
  EXPECT_EQ(printedBy([] { debuglog("end"); }), "record [end], 1700000000.25, 0.250000\n");
  EXPECT_EQ(printedBy([] { zlog("fine"); }), "");
}

TEST(Log, ASlowFunctionIsReportedInDebugMode) {
  putFile("project.conf", "<conf><Debug>1</Debug></conf>");
  const auto report = [start = Clock::ticks()] { GlobalFunc::checkFuctionTimeEnd(start, "load"); };
  EXPECT_EQ(printedBy(report), "");
  Clock::advance(1.234567);
  EXPECT_TRUE(printedBy(report).ends_with("Debug func:load Cost Time:1.234\n"));
}

TEST(Log, TheClockCountsMicroseconds) {
  double before = Util::getClockTime();
  Clock::advance(0.000125);
  EXPECT_NEAR(Util::getClockTime() - before, 0.000125, 1e-6);
}

class TableDump : public testing::Test {
 protected:
  TableDump() { GlobalFunc::setSpecialPrint(true); }
};

TEST_F(TableDump, IndentsNestedTables) {
  auto data = table({{"s", "a\"b"}, {"t", table({{"n", 1}, {"empty", table()}})}});
  EXPECT_EQ(dump(data), "{\n[\"s\"]=\"a\\\"b\",\n[\"t\"]={\n  [\"n\"]=1,\n  [\"empty\"]={},\n},\n}");
}

TEST_F(TableDump, NamesAValueOfAnyKind) {
  EXPECT_EQ(printedBy([] { PrintTableEx("x", true); }),
            "--[[\n\"<<DebugPrint>>x(type=boolean)=\"true\n--]]\n");
  EXPECT_EQ(printedBy([] { PrintTableEx("x"); }), "--[[\n\"<<DebugPrint>>x(type=nil)=\"nil\n--]]\n");
}

TEST_F(TableDump, WritesATableOnceAndStopsAtTheDepth) {
  auto shared = table({{"n", 1}});
  auto data = list({shared, shared});
  data->set("self", data);
  EXPECT_EQ(dump(data), "{\n[1]={\n  [\"n\"]=1,\n},\n[2]=,\n[\"self\"]=,\n}");
  EXPECT_EQ(dump(data, {.depth = 1}), "{\n[1]={},\n[2]=,\n[\"self\"]=,\n}");
  EXPECT_EQ(dump(data, {.depth = 0}), "{}");
  EXPECT_EQ(dump(data, {.depth = -1}), "<<nDepthIn=-1>>");
  data->clear();
}

TEST_F(TableDump, FiltersKeysAtEveryLevel) {
  auto data = table(
      {{"id", 1}, {"name", "x"}, {"in", table({{"id", 2}, {"name", "y"}})}, {"none", table({{"a", 1}})}});
  EXPECT_EQ(dump(data, {.only = list({"id"})}), "{\n[\"id\"]=1,\n[\"in\"]={\n  [\"id\"]=2,\n},\n}");
  EXPECT_EQ(dump(data, {.only = list({"in"}), .skip = list({"name"})}),
            "{\n[\"in\"]={\n  [\"id\"]=2,\n},\n}");
  EXPECT_EQ(dump(data, {.only = list()}), "{\n}");
  EXPECT_THROW(PrintTableEx(data, {.only = list({true})}), ScriptError);
}
