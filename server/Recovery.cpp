#include "server/Recovery.h"

#include <algorithm>

#include "platform/device/clock.h"

int recover(Table& role, std::string_view points, std::string_view countedAt, int interval, int most) {
  interval = std::max(1, interval);
  const int64_t now = Clock::seconds();
  const int64_t passed = now - static_cast<int64_t>(role[countedAt].numberOr(0));
  const int missing = std::max(0, most - role[points].integerOr(0));
  role.set(points, role[points].integerOr(0) + std::min<int64_t>(missing, passed / interval));
  role.set(countedAt, now - passed % interval);
  return static_cast<int>(interval - passed % interval);
}
