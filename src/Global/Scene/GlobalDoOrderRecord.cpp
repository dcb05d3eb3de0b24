#include <utility>

#include "Global/Scene/PopupQueue.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "platform/ui/scheduler.h"

namespace {

PopupQueue queue(true);
bool paused = false;
int poll = 0;  // entry of the engine's scheduler, 0 while there is nothing to do

void stopPoll() { Scheduler::unschedule(std::exchange(poll, 0)); }

/// What opens on the splash or in the transit scene would go with it.
bool sceneStays() {
  return getRunningFrame() && !GlobalData.m_bInToReleaseScene && !GlobalFunc::isSceneLeaving() &&
         !GlobalFunc::isSceneRunning("SceneSplash");
}

void chkOrderRecordScheduler() {
  if (sceneStays()) queue.step();
  if (queue.count() == 0) stopPoll();
}

}  // namespace

void GlobalDoOrderRecord::insertRecord(PopupEntry entry) {
  queue.insert(std::move(entry));
  if (!paused) startRecord();
}

void GlobalDoOrderRecord::startRecord() {
  paused = false;
  queue.start();
  if (!poll) poll = Scheduler::schedule(callback<&chkOrderRecordScheduler>(), 2.0 / 30);
}

void GlobalDoOrderRecord::pauseRecord() {
  paused = true;
  queue.stop();
}

void GlobalDoOrderRecord::reSetRecord() { queue.reset(); }

void GlobalDoOrderRecord::stopRecord() {
  reSetRecord();
  stopPoll();
}

bool GlobalDoOrderRecord::chkIsExistRecord(std::string_view name) { return queue.has(name); }
int GlobalDoOrderRecord::getCountRecord() { return queue.count(); }
