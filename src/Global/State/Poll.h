// How windows notice changes of the client data tree, and how they guard against touches that come too fast.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "core/value.h"

class Record;

/// What a window has seen of the change stamps.
struct PollState {
  std::map<std::string, double, std::less<>> m_tRecordTable, m_tRecordClockTable;
  std::map<std::string, bool, std::less<>> m_tFirstRecord;
};

struct TouchGuard {
  std::optional<double> m_nCanCloseTime, m_nHaveClickTime;
  bool m_bFirstClose = false;
};

struct PollResult {
  bool changed = false;
  bool first = false;
  double age = 0;
};

namespace Util {
/// Tells whether the record or list of that name below the root has changed since the last call with this
/// state. `first` tells whether this is the first call.
PollResult chkNeedUpdate(std::string_view key, PollState& seen, const Record* root);
/// Sets after how many seconds the window may be closed. chkCanClose then says yes once.
void setCanClose(TouchGuard& guard, double delay);
bool chkCanClose(TouchGuard& guard);
/// Gives false while the interval since the last accepted touch is running. True starts a new interval.
bool chkClickInterval(TouchGuard& guard, double interval);
}  // namespace Util
