#include "Global/State/Poll.h"

#include <algorithm>

#include "Global/Debug/DebugUnit.h"
#include "Records/Record.h"
#include "platform/device/clock.h"

/// The window remembers when it saw the change, not when it happened. The processor clock tells changes apart
/// that lie within one second, or between which the date was set back.
PollResult Util::chkNeedUpdate(std::string_view key, PollState& seen, const Record* root) {
  const std::string name(key);
  const bool first = !seen.m_tFirstRecord.contains(name);
  seen.m_tFirstRecord[name] = first;
  if (!root || !root->hasStamps()) return {};
  const Record::Stamp* last = root->stamp(key);
  if (!last) {
    tlog("tRecordTable[\"" + name + "\"] can not be nil");
    return {false, first, 0};
  }
  double& seenTime = seen.m_tRecordTable[name];
  double& seenClock = seen.m_tRecordClockTable[name];
  const double now = static_cast<double>(Clock::seconds());
  const bool sameSecond = last->time == seenTime;
  if (last->time <= seenTime && last->clock <= seenClock)
    return {false, first, std::max(0.0, now - seenTime)};
  if (GlobalFunc::chkNeedAssert()) tlog("chkNeedUpdate", name, last->time, last->clock, seenTime, seenClock);
  seenTime = std::max(now, last->time);
  seenClock = Clock::processor();
  return {true, first, sameSecond ? 0 : seenTime - last->time};
}

void Util::setCanClose(TouchGuard& guard, double delay) {
  guard.m_bFirstClose = false;
  guard.m_nCanCloseTime = getClockTime() + delay;
}

bool Util::chkCanClose(TouchGuard& guard) {
  if (!guard.m_nCanCloseTime || *guard.m_nCanCloseTime > getClockTime()) return false;
  if (guard.m_bFirstClose) {
    tlog("double close");
    return false;
  }
  guard.m_bFirstClose = true;
  return true;
}

bool Util::chkClickInterval(TouchGuard& guard, double interval) {
  const double now = getClockTime();
  if (guard.m_nHaveClickTime && *guard.m_nHaveClickTime > now) return false;
  guard.m_nHaveClickTime = now + interval;
  return true;
}
