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

/// Logs the entry and exit of key functions. tlog logs anything else.
template <class... A>
void klog(const A&... args) {
  DebugUnit::log(DebugUnit::Kind::general, args...);
}
template <class... A>
void tlog(const A&... args) {
  DebugUnit::log(DebugUnit::Kind::general, args...);
}
/// Logs in every build.
template <class... A>
void xlog(const A&... args) {
  DebugUnit::log(DebugUnit::Kind::always, args...);
}
/// Logs a step, with the time since the step before.
inline void debuglog(const Value& text, const Value& more = nil) {
  DebugUnit::log(DebugUnit::Kind::step, text, more);
}
/// Logs fine timing.
template <class... A>
void zlog(const A&... args) {
  DebugUnit::log(DebugUnit::Kind::fine, args...);
}

struct DumpOptions {
  Ref<Table> only = {}, skip = {};  // lists of keys, texts or numbers
  int depth = 10;
  int indent = 2;
};
/// Logs a value of any kind with all that it holds.
void PrintTableEx(std::string_view name, const Value& value, const DumpOptions& options = {});
void PrintTableEx(const Value& value, const DumpOptions& options = {});

namespace GlobalFunc {
// What the build and debug.conf allow. Each answer is settled at the first call and kept for the run.
bool chkCanPrint();
bool chkCanPrintDebugTime();
/// Tells whether costly checks of arguments run.
bool chkNeedAssert();
/// Tells whether script errors are listed, stored and shown.
bool chkCanShowErrPrint();
/// Tells whether players may skip forced tutorial steps.
bool chkCanShowSkipUIForce();

/// Prints klog, tlog and dumps whatever the switches say.
void setSpecialPrint(bool on);
}  // namespace GlobalFunc

namespace Util {
/// Gives seconds since the epoch with microseconds, for waiting and measuring. They go on evenly when the
/// player sets the device's clock.
double getClockTime();
}  // namespace Util
