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
/// Holds back check records until the next start; one-shot jobs go on. Only tests call this so far.
void pauseRecordScheduler();
/// Forgets every check record and stops looking; one-shot jobs go on.
void stopRecordScheduler();
/// Forgets every check record and one-shot job. Only tests call this so far.
void stopAllRecordScheduler();
}  // namespace GlobalChkRecordScheduler

/// Does the work once, so much later; 0: in the next frame. An error in it is told with the function that
/// asked.
template <class F>
void after(double seconds, F work, const char* asker = __builtin_FUNCTION()) {
  GlobalChkRecordScheduler::startOneTimeSche(asker, callback(std::move(work)), seconds);
}
/// Does the work once, so much later, unless the owner is gone by then.
template <class F>
void after(Object* owner, double seconds, F work) {
  GlobalChkRecordScheduler::startOneTimeSche(owner->className(), callback(owner, std::move(work)), seconds);
}
