#include "server/Privileges.h"

#include <map>

#include "server/DataFiles.h"
#include "server/Handler.h"

namespace {
/// The privilege's values by the VIP level that they need.
std::map<int, int> tiersOf(int privilege) {
  const Ref<Table> file = DataFiles::read("tables/vipprivileges.json");
  const int usual = file->get("defaults")["funcValue"].integer();
  std::map<int, int> tiers;
  for (const Value& row : file->get("rows").table().items())
    if (row["vipType"] == privilege) tiers[row["vipLevelNeed"].integer()] = row["funcValue"].integerOr(usual);
  return tiers;
}
}  // namespace

std::optional<int> Privileges::valueOf(const Table& role, int privilege) {
  std::optional<int> reached;
  for (auto [vipLevel, value] : tiersOf(privilege))
    if (vipLevel <= role["nPlayerVipLevel"].integerOr(0)) reached = value;
  return reached;
}

int Privileges::require(const Table& role, int privilege) {
  const std::optional<int> value = valueOf(role, privilege);
  if (!value) refuse("VIP等级不足");
  return *value;
}

Privileges::Tier Privileges::lowestTier(int privilege) {
  const std::map<int, int> tiers = tiersOf(privilege);
  return tiers.empty() ? Tier{} : Tier{tiers.begin()->first, tiers.begin()->second};
}
