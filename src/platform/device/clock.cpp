#include "platform/device/clock.h"

#include <chrono>
#include <cmath>
#include <ctime>

namespace {
bool manual = false;
int64_t manualMicros = 0, dateShift = 0;
double lastProcessor = 0;

int64_t micros() {
  if (manual) return manualMicros + dateShift;
  using namespace std::chrono;
  return duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
}
}  // namespace

int64_t Clock::seconds() { return micros() / 1'000'000; }

TimeOfDay Clock::timeOfDay() {
  int64_t now = micros();
  return {now / 1'000'000, static_cast<int>(now % 1'000'000)};
}

double Clock::processor() {
  double now = static_cast<double>(ticks()) / 1e6;
  lastProcessor = now > lastProcessor ? now : lastProcessor + 1e-6;
  return lastProcessor;
}

double Clock::steady() {
  if (manual) return static_cast<double>(manualMicros) / 1e6;
  static const int64_t start = micros() - ticks();
  return static_cast<double>(start + ticks()) / 1e6;
}

int64_t Clock::ticks() {
  if (manual) return manualMicros;
  timespec now{};
  clock_gettime(CLOCK_BOOTTIME, &now);  // it goes on while the device sleeps
  return now.tv_sec * 1'000'000ll + now.tv_nsec / 1000;
}

void Clock::setManual(double secondsSinceEpoch) {
  manual = true;
  manualMicros = std::llround(secondsSinceEpoch * 1e6);
}

void Clock::advance(double seconds) {
  if (manual) manualMicros += std::llround(seconds * 1e6);
}

void Clock::shiftDate(double seconds) { dateShift += std::llround(seconds * 1e6); }
