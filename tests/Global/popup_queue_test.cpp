/*
 * Runs pop-up windows one after the other through PopupQueue. An entry opens its window by work
 * and holds the queue until fChkFinish returns true; step moves things on, but only after start.
 * The fixture stands in for real windows with two members: opened collects the names in the order
 * of opening, and open holds those not yet closed. The last test goes through GlobalDoOrderRecord,
 * where the frames of the running scene do the stepping.
 */
#include "Global/Scene/PopupQueue.h"

#include <gtest/gtest.h>

#include <set>

#include "Global/State/GlobalData.h"
#include "core/error.h"
#include "tests/support/errors.h"
#include "tests/support/scene.h"

namespace {
/// Windows that a test opens through a queue and closes by hand.
class PopupQueueTest : public testing::Test {
 protected:
  // Without an index the entry goes behind those that have one. The name is captured by value
  // because work runs long after this call has returned.
  PopupEntry window(const std::string& name, std::optional<int> index = {}, int order = 0) {
    return {.sName = name,
            .work = callback([this, name] {
              opened += name;
              open.insert(name);
            }),
            .fChkFinish = closed(name),
            .nIndex = index,
            .nOrder = order};
  }
  // A window that never opened counts as closed too, which lets an entry whose work failed finish.
  Callback closed(const std::string& name) {
    return callback([this, name] { return !open.contains(name); });
  }
  /// Closes every window as soon as it has opened.
  std::string runThrough(PopupQueue& queue) {
    opened.clear();
    queue.start();
    while (queue.isRunning()) {
      queue.step();
      // The next step then finds the window closed and opens the one behind it. Without this the
      // loop would never end.
      open.clear();
    }
    return opened;
  }
  std::string opened;
  std::set<std::string> open;
  PopupQueue queue;
};
}  // namespace

TEST_F(PopupQueueTest, EachEntryWaitsForTheOneBefore) {
  queue.insert(window("a"));
  queue.insert(window("b"));
  // Nothing opens before start.
  queue.step();
  EXPECT_EQ(opened, "");
  queue.start();
  queue.step();
  queue.step();
  EXPECT_EQ(opened, "a");
  open.clear();
  queue.step();
  EXPECT_EQ(opened, "ab");
  // A stopped queue doesn't even drop an entry whose window is closed, so "b" is still counted.
  // After the next start one step removes it, and the empty queue stops by itself.
  queue.stop();
  open.clear();
  queue.step();
  EXPECT_EQ(queue.count(), 1);
  queue.start();
  queue.step();
  EXPECT_FALSE(queue.isRunning());
}

// The lower index goes first, entries without one last. For the same index the higher order wins,
// then the earlier insertion: a, b and c all at 1 with orders 1, 1 and 2 give "cab". An index is a
// rank and not a place, so -5 and 0 are both valid and stand in that order.
TEST_F(PopupQueueTest, PositionsAndOrdersDecideTheTurn) {
  struct {
    std::vector<PopupEntry> entries;
    const char* turn;
  } cases[] = {
      {{window("a"), window("b", -9999), window("c")}, "bac"},
      {{window("a", -5), window("b"), window("c", 0)}, "acb"},
      {{window("a", 1, 1), window("b", 1, 1), window("c", 1, 2)}, "cab"},
      {{window("a"), window("b"), window("c", 1)}, "cab"},
      {{window("a", 1), window("b"), window("c", 1)}, "acb"},
      {{window("a", 1), window("b", 3), window("c", 2), window("d", 1)}, "adcb"},
  };
  for (const auto& c : cases) {
    for (const auto& entry : c.entries) queue.insert(entry);
    EXPECT_EQ(runThrough(queue), c.turn);
  }
}

// With bStatus set the entry counts as open already and needs no work. One step is enough to drop
// it and open "a".
TEST_F(PopupQueueTest, AWaitOnlyEntryHoldsTheQueueWhileItsWindowIsOpen) {
  open.insert("shop");
  queue.insert({.sName = "shop", .bStatus = true, .fChkFinish = closed("shop")});
  queue.insert(window("a"));
  queue.start();
  queue.step();
  EXPECT_EQ(opened, "");
  open.clear();
  queue.step();
  EXPECT_EQ(opened, "a");
}

// The first entry fails as it opens, the second in its check. Both count as finished, so a single
// step gets through to "a".
TEST_F(PopupQueueTest, FailedEntriesHoldUpNobody) {
  expectErrors();
  queue.insert(
      {.sName = "bad", .work = callback([] { fail("no such window"); }), .fChkFinish = closed("bad")});
  queue.insert({.sName = "worse", .fChkFinish = callback([]() -> bool { fail("no window at all"); })});
  queue.insert(window("a"));
  queue.start();
  queue.step();
  EXPECT_EQ(opened, "a");
}

// "values" counts as open, so it is checked before "a" opens although it stands behind it. Its
// check inserts "first", whose order 4 puts it before "a" and moves the rest back by one. The
// queue must therefore remove the entry itself and not whatever now stands at its old place.
TEST_F(PopupQueueTest, AFinishedEntryLeavesWhereverItStandsByThen) {
  queue.insert(window("a", 0));
  queue.insert({.sName = "values", .bStatus = true, .fChkFinish = callback([this] {
                                                      queue.insert(window("first", 0, 4));
                                                      return true;
                                                    })});
  EXPECT_EQ(runThrough(queue), "firsta");
}

// An unknown opener fails with its name in the message instead of giving an empty entry.
TEST_F(PopupQueueTest, AnOpenerThatNobodyOffersIsAnError) {
  const auto& errors = expectErrors();
  guarded([] { popupOf("WndOfNobody.onOpenWnd"); });
  EXPECT_EQ(errors, std::vector<std::string>{"nobody offers WndOfNobody.onOpenWnd"});
}

// The work replaces the very queue that is running it, so step must not go on with the old entries
// afterwards. "a" is gone, and "later" stays unopened because the new queue hasn't been started.
TEST_F(PopupQueueTest, AnEntryMayEmptyTheQueue) {
  queue.insert({.sName = "reset", .work = callback([this] {
                                    queue = PopupQueue();
                                    queue.insert(window("later"));
                                  })});
  queue.insert(window("a"));
  queue.start();
  queue.step();
  EXPECT_EQ(opened, "");
  EXPECT_TRUE(queue.has("later"));
  EXPECT_EQ(queue.count(), 1);
}

// An entry waits through the splash scene and while m_bInToReleaseScene marks a change of scene;
// it opens in the login scene without a call of startRecord.
TEST_F(PopupQueueTest, TheOrderedQueueStartsByItselfInASceneThatStays) {
  showScene("SceneSplash");
  GlobalDoOrderRecord::insertRecord(window("notice", 99));
  runFor(0.2);
  EXPECT_EQ(opened, "");
  GlobalData.m_bInToReleaseScene = true;
  showScene("SceneLoading");
  runFor(0.2);
  EXPECT_EQ(opened, "");
  GlobalData.m_bInToReleaseScene = false;
  showScene("SceneLogin");
  runFor(0.2);
  EXPECT_EQ(opened, "notice");

  GlobalDoOrderRecord::insertRecord(window("first", 99, 1));  // pushes the open notice back
  runFor(0.2);
  // "first" has the same index but a higher order, so it stands in front. Still it has to wait
  // until the open notice is closed.
  EXPECT_EQ(opened, "notice");
  open.clear();
  runFor(0.2);
  EXPECT_EQ(opened, "noticefirst");
  open.clear();
  runFor(0.2);
  EXPECT_EQ(GlobalDoOrderRecord::getCountRecord(), 0);

  // While paused, an inserted entry no longer starts the queue; startRecord lets it go on.
  GlobalDoOrderRecord::pauseRecord();
  GlobalDoOrderRecord::insertRecord(window("next"));
  runFor(0.2);
  EXPECT_EQ(opened, "noticefirst");
  GlobalDoOrderRecord::startRecord();
  runFor(0.2);
  EXPECT_EQ(opened, "noticefirstnext");
}
