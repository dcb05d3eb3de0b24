#include "platform/ui/scheduler.h"

#include <cmath>
#include <map>
#include <vector>

#include "core/error.h"

namespace {
struct Entry {
  Callback function;
  Interval interval;
  bool paused;
};
std::map<int, Entry> entries;  // by handle, so oldest first
int lastHandle = 0;
uint64_t frameNumber = 1;
}  // namespace

double Interval::step(double dt) {
  sinceLast += dt;
  if (length > 0) {
    waited += dt;
    if (waited + 0.001 < length) return -1;
    waited -= length;
    if (waited >= length) waited = std::fmod(waited, length);
  }
  return std::exchange(sinceLast, 0);
}

int Scheduler::schedule(Callback function, double interval, bool paused) {
  entries.emplace(++lastHandle, Entry{std::move(function), {interval, 0, 0, frameNumber}, paused});
  return lastHandle;
}

void Scheduler::unschedule(int handle) { entries.erase(handle); }

void Scheduler::setPaused(int handle, bool paused) {
  if (auto found = entries.find(handle); found != entries.end()) found->second.paused = paused;
}

void Scheduler::run(double dt) {
  // Entries may end themselves and others; the walk goes on by handle.
  for (auto at = entries.begin(); at != entries.end();) {
    int handle = at->first;
    Entry& entry = at->second;
    if (!entry.function) {  // its owner is gone
      at = entries.erase(at);
      continue;
    }
    if (!entry.paused && entry.interval.born != frameNumber && entry.interval.step(dt) >= 0) {
      Callback function = entry.function;
      guarded([&] { function(); });
    }
    at = entries.upper_bound(handle);
  }
}

size_t Scheduler::count() { return entries.size(); }
uint64_t Scheduler::frame() { return frameNumber; }
void Scheduler::nextFrame() { ++frameNumber; }
