// What a role's VIP level gives it, from data/tables/vipprivileges.json, the table that clients get too.
#pragma once

#include <map>
#include <optional>

#include "core/value.h"

namespace Privileges {
/// The value of the highest tier of a privilege (VipProcess::Privilege) that the role has reached.
std::optional<int> valueOf(const Table& role, int privilege);
/// The same; refuses when it has reached none.
int require(const Table& role, int privilege);

struct Tier {
  int vipLevel = 0, value = 0;
};
/// The privileges of which a VIP level brings a tier, with its value.
std::map<int, int> beginningAt(int vipLevel);
/// The first tier of a privilege.
Tier lowestTier(int privilege);
}  // namespace Privileges
