// Testers: roles that may have stages and achievements settled without playing them.
#pragma once

#include "server/Handler.h"

namespace Testers {
inline void mark(Table& role) { role.set("isTester", true); }
inline bool isOne(const Table& role) { return role["isTester"].truthy(); }
/// Refuses everybody else.
inline void check(const Table& role) {
  if (!isOne(role)) refuse("只有测试人员可以使用");
}
}  // namespace Testers
