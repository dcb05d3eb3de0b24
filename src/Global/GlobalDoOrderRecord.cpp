/*
 * Holds popups in a queue and steps it from a single scheduler entry. Records can be inserted at
 * any time, but they wait until startRecord allows showing; after that each insert also makes sure
 * that the entry runs. The entry removes itself once the queue is empty.
 */
#include <utility>

#include "Global/PopupQueue.h"
#include "platform/scheduler.h"

namespace {

PopupQueue queue(true);
bool mayShow = false;
int poll = 0;  // entry of the engine's scheduler, 0 while there is nothing to do

void stopPoll() { Scheduler::unschedule(std::exchange(poll, 0)); }

void chkOrderRecordScheduler() {
  queue.step();
  if (queue.count() == 0) stopPoll();
}

}  // namespace

void GlobalDoOrderRecord::insertRecord(PopupEntry entry) {
  queue.insert(std::move(entry));
  if (mayShow) startRecord();
}

void GlobalDoOrderRecord::startRecord() {
  mayShow = true;
  queue.start();
  if (!poll) poll = Scheduler::schedule(callback<&chkOrderRecordScheduler>(), 2.0 / 30);
}

void GlobalDoOrderRecord::pauseRecord() {
  // With mayShow off, later inserts only wait in the queue. The scheduler entry stays until the
  // queue is empty or stopRecord is called.
  mayShow = false;
  queue.stop();
}

void GlobalDoOrderRecord::reSetRecord() { queue.reset(); }

void GlobalDoOrderRecord::stopRecord() {
  mayShow = false;
  queue.reset();
  stopPoll();
}

bool GlobalDoOrderRecord::chkIsExistRecord(std::string_view name) { return queue.has(name); }
int GlobalDoOrderRecord::getCountRecord() { return queue.count(); }
