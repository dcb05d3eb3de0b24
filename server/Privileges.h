// What a role's VIP level gives it, from data/tables/vipprivileges.json, the table that clients get too.
#pragma once

#include <map>
#include <optional>

#include "core/value.h"

namespace Privileges {
/// Gives the value of the highest tier of a privilege (VipProcess::Privilege) that the role has reached.
std::optional<int> valueOf(const Table& role, int privilege);
/// Gives that value, and refuses when the role has reached none.
int require(const Table& role, int privilege);

struct Tier {
  int vipLevel = 0, value = 0;
};
/// Gives the privileges of which a VIP level brings a tier, with its value.
std::map<int, int> beginningAt(int vipLevel);
/// Gives the first tier of a privilege.
Tier lowestTier(int privilege);
}  // namespace Privileges
