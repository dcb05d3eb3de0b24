#include "server/Recovery.h"

#include <algorithm>

#include "platform/device/clock.h"

int recover(Table& role, std::string_view points, std::string_view countedAt, int interval, int most) {
  interval = std::max(1, interval);
  const int64_t now = Clock::seconds();
  // Less than none has passed when the clock was set back.
  const int64_t passed = std::max<int64_t>(0, now - static_cast<int64_t>(role[countedAt].numberOr(0)));
  const int missing = std::max(0, most - role[points].integerOr(0));
  role.set(points, role[points].integerOr(0) + std::min<int64_t>(missing, passed / interval));
  role.set(countedAt, now - passed % interval);
  return static_cast<int>(interval - passed % interval);
}
