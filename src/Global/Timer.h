// The timer service: one-shot jobs and check records in thirty slots.
#pragma once

#include "core/callback.h"

namespace GlobalChkRecordScheduler {
/// Calls work(data) once, seconds later; 0: in the next frame.
void startOneTimeSche(std::string_view name, Callback work, const Value& data, double seconds);
inline void startOneTimeSche(std::string_view name, Callback work, double seconds) {
  startOneTimeSche(name, std::move(work), nil, seconds);
}
/// Calls work(data) again and again, interval apart, until it gives true. An equal record is not added twice. Needs a
/// startRecordScheduler.
void insertRecordScheduler(std::string_view name, Callback work, const Value& data, double interval);
/// Quick: records are looked over in every frame instead of every 0.1 s.
void startRecordScheduler(bool quick = false);
void pauseRecordScheduler();
/// Forgets every check record.
void reSetRecordScheduler();
/// The same, and stops looking; one-shot jobs go on.
void stopRecordScheduler();
/// Ends jobs as well.
void stopAllRecordScheduler();
}  // namespace GlobalChkRecordScheduler
