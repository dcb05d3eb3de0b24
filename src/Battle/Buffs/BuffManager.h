// The buffs that one sprite carries: at most one of a class.
#pragma once

#include <optional>
#include <string_view>

#include "core/ref.h"

class Actor;
class BuffBase;
struct AttInf;

/// The rows of the server's buff list that the code names.
enum BuffTypeDefine : int {
  BUFF_REDUCE_SPEED = 1,
  BUFF_POISONING = 2,
  BUFF_BURNING = 3,
  BUFF_UNBEATABLE = 4,
  BUFF_CHANG_ATTACK = 5,
  BUFF_ADD_DEFENSE = 6,
  BUFF_WILD = 7,
  BUFF_STUN = 8,
  BUFF_CURE = 9,
  BUFF_REBOUND = 10,
  BUFF_ADD_SPEED = 11,
  BUFF_REDUCE_DEFENSE = 12,
  BUFF_STATUE_CURE = 27,
  BUFF_CONFUSION = 28,
  BUFF_BLINDNESS = 29,
  BUFF_IMPRISON = 30,
  BUFF_SILENT = 31,
  BUFF_BLIND = 32
};

/// What a buff has other than its row.
struct SkillBuffData {
  double nBuffTime = 0;                      // hundredths of a second, if above 0
  std::optional<double> nEffectParma1 = {};  // ten-thousandths
  std::optional<double> nEffectParma2 = {};
  bool bTimeControll = true;  // off: it lasts until it is stopped
  std::optional<std::string_view> sArmture = {}, sAnimation = {};
};

namespace BuffFactory {
/// Puts a buff on the carrier, unless its id is unknown or he is immune. The user is who caused it.
void createBuff(Actor& carrier, int id, const SkillBuffData& data = {}, Actor* user = nullptr,
                bool bIgnoreImmune = false);
}  // namespace BuffFactory

class BuffManager {
 public:
  BuffManager();
  ~BuffManager();

  void update(double clock);
  /// Finds the buff of a class. Gives null while there is none.
  BuffBase* find(std::string_view effectName) const;
  /// Tells whether the sprite has this buff. Ids whose rows name the same class count as one.
  bool isExist(int id) const { return find(id) != nullptr; }
  void stopBuff(int id);
  void clearAllBuff();
  void clearAllMoveLimitBuff();
  bool checkImprisonBuff() const { return !buffs_.empty() && isExist(BUFF_IMPRISON); }
  void clearImprisonBuff() { stopBuff(BUFF_IMPRISON); }
  /// Tells the buffs of a hit that the carrier has taken. A rebound gives some of it back.
  void checkTriggerBuff(const AttInf& hit);
  /// Tells whether the carrier's attack misses because he is blinded.
  bool checkBlindnessBuff() const;

 private:
  friend class BuffBase;
  BuffBase* find(int id) const;

  Pool::Vector<Ref<BuffBase>> buffs_;
};
