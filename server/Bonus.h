// What a role or a pet has from everything that makes it stronger. In data a bonus is any of
//   {"attack": 20, "hpAddPercent": 5,                    attributes
//    "effect": 17, "value": 1000, "cooldown": 8,         one of the battle's effects, in ten-thousandths
//    "absolute": true,                                   or as it stands
//    "look": [{"dressedType": 500, ...}], "remark": "…"}  how it shows, and how it is told
#pragma once

#include <array>
#include <map>

#include "core/value.h"

class Bonus {
 public:
  struct Attribute {
    std::string_view key, field, label;
  };
  static constexpr Attribute attributes[] = {{"attack", "Attack", "攻击"},
                                             {"defense", "Defense", "防御"},
                                             {"hp", "Hp", "生命"},
                                             {"crit", "Crit", "暴击"},
                                             {"accurate", "Accurate", "命中"}};

  /// Adds a bonus; nil adds nothing. `times` multiplies the points of its attributes.
  Bonus& add(const Value& bonus, double times = 1);
  /// Adds the "effects" of an item or a pet, as far as its stars reach their "rank".
  void addEffectsOf(const Table& kind, const Value& stars);

  int combat() const;
  /// Writes the attributes into "nAttack" to "nAccurate"; with the prefix "All" into "nAllAttack" and so on.
  void tell(Table& fields, std::string_view prefix = {}) const;
  /// Gives a text for each attribute that it raises: "攻击+20".
  Ref<Table> inWords() const;
  /// Gives the rows of an effect pool, one for each kind of effect.
  Ref<Table> effects() const;

  Ref<Table> looks = table(), remarks = table();

 private:
  int value(size_t attribute) const;

  struct Effect {
    int value = 0;
    Value cooldown;
    bool isAbsolute = false;
  };
  std::array<double, std::size(attributes)> points_{}, percents_{};
  std::map<int, Effect> effects_;
};
