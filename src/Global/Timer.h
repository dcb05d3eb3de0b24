// The timer service: one-shot jobs, and check records that run again and again until they are done.
#pragma once

#include "core/callback.h"

namespace GlobalChkRecordScheduler {
/// Calls work(data) once, seconds later; 0: in the next frame. When thirty jobs wait already, the request is
/// repeated later.
void startOneTimeSche(std::string_view name, Callback work, const Value& data, double seconds);
inline void startOneTimeSche(std::string_view name, Callback work, double seconds) {
  startOneTimeSche(name, std::move(work), nil, seconds);
}

/// Calls work(data) again and again until it gives true or raises an error. Intervals are rounded up to the
/// next change of the clock's second; 0: at the next look. A record with the same work and equal data is not
/// added twice. Needs a startRecordScheduler.
void insertRecordScheduler(std::string_view name, Callback work, const Value& data, double interval);
/// Looks for due records every 0.1 s, or quick: in every frame.
void startRecordScheduler(bool quick = false);
/// Holds back check records until the next start; one-shot jobs go on.
void pauseRecordScheduler();
/// Forgets every check record.
void reSetRecordScheduler();
/// The same, and stops looking; one-shot jobs go on.
void stopRecordScheduler();
/// Ends one-shot jobs as well.
void stopAllRecordScheduler();
}  // namespace GlobalChkRecordScheduler
