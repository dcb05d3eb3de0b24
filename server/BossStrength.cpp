#include "server/BossStrength.h"

#include <algorithm>
#include <cmath>

#include "server/Bosses.h"
#include "server/DataFiles.h"

namespace {
/// The part of his attack that a boss keeps against young roles, who have no pet that heals them yet.
double mildness(int level) {
  const Value& mild = DataFiles::kept(Boss::file)["mild"];
  return 1 - mild["perLevel"].number() * std::max(0.0, mild["below"].number() - level);
}
}  // namespace

double BossStrength::value(const Value& row, std::string_view name, int level) {
  constexpr int bossBlock = 6;
  const Value& growth = DataFiles::kept("tables/npcproperties.json")["rows"][bossBlock][name];
  return std::floor(row[name].number() * (growth[1].number() + growth[2].number() * (level - 1)));
}

Ref<Table> BossStrength::forBattle(const Value& row, int level) {
  constexpr int seconds = 60;
  return table({{"nAttack", std::floor(value(row, "attack", level) * mildness(level))},
                {"nDefense", value(row, "defense", level)},
                {"nCrit", 300},
                {"nAccurate", 1000},
                {"nBattleTime", seconds}});
}
