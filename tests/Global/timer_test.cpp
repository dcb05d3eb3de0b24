/*
 * Drives the scheduler frame by frame and counts how often its callbacks run. Two kinds of work
 * share it: one-shot jobs, which run without further ado once their interval is over, and check
 * records, which wait for startRecordScheduler and repeat until their callback returns true. The
 * fixture's waiter supplies the callbacks, so its counter shows what has run. No test sleeps; time
 * passes through frames() and, where the wall clock matters, starts from a value set by hand.
 */
#include "Global/Util/Timer.h"

#include <gtest/gtest.h>

#include "Global/Debug/ByHand.h"
#include "core/error.h"
#include "platform/device/clock.h"
#include "platform/ui/director.h"
#include "tests/support/errors.h"

namespace Timer = GlobalChkRecordScheduler;

namespace {

/// Counts its calls and is done after as many as it was told.
class Waiter : public Object {
 public:
  // Returning true ends a check record, so with wanted at 1 the first look is also the last.
  bool look() { return ++looks >= wanted; }
  bool lookAt(const Value& what) {
    seen = what;
    return look();
  }
  bool stumble() {
    // Counted before the failure, so that failed runs show in the counter as well.
    ++looks;
    fail("ouch");
  }
  void run() { ++looks; }
  int looks = 0;
  int wanted = 1;
  Value seen;
};

class TimerTest : public testing::Test {
 protected:
  // At the default step 20 frames make one second.
  void frames(int count, double dt = 0.05) {
    for (int i = 0; i < count; ++i) Director::frame(dt);
  }
  void insert(double interval) {
    Timer::insertRecordScheduler("look", callback<&Waiter::look>(waiter.get()), nil, interval);
  }
  // Must be declared before run, whose initializer already takes its pointer.
  Ref<Waiter> waiter = make<Waiter>();
  Callback run = callback<&Waiter::run>(waiter.get());
};
}  // namespace

TEST_F(TimerTest, OneShotJobsRunOnceAfterTheirIntervalAndAreNeverMerged) {
  Timer::startOneTimeSche("now", run, 0);
  Timer::startOneTimeSche("now", run, 0);
  Timer::startOneTimeSche("later", run, 0.15);
  // Even an interval of 0 waits for the next frame; nothing runs inside the call that starts the
  // job.
  EXPECT_EQ(waiter->looks, 0);
  frames(1);
  EXPECT_EQ(waiter->looks, 2);
  // Two frames make 0.1 s, so the job of 0.15 s is still waiting. The 20 frames after that let it
  // run, and show that it does so just once.
  frames(1);
  EXPECT_EQ(waiter->looks, 2);
  frames(20);
  EXPECT_EQ(waiter->looks, 3);
}

TEST_F(TimerTest, AJobWithoutAFreeSlotComesLater) {
  // One job more than the 30 that fit at a time. Twelve frames are 0.6 s, enough for the first 30;
  // the last job has to wait for a slot and runs later instead of being lost.
  for (int i = 0; i < 31; ++i) Timer::startOneTimeSche("job", run, 0.5);
  frames(12);
  EXPECT_EQ(waiter->looks, 30);
  frames(40);
  EXPECT_EQ(waiter->looks, 31);
}

TEST_F(TimerTest, FailedJobsFreeTheirSlots) {
  auto& errors = expectErrors();
  // Thirty failing jobs take up the slots. If a failure left its slot occupied, the good job below
  // could not run in the very next frame.
  for (int i = 0; i < 30; ++i) Timer::startOneTimeSche("bad", callback<&Waiter::stumble>(waiter.get()), 0);
  frames(1);
  EXPECT_EQ(errors, std::vector<std::string>(30, "bad: ouch"));
  Timer::startOneTimeSche("good", run, 0);
  frames(1);
  EXPECT_EQ(waiter->looks, 31);
}

TEST_F(TimerTest, AJobMayStopEverythingAndStartAnew) {
  Timer::startOneTimeSche("restart", callback([this] {
                            // Stopping comes before starting, or the new job would be removed
                            // along with the rest. The single look counted at the end belongs to
                            // "next".
                            Timer::stopAllRecordScheduler();
                            Timer::startOneTimeSche("next", run, 0.1);
                          }),
                          0);
  Timer::startOneTimeSche("dropped", run, 0.05);
  frames(10);
  EXPECT_EQ(waiter->looks, 1);
}

TEST_F(TimerTest, CheckRecordsRunAtChangesOfTheSecondUntilTheyAreDone) {
  struct {
    double interval;
    double firstRun;
  } cases[] = {{0, 0.2}, {0.1, 1}, {1, 1}, {1.5, 2}};
  for (const auto& c : cases) {
    waiter->looks = 0;
    waiter->wanted = 2;
    // Starts each case on a whole second, so that the next change of the second is a full second
    // away.
    Clock::setManual(1'700'000'000);
    insert(c.interval);
    Timer::startRecordScheduler();
    // One frame short of the expected run: for 0.2 s that is 4 - 1 = 3 frames, for 2 s it is 39.
    // An interval of 0 does not wait for the second to change; 0.1 runs at the first change and
    // 1.5 at the second.
    int before = static_cast<int>(c.firstRun / 0.05) - 1;
    frames(before);
    EXPECT_EQ(waiter->looks, 0) << c.interval;
    frames(5);
    // Five frames may already hold both runs of the interval 0, hence at least one. The long wait
    // that follows proves that the record ends after two.
    EXPECT_GE(waiter->looks, 1) << c.interval;
    frames(100);
    EXPECT_EQ(waiter->looks, 2) << c.interval;
  }
}

TEST_F(TimerTest, AClockThatIsSetBackHoldsNobodyUp) {
  waiter->wanted = 3;
  insert(1);
  Timer::startRecordScheduler();
  frames(25);
  EXPECT_EQ(waiter->looks, 1);
  // If the next run were tied to the old clock value, the record would now wait for years. Three
  // seconds of frames must be enough for the two looks left.
  Clock::setManual(1'600'000'000);
  frames(60);
  EXPECT_EQ(waiter->looks, 3);
}

TEST_F(TimerTest, EqualCheckRecordsAreMerged) {
  Callback lookAt = callback<&Waiter::lookAt>(waiter.get());
  Timer::insertRecordScheduler("a", lookAt, table({{"id", 1}}), 0);
  // Equal callback and equal argument content make this the same record, although the name and the
  // table object differ. The next one has another id and stays separate, which makes two looks.
  Timer::insertRecordScheduler("b", lookAt, table({{"id", 1}}), 0);
  Timer::insertRecordScheduler("a", lookAt, table({{"id", 2}}), 0);
  frames(10);
  EXPECT_EQ(waiter->looks, 0);  // not started yet
  Timer::startRecordScheduler();
  frames(10);
  EXPECT_EQ(waiter->looks, 2);
}

TEST_F(TimerTest, AFailedCheckRecordEndsAndMayBeAddedAgain) {
  auto& errors = expectErrors();
  Callback stumble = callback<&Waiter::stumble>(waiter.get());
  for (int time = 1; time <= 2; ++time) {
    // The failed record must be gone by the second round; one look per round shows that it neither
    // repeats nor blocks its successor.
    Timer::insertRecordScheduler("bad", stumble, nil, 0);
    Timer::startRecordScheduler(true);
    frames(50);
    EXPECT_EQ(waiter->looks, time);
  }
  EXPECT_EQ(errors.size(), 2);
}

TEST_F(TimerTest, PauseHoldsBackCheckRecordsOnly) {
  insert(0);
  Timer::startRecordScheduler(true);
  Timer::pauseRecordScheduler();
  Timer::startOneTimeSche("job", run, 0);
  frames(10);
  // This look comes from the job; the paused record has not run.
  EXPECT_EQ(waiter->looks, 1);
  Timer::startRecordScheduler();
  // After a plain start an interval of 0 first runs at 0.2 s. A run within 0.15 s shows that the
  // true given before the pause is still in force.
  frames(3);  // still looks in every frame
  EXPECT_EQ(waiter->looks, 2);
}

TEST_F(TimerTest, AResetForgetsTheRecordsButNotTheJobs) {
  const Callback look = callback<&Waiter::look>(waiter.get());
  Timer::insertRecordScheduler("record", look, nil, 0);
  Timer::startOneTimeSche("job", look, 0);
  Timer::startRecordScheduler(true);
  // The record is dropped although it was started, and the one look left is that of the job.
  Timer::reSetRecordScheduler();
  frames(10);
  EXPECT_EQ(waiter->looks, 1);
}

TEST_F(TimerTest, ARecordRemovedDuringItsRunStaysRemoved) {
  waiter->wanted = 100;
  Timer::insertRecordScheduler("suicide", callback([this] {
                                 waiter->look();
                                 // The record is removed while its own callback runs. Returning
                                 // false normally asks for another run, but that must not put it
                                 // back, not even after a second start.
                                 Timer::stopRecordScheduler();
                                 return false;
                               }),
                               nil, 0);
  Timer::startRecordScheduler(true);
  frames(10);
  Timer::startRecordScheduler(true);
  frames(10);
  EXPECT_EQ(waiter->looks, 1);
}

TEST_F(TimerTest, WorkOfADeadOwnerEndsQuietly) {
  insert(0);
  Timer::startOneTimeSche("job", run, 0);
  // The callbacks do not keep their owner alive, so the waiter dies here with a job and a record
  // pending. Nothing is left to count; the frames just have to pass.
  waiter = nullptr;
  Timer::startRecordScheduler(true);
  frames(10);
}
