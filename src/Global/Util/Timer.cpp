#include "Global/Util/Timer.h"

#include <limits>
#include <map>
#include <optional>

#include "Global/Debug/ByHand.h"
#include "Global/Util/Tables.h"
#include "core/error.h"
#include "platform/device/clock.h"
#include "platform/ui/scheduler.h"

namespace {

/// So many jobs wait in the engine's scheduler at a time; further ones wait for a free slot.
constexpr size_t slots = 30;
constexpr double inFlight = std::numeric_limits<double>::infinity();

struct Work {
  std::string name;
  Callback function;
  Value data;
};

struct CheckRecord {
  Work work;
  double interval;
  std::optional<double> due;  // whole seconds of the clock plus the interval; none until a tick has seen it
};

std::map<int, CheckRecord> records;  // by a number that is never used again
std::map<int, int> jobs;             // the taken slots: job number and entry of the engine's scheduler
int lastRecord = 0, lastJob = 0;
int tick = 0;  // entry of the engine's scheduler, 0 while stopped
bool quickTick = false;
bool paused = false;

template <class Step>
void attempt(const std::string& name, Step step) {
  guarded([&] { return name; }, step);
}

/// The job must not raise.
template <class Job>
void takeSlot(double seconds, Job job) {
  int number = ++lastJob;
  auto run = [number, job] {
    Scheduler::unschedule(jobs[number]);
    job();
    jobs.erase(number);
  };
  jobs[number] = Scheduler::schedule(callback(run), seconds);
}

void runRecord(int number, const Work& work) {
  bool again = false;  // a record that fails ends, and so does one whose owner is gone
  attempt(work.name, [&] {
    Value done = work.function(work.data);
    if (!work.function) return;
    check(done.isBoolean(), "a check record must tell whether it is done");
    again = !done.boolean();
  });
  auto found = records.find(number);
  if (found == records.end()) return;
  if (again)
    found->second.due = static_cast<double>(Clock::seconds()) + found->second.interval;
  else
    records.erase(found);
}

/// Hands every record that is due to a free slot.
void lookOver() {
  if (records.empty()) return GlobalChkRecordScheduler::stopRecordScheduler();
  if (paused) return;
  auto now = static_cast<double>(Clock::seconds());
  for (auto& [number, record] : records) {
    const double latest = now + record.interval;
    const bool clockWentBack = record.due && *record.due != inFlight && *record.due > latest;
    if (!record.due || clockWentBack) {
      record.due = latest;
    } else if (*record.due <= now && jobs.size() < slots) {
      record.due = inFlight;
      takeSlot(0, [number = number, work = record.work] { runRecord(number, work); });
    }
  }
}

void stopTick() { Scheduler::unschedule(std::exchange(tick, 0)); }

}  // namespace

void GlobalChkRecordScheduler::startOneTimeSche(std::string_view name, Callback function, const Value& data,
                                                double seconds) {
  Work work{std::string(name), std::move(function), data};
  if (jobs.size() < slots) {
    takeSlot(seconds, [work] { attempt(work.name, [&] { work.function(work.data); }); });
    return;
  }
  auto tryAgain = [work, seconds] {
    startOneTimeSche(work.name, work.function, work.data, seconds);
    return true;
  };
  insertRecordScheduler("waitForNext", callback(tryAgain), nil, 0.1);
  startRecordScheduler();
}

void GlobalChkRecordScheduler::insertRecordScheduler(std::string_view name, Callback function,
                                                     const Value& data, double interval) {
  for (const auto& [number, record] : records)
    if (record.work.function == function && Util::chkIsTheSame(record.work.data, data, 2)) return;
  records[++lastRecord] = {{std::string(name), std::move(function), data}, interval, {}};
}

void GlobalChkRecordScheduler::startRecordScheduler(bool quick) {
  paused = false;
  if (tick && (quickTick || !quick)) return;
  stopTick();
  quickTick = quick;
  tick = Scheduler::schedule(callback<&lookOver>(), quick ? 0 : 0.1);
}

void GlobalChkRecordScheduler::pauseRecordScheduler() { paused = true; }

void GlobalChkRecordScheduler::reSetRecordScheduler() { records.clear(); }

void GlobalChkRecordScheduler::stopRecordScheduler() {
  records.clear();
  paused = false;
  stopTick();
}

void GlobalChkRecordScheduler::stopAllRecordScheduler() {
  stopRecordScheduler();
  for (const auto& [number, entry] : jobs) Scheduler::unschedule(entry);
  jobs.clear();
}
