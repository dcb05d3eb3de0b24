/*
 * Drives the scheduler by frames of chosen length and reads the order and number of calls from one
 * shared string. note() schedules an entry that adds its letter, and calls() clears the string,
 * runs the frames and returns what was added.
 */
#include "platform/ui/scheduler.h"

#include <gtest/gtest.h>

#include "core/error.h"
#include "platform/ui/director.h"
#include "tests/support/errors.h"

namespace {
std::string seen;

/// Notes the letter at every call.
int note(const char* letter, double interval = 0) {
  return Scheduler::schedule(callback([letter] { seen += letter; }), interval);
}

std::string calls(int frames, double dt = 0.1) {
  seen.clear();
  for (int i = 0; i < frames; ++i) Director::frame(dt);
  return seen;
}
}  // namespace

TEST(Scheduler, KeepsIntervalsOnTheAverageAndCatchesUpWithNone) {
  const struct {
    double interval, frame;
    int frames;
    size_t calls;
  } cases[] = {
      {0, 1.0 / 30, 30, 30},     {0.1, 1.0 / 30, 300, 100},  // every third frame
      {0.1, 1.0 / 60, 600, 100}, {2.0 / 30, 1.0 / 30, 30, 15},
      {0.5, 0.2, 50, 20},        {0.02, 1.0 / 30, 30, 30},  // at most once a frame
      {1, 10.5, 4, 4},           {1800, 1, 3600, 2},
  };
  // Time left over has to be carried on: 50 frames of 0.2 make 10 seconds and so 20 calls at 0.5,
  // though no single frame is that long.
  for (const auto& one : cases) {
    int handle = note("x", one.interval);
    EXPECT_EQ(calls(one.frames, one.frame).size(), one.calls) << one.interval << " at " << one.frame;
    Scheduler::unschedule(handle);
  }
}

TEST(Scheduler, AfterALongFrameTheRhythmIsTheOldOne) {
  note("x", 1);
  // One call instead of five, and 0.4 of the next second is kept. Five frames of 0.1 reach 0.9,
  // the sixth completes it.
  EXPECT_EQ(calls(1, 5.4), "x");
  EXPECT_EQ(calls(5), "");
  EXPECT_EQ(calls(1), "x");
}

TEST(Scheduler, EntriesEndAndStartOthersWhileTheyRun) {
  int first = 0, third = 0;
  first = Scheduler::schedule(callback([&] {
                                seen += "1";
                                Scheduler::unschedule(first);
                                Scheduler::unschedule(third);
                                // Started during a frame, so its first call comes in the next one.
                                note("4");
                              }),
                              0);
  note("2");
  third = note("3");
  EXPECT_EQ(calls(1), "12");
  EXPECT_EQ(calls(2), "2424");
  // Ending an entry twice, or the handle 0, does nothing.
  Scheduler::unschedule(first);
  Scheduler::unschedule(0);
  EXPECT_EQ(calls(1), "24");
}

TEST(Scheduler, AnErrorEndsOneCallOnly) {
  const auto& errors = expectErrors();
  Scheduler::schedule(callback([] { fail("broken"); }), 0);
  note("x");
  EXPECT_EQ(calls(3), "xxx");
  EXPECT_EQ(errors.size(), 3u);
}

TEST(Scheduler, PausedEntriesAndThoseOfDeadOwnersAreSilent) {
  auto owner = make<Object>();
  Scheduler::schedule(callback(owner.get(), [] { seen += "o"; }), 0);
  int paused = Scheduler::schedule(callback([] { seen += "p"; }), 0.3, true);
  EXPECT_EQ(calls(2), "oo");
  owner = nullptr;
  Scheduler::setPaused(paused, false);
  // Three frames of 0.1 fill the 0.3 once, while the entry whose owner has gone stays silent.
  EXPECT_EQ(calls(3), "p");
}
