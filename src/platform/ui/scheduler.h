// Timers of the engine. A new entry never runs in the frame that made it.
#pragma once

#include "core/callback.h"

/// Counts an interval in frame times: due when less than 1 ms is missing, at most once a frame; what ran over
/// counts towards the next interval, whole intervals missed are dropped.
struct Interval {
  double length = 0;  // 0: every frame
  double waited = 0;
  double sinceLast = 0;
  uint64_t born = 0;  // frame that made it
  /// Counts a frame. Gives the time since the last call when the next one is due, else a negative number.
  double step(double dt);
};

namespace Scheduler {
/// Calls the function about every interval seconds (0: every frame) until unscheduled. Gives a handle above
/// 0.
int schedule(Callback function, double interval, bool paused = false);
/// Ends a timer. For one that has ended it does nothing.
void unschedule(int handle);
void setPaused(int handle, bool paused);

/// Counts the timers that haven't ended.
size_t count();

void run(double dt);
/// Gives the number of the running frame.
uint64_t frame();
void nextFrame();
}  // namespace Scheduler
