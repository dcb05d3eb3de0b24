// Logging, the print switches and the precise clock.
#pragma once

#include "core/callback.h"

namespace GOLBLE_SWITCH {
/// While true nothing is logged at all.
inline constexpr bool DEBUG_HIDE_LOG = false;
/// New players go straight to the town, without their first battle.
inline constexpr bool DEBUG_CLOSE_NEWTEACHING = false;
/// A desktop build shows textures as weak phones do.
inline constexpr bool DEBUG_WIN32_FORCE_444 = false;
}  // namespace GOLBLE_SWITCH

namespace DebugUnit {
enum class Kind { general, always, step, fine };
bool isPrinted(Kind kind);
void print(Kind kind, Args args);

template <class... A>
void log(Kind kind, const A&... args) {
  if (!isPrinted(kind)) return;
  const Value values[] = {Value(args)..., nil};
  print(kind, Args(values, sizeof...(A)));
}
}  // namespace DebugUnit

// One line each: the texts of the values, joined with ", ".

/// Entry and exit of key functions.
template <class... A>
void klog(const A&... args) {
  DebugUnit::log(DebugUnit::Kind::general, args...);
}
template <class... A>
void tlog(const A&... args) {
  DebugUnit::log(DebugUnit::Kind::general, args...);
}
/// Printed in every build.
template <class... A>
void xlog(const A&... args) {
  DebugUnit::log(DebugUnit::Kind::always, args...);
}
/// A step with the time since the step before.
inline void debuglog(const Value& text, const Value& more = nil) {
  DebugUnit::log(DebugUnit::Kind::step, text, more);
}
/// Fine timing.
template <class... A>
void zlog(const A&... args) {
  DebugUnit::log(DebugUnit::Kind::fine, args...);
}

struct DumpOptions {
  Ref<Table> only = {}, skip = {};  // lists of keys, texts or numbers
  int depth = 10;
  int indent = 2;
};
/// Framed dump of a value of any kind, printed like tlog.
void PrintTableEx(std::string_view name, const Value& value, const DumpOptions& options = {});
void PrintTableEx(const Value& value, const DumpOptions& options = {});

namespace GlobalFunc {
// Settled at the first call and kept for the run.
bool chkCanPrint();
bool chkCanPrintDebugTime();
/// Whether costly checks of arguments run.
bool chkNeedAssert();
/// Whether script errors are listed, stored and shown.
bool chkCanShowErrPrint();
/// Whether players may skip forced tutorial steps.
bool chkCanShowSkipUIForce();

/// Prints klog, tlog and dumps whatever the switches say.
void setSpecialPrint(bool on);
}  // namespace GlobalFunc

namespace Util {
/// Seconds since the epoch with microseconds, for waiting and measuring: it never jumps.
double getClockTime();
}  // namespace Util
