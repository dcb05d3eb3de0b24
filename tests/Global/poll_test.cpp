/*
 * Checks how windows learn of changed records and how buttons hold back quick clicks. Record::set
 * stamps a key, and chkNeedUpdate compares that stamp with what the caller's PollState has already
 * seen, so windows don't take changes away from each other. TouchGuard does the same for clicks
 * and for closing. Time moves only by Clock, which makes the ages exact.
 */
#include "Global/State/Poll.h"

#include <gtest/gtest.h>

#include "Records/Record.h"
#include "platform/device/clock.h"

namespace {

void expectPoll(const PollResult& poll, bool changed, bool first, double age) {
  EXPECT_EQ(poll.changed, changed);
  EXPECT_EQ(poll.first, first);
  EXPECT_EQ(poll.age, age);
}

}  // namespace

TEST(Poll, ReportsEveryChangeOnceToEachWindow) {
  auto root = Record::create("PlayerInfo");
  PollState window, other;
  Clock::advance(3);
  // Creating the record counts as a change, so the first poll reports it with the 3 seconds passed
  // since then. Later ages count from the time the window has noted.
  expectPoll(Util::chkNeedUpdate("PlayerMail", window, root.get()), true, true, 3);
  expectPoll(Util::chkNeedUpdate("PlayerMail", window, root.get()), false, false, 0);
  expectPoll(Util::chkNeedUpdate("PlayerMail", other, root.get()), true, true, 3);

  // Twice within one second, with a poll between.
  for (int i = 0; i < 2; ++i) {
    // Setting nil over nil still counts: the act of setting is the change, not the value. As both
    // rounds fall into the same second, a comparison of times alone would miss the second one.
    root->set("PlayerMail", nil);
    expectPoll(Util::chkNeedUpdate("PlayerMail", window, root.get()), true, false, 0);
  }
  Clock::advance(20);
  expectPoll(Util::chkNeedUpdate("PlayerMail", window, root.get()), false, false, 20);

  // After a quiet time the window asks again and sets its clock back: the reply still counts as a change.
  window.m_tRecordTable["PlayerMail"] = static_cast<double>(Clock::seconds()) - 1;
  // The altered time shows in the age of 1 but doesn't pass for a change.
  expectPoll(Util::chkNeedUpdate("PlayerMail", window, root.get()), false, false, 1);
  root->set("PlayerMail", nil);
  expectPoll(Util::chkNeedUpdate("PlayerMail", window, root.get()), true, false, 0);
}

// A null root is allowed and gives no change. A key without a stamp can still be polled for the
// first time, so "first" may be true while "changed" is false.
TEST(Poll, WithoutAStampNothingHasChanged) {
  PollState window;
  expectPoll(Util::chkNeedUpdate("ArmPacklist", window, nullptr), false, false, 0);
  auto root = Record::create("PlayerInfo");
  expectPoll(Util::chkNeedUpdate("ArmPacklist", window, root.get()), false, false, 0);
  expectPoll(Util::chkNeedUpdate("ItemBase", window, root.get()), false, true, 0);
  // Writing PlayerPack is what stamps ArmPacklist: the key polled and the key set may differ.
  root->set("PlayerPack", table({{"m_nPackCount", 1}}));
  expectPoll(Util::chkNeedUpdate("ArmPacklist", window, root.get()), true, false, 0);
}

// The refused click at 0.25 doesn't restart the interval, so the one at exactly 0.5 passes. Each
// guard counts for itself.
TEST(TouchGuard, LetsOneClickThroughAnInterval) {
  TouchGuard window, other;
  EXPECT_TRUE(Util::chkClickInterval(window, 0.5));
  Clock::advance(0.25);
  EXPECT_FALSE(Util::chkClickInterval(window, 0.5));
  EXPECT_TRUE(Util::chkClickInterval(other, 0.5));
  Clock::advance(0.25);
  EXPECT_TRUE(Util::chkClickInterval(window, 0.5));
}

// Closing is refused until setCanClose has been called and its delay is over. A successful check
// uses the permission up; a delay of 0 grants it at once.
TEST(TouchGuard, LetsAPopUpCloseOnceAfterItsDelay) {
  TouchGuard window;
  EXPECT_FALSE(Util::chkCanClose(window));
  Util::setCanClose(window, 0.5);
  EXPECT_FALSE(Util::chkCanClose(window));
  Clock::advance(0.5);
  EXPECT_TRUE(Util::chkCanClose(window));
  EXPECT_FALSE(Util::chkCanClose(window));
  Util::setCanClose(window, 0);
  EXPECT_TRUE(Util::chkCanClose(window));
}

// After the shift the stamp lies 3599 seconds ahead of the clock. A check that waits for the date
// to catch up would block buttons and updates for an hour; here the late window still sees the
// change, and sees it once.
TEST(Poll, ADeviceClockThatIsSetBackStopsNeitherChangesNorButtons) {
  auto root = Record::create("PlayerInfo");
  PollState window, late;
  TouchGuard button;
  Util::chkNeedUpdate("PlayerMail", window, root.get());
  Util::chkClickInterval(button, 0.5);
  Clock::shiftDate(-3600);
  Clock::advance(1);
  EXPECT_TRUE(Util::chkClickInterval(button, 0.5));
  EXPECT_TRUE(Util::chkNeedUpdate("PlayerMail", late, root.get()).changed);
  EXPECT_FALSE(Util::chkNeedUpdate("PlayerMail", late, root.get()).changed);
  root->set("PlayerMail", nil);
  EXPECT_TRUE(Util::chkNeedUpdate("PlayerMail", window, root.get()).changed);
  EXPECT_FALSE(Util::chkNeedUpdate("PlayerMail", window, root.get()).changed);
}
