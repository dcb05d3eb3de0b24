#include "server/BossStrength.h"

#include <cmath>
#include <map>

#include "server/DataFiles.h"
#include "server/Growth.h"

namespace {
/// One that has played up to that level.
const Table& typicalRole(int level) {
  static std::map<int, Ref<Table>> known;
  Ref<Table>& role = known[level];
  if (!role) {
    role = DataFiles::read("server/newrole.json");
    role->set("nPlayerLevel", level);
    Growth::makeVeteran(*role);
  }
  return *role;
}
}  // namespace

double BossStrength::value(const Value& row, std::string_view name, int level) {
  constexpr int bossBlock = 6;
  const Value& growth = DataFiles::kept("tables/npcproperties.json")["rows"][bossBlock][name];
  return std::floor(row[name].number() * (growth[1].number() + growth[2].number() * (level - 1)));
}

Ref<Table> BossStrength::forBattle(const Value& row, int level) {
  constexpr int seconds = 60;
  const Table& role = typicalRole(level);
  const double hit = row["hit"].number() * (1 + level / 20.0);  // the older, the better one's pets heal
  return table({{"nAttack", std::floor(role["nDefense"].number() + role["nHp"].number() * hit)},
                {"nDefense", value(row, "defense", level)},
                {"nCrit", 300},
                {"nAccurate", 1000},
                {"nBattleTime", seconds}});
}
