#include "server/Privileges.h"

#include "server/DataFiles.h"
#include "server/Handler.h"

namespace {
/// Calls work(privilege, needed VIP level, value) for each tier of the table.
template <class Work>
void eachTier(Work work) {
  const Ref<Table> file = DataFiles::read("tables/vipprivileges.json");
  const int usual = file->get("defaults")["funcValue"].integer();
  for (const Value& row : file->get("rows").table().items())
    work(row["vipType"].integer(), row["vipLevelNeed"].integer(), row["funcValue"].integerOr(usual));
}

/// The privilege's values by the VIP level that they need.
std::map<int, int> tiersOf(int privilege) {
  std::map<int, int> tiers;
  eachTier([&](int its, int vipLevel, int value) {
    if (its == privilege) tiers[vipLevel] = value;
  });
  return tiers;
}
}  // namespace

std::optional<int> Privileges::valueOf(const Table& role, int privilege) {
  std::optional<int> reached;
  for (auto [vipLevel, value] : tiersOf(privilege))
    if (vipLevel <= role["nPlayerVipLevel"].integerOr(0)) reached = value;
  return reached;
}

std::map<int, int> Privileges::beginningAt(int vipLevel) {
  std::map<int, int> values;
  eachTier([&](int privilege, int needed, int value) {
    if (needed == vipLevel) values[privilege] = value;
  });
  return values;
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
