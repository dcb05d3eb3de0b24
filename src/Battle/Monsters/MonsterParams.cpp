/*
 * Turns the "_" lists of level data and server into typed parameters, and works out how much a
 * higher level strengthens a monster. Each parser first splits its list into numbers, then pairs
 * them or fits them to three fields.
 */
#include "Battle/Monsters/MonsterParams.h"

#include "Global/Text/Text.h"
#include "core/random.h"

std::vector<int> splitNumbers(const Value& list) {
  std::vector<int> numbers;
  if (list.isNil() || list == "") return numbers;
  for (const std::string& field : Util::Split(list.toText(), "_"))
    numbers.push_back(Value(field).toNumber().integerOr(-1));
  return numbers;
}

FeatureSkillList parseFeatureSkills(const Value& list) {
  const std::vector<int> fields = splitNumbers(list);
  FeatureSkillList skills;
  for (size_t i = 1; i < fields.size(); i += 2) skills.push_back({fields[i - 1], fields[i]});
  return skills;
}

FeatureSkillList drawFeatureSkills(FeatureSkillList& pool, int most) {
  if (most <= 0 || std::ssize(pool) <= most) return pool;
  // The pool holds more than `most` here, so it can't run empty in the loop. Each pick is erased,
  // so no entry is drawn twice, and later draws from the same pool don't get it either.
  FeatureSkillList drawn(Random::whole(1, most));
  for (FeatureSkillEntry& skill : drawn) {
    const auto pick = pool.begin() + Random::whole(0, std::ssize(pool) - 1);
    skill = *pick;
    pool.erase(pick);
  }
  return drawn;
}

std::optional<AppointParam> AppointParam::parse(const Value& list) {
  std::vector<int> fields = splitNumbers(list);
  if (fields.empty()) return {};
  // Pads a short list and cuts a long one: "7" becomes 7, -1, -1.
  fields.resize(3, -1);
  return AppointParam{fields[0], fields[1], fields[2]};
}

std::optional<PowerShieldInf> PowerShieldInf::parse(const Value& list) {
  std::vector<int> fields = splitNumbers(list);
  // Padding with 0 makes an absent list fail the next test, as -1 does too.
  fields.resize(3);
  if (fields[0] <= 0) return {};
  return PowerShieldInf{AttributeType(fields[0]), double(fields[1]), double(fields[2])};
}

double levelSuppression(int monsterLevel, int playerLevel, std::span<const Value> steps) {
  if (steps.size() < 6) return 0;
  const auto step = [&](int which) { return steps[which].numberOr(0) / 100; };
  const double near = step(0), base = step(1), far = step(2), middleStep = step(3), farStep = step(4);
  const double gap = double(monsterLevel) - playerLevel;
  if (playerLevel < step(5) || gap <= 0) return 0;
  // With a first gap of 3, monsters one or two levels above the player get the plain base share.
  if (gap < near) return base;
  if (gap < far) return base * (near - 1) + (gap - (far - near - 1)) * middleStep;
  return base * (near - 1) + (far - near) * middleStep + (gap - far + 1) * farStep;
}
