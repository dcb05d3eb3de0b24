// Calls that a developer puts in by hand while he looks for a fault. The game itself needs none of them.
#pragma once

#include <cstdint>
#include <string_view>

namespace GlobalFunc {
/// Loads changed layouts again: those of the resource index whose path contains the name or, when exact, "/"
/// and the name.
void reloadFile(std::string_view name, bool exact, bool rebuildMenu);
/// Logs, in debug mode only, what took longer than `limit` seconds since `start`, a Clock::ticks().
void checkFuctionTimeEnd(int64_t start, std::string_view name, double limit = 0.05);
/// Tells whether setSpecialPrint has switched the log on.
bool getSpecialPrint();
}  // namespace GlobalFunc

namespace GlobalChkRecordScheduler {
/// Forgets every check record of the timer service; one-shot jobs go on.
void reSetRecordScheduler();
}  // namespace GlobalChkRecordScheduler
