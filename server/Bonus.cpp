#include "server/Bonus.h"

#include <cmath>

#include "platform/io/json.h"

Bonus& Bonus::add(const Value& bonus, double times) {
  if (bonus.isNil()) return *this;
  for (size_t i = 0; i < points_.size(); ++i) {
    points_[i] += bonus[attributes[i].key].numberOr(0) * times;
    percents_[i] += bonus[std::string(attributes[i].key) + "AddPercent"].numberOr(0);
  }
  if (bonus["effect"].isNumber()) {
    Effect& effect = effects_[bonus["effect"].integer()];
    effect.value += bonus["value"].integer();
    effect.cooldown = bonus["cooldown"];
    effect.isAbsolute = bonus["absolute"].truthy();
  }
  if (bonus["look"].isTable()) looks->append(toJson(bonus["look"]));
  if (bonus["remark"].isText()) remarks->append(bonus["remark"]);
  return *this;
}

void Bonus::addEffectsOf(const Table& kind, const Value& stars) {
  if (!kind.has("effects")) return;
  for (const Value& effect : kind["effects"].table().items())
    if (effect["rank"].numberOr(0) <= stars.number()) add(effect);
}

int Bonus::value(size_t attribute) const {
  return static_cast<int>(std::round(points_[attribute] * (1 + percents_[attribute] / 100)));
}

int Bonus::combat() const {
  int sum = 0;
  for (size_t i = 0; i < points_.size(); ++i) sum += value(i);
  return sum;
}

void Bonus::tell(Table& fields, std::string_view prefix) const {
  for (size_t i = 0; i < points_.size(); ++i)
    fields.set("n" + std::string(prefix) + std::string(attributes[i].field), value(i));
}

Ref<Table> Bonus::inWords() const {
  auto words = table();
  for (size_t i = 0; i < points_.size(); ++i)
    if (value(i) > 0) words->append(std::string(attributes[i].label) + "+" + std::to_string(value(i)));
  return words;
}

Ref<Table> Bonus::effects() const {
  constexpr int tenThousandths = 1, absolute = 2;
  auto rows = table();
  for (const auto& [type, effect] : effects_)
    rows->append(table({{"nEffectType", type},
                        {"nEffectValue", effect.value},
                        {"sEffectAddValue", effect.cooldown.isNil() ? "" : effect.cooldown.toText()},
                        {"nValueType", effect.isAbsolute ? absolute : tenThousandths}}));
  return rows;
}
