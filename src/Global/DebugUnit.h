// Logging, the print switches and the precise clock.
#pragma once

#include "core/callback.h"

void logValues(int kind, Args args);

#define LOG_FUNCTION(name, kind)                     \
  template <class... A>                              \
  void name(const A&... args) {                      \
    const Value values[] = {Value(args)..., nil};    \
    logValues(kind, Args(values, sizeof...(A)));     \
  }
/// Key points; general; always; timed steps; fine timing.
LOG_FUNCTION(klog, 0)
LOG_FUNCTION(tlog, 1)
LOG_FUNCTION(xlog, 2)
LOG_FUNCTION(debuglog, 3)
LOG_FUNCTION(zlog, 4)
#undef LOG_FUNCTION

struct DumpOptions {
  Ref<Table> only, skip;  // lists of keys
  int depth = 10;
  int indent = 2;
};
/// Framed dump of a value of any kind.
void PrintTableEx(std::string_view name, const Value& value, const DumpOptions& options = {});
void PrintTableEx(const Value& value, const DumpOptions& options = {});

namespace GlobalFunc {
/// Settled at the first call, kept for the run.
bool chkCanPrint();
bool chkCanPrintDebugTime();
bool chkNeedAssert();
bool chkCanShowErrPrint();
bool chkCanShowSkipUIForce();
void setSpecialPrint(bool on);
bool getSpecialPrint();
}  // namespace GlobalFunc

namespace Util {
/// Seconds of the wall clock with microseconds.
double getClockTime();
}  // namespace Util
