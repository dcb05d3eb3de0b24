// What level data and the server say of a monster beyond its template. Their lists are numbers joined by "_".
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "Battle/BattleDefine.h"
#include "core/value.h"

/// Reads the numbers of such a list; none of an absent one. A field that is no number counts as -1.
std::vector<int> splitNumbers(const Value& list);

/// One of a monster's abilities, as a row of the table of skills.
struct FeatureSkillEntry {
  int id = 0, level = 1;
  bool operator==(const FeatureSkillEntry&) const = default;
};
using FeatureSkillList = Pool::Vector<FeatureSkillEntry>;
/// Reads ids and levels in turn: "13_1_9_2". An id without a level is dropped, so "-1" is none.
FeatureSkillList parseFeatureSkills(const Value& list);
/// Takes from one to `most` out of the pool. A pool that has no more than that, or with 0, is given whole and
/// stays as it is.
FeatureSkillList drawFeatureSkills(FeatureSkillList& pool, int most);

/// What a spawn point's monsters have other than their template; -1: nothing.
struct AppointParam {
  int propertyBlock = -1;
  int barrage = -1;  // elites only
  int bulletBuff = -1;
  static std::optional<AppointParam> parse(const Value& list);
};

struct PowerShieldInf {
  AttributeType nType = AttributeType::NONE;
  double nHpRate = 0;      // percent of the monster's full life
  double nReduceRate = 0;  // percent off the hits of another element
  /// Reads the three members in their order, such as "1_50_30". Gives none unless the first names an element.
  static std::optional<PowerShieldInf> parse(const Value& list);
};

/// Gives the share by which a monster above the player's level is stronger. `steps` are the server's six
/// numbers, in hundredths: a gap of levels and the share below it, a second gap, the share for each level up
/// to it and from it on, and the player's level from which all this holds.
double levelSuppression(int monsterLevel, int playerLevel, std::span<const Value> steps);
