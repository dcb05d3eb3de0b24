// One account after another in the same run: the second must find nothing of the first.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <malloc.h>
#include <unistd.h>

#include <cstring>
#include <fstream>

#include "platform/device/bridges.h"
#include "tests/support/errors.h"
#include "tests/support/play.h"
#include "tests/support/server.h"
#include "tests/support/windows.h"

namespace {
constexpr std::string_view mark = "<anna was here>";
constexpr size_t longest = 300 * mark.size();

/// Longer than the blocks that Pool and malloc keep as they are when they are given back.
std::string marked() {
  std::string text;
  while (text.size() < longest) text += mark;
  return text;
}

/// The message with the mark in all its texts, and something in all its lists.
Ref<Table> markedMessage(const MessageFormat& format) {
  using Type = MessageFormat::Type;
  Ref<Table> record = serverRecord(format.id);
  for (const auto& [name, type] : format.fields) {
    const bool isPicture = name.text().find("Icon") != std::string_view::npos;  // remembered for everybody
    if (type == Type::Text && !isPicture) record->set(name, marked());
    if (type == Type::Texts && !isPicture) record->set(name, list({marked(), marked()}));
    if (type == Type::Int) record->set(name, 1);
    if (type == Type::Ints) record->set(name, list({1, 2}));
    if (type == Type::Boolean) record->set(name, true);
    if (type == Type::Booleans) record->set(name, list({true, false}));
  }
  return record;
}

/// Whole texts of marks. Freed memory is overwritten, at least where it begins.
int marksIn(std::string_view memory) {
  int count = 0;
  for (size_t at = 0; (at = memory.find(mark, at)) != memory.npos;) {
    size_t next = at;
    while (memory.substr(next).starts_with(mark)) next += mark.size();
    count += next - at == longest;
    at = next;
  }
  return count;
}

/// In all memory of the program.
int countMarks() {
  constexpr size_t page = 4096;
  const int own = ::open("/proc/self/mem", O_RDONLY);
  int count = 0;
  std::ifstream maps("/proc/self/maps");
  for (std::string line; std::getline(maps, line);) {
    unsigned long start = 0, end = 0;
    char access[5] = {}, byte = 0;
    if (std::sscanf(line.c_str(), "%lx-%lx %4s", &start, &end, access) != 3) continue;
    if (access[1] != 'w' || line.find("[stack]") != line.npos) continue;
    // The guards between the threads' stacks are listed like the stacks, but can't be read.
    while (start < end) {
      unsigned long guard = start;
      while (guard < end && ::pread64(own, &byte, 1, guard) == 1) guard += page;
      count += marksIn({reinterpret_cast<const char*>(start), guard - start});
      start = guard + page;
    }
  }
  ::close(own);
  return count;
}

TEST(Accounts, TheSecondFindsNothingOfTheFirst) {
#ifdef __SANITIZE_ADDRESS__
  GTEST_SKIP() << "its allocator leaves freed memory as it was";
#endif
  mallopt(M_PERTURB, 0x55);  // overwrites freed memory
  expectErrors();
  Play play;
  ASSERT_TRUE(play.runUntil([&] { return play.isInTown(); }, 10));
  for (const WindowCase& window : allWindows()) guarded([&] { window.open(); });
  for (const MessageFormat& format : ProtocolSToC::all()) {
    if (format.id == ProtocolDefine::ACCOUNT_RoleActorRepeat) continue;  // leads out at once
    guarded([&] { ProtocolProcessorCommon::dispatch(format.id, markedMessage(format)); });
    play.run(0.1);
  }
  EXPECT_GT(countMarks(), 10);

  play.playAs("bert");
  GlobalFunc::returnSceneLogin();
  play.run(2);
  ASSERT_TRUE(play.runUntil([&] { return play.isInTown(); }, 20));
  play.run(60);  // files are written one a second
  EXPECT_EQ(playerRecord("PlayerInfoBase").get("PlayerName"), Value("bert"));
  Bridge::reset();  // what outside SDKs were told is theirs
  EXPECT_EQ(countMarks(), 0);
}
}  // namespace
