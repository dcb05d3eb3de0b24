// The passive effects that the server grants a soldier or a pet: values that others ask for, and reactions to
// hits, which come by chance and then cool down.
#pragma once

#include <array>
#include <initializer_list>
#include <optional>
#include <utility>
#include <vector>

#include "Battle/BattleDefine.h"
#include "core/value.h"

class Actor;
struct AttInf;

enum EffectType : int {
  EP_REDUCE_CD = 7,
  EP_REDUCE_HURT = 8,
  EP_ADD_FIRE_HURT = 9,
  EP_ADD_ICE_HURT = 10,
  EP_ADD_THUNDER_HURT = 11,
  EP_REDUCE_FIRE_HURT = 12,
  EP_REDUCE_ICE_HURT = 13,
  EP_REDUCE_THUNDER_HURT = 14,
  EP_HURT_TO_HP = 15,
  EP_STUN_ENEMY = 16,
  EP_ADD_BOSS_HURT = 17,
  EP_ADD_MISSILE_HURT = 21,
  EP_ADD_BLACKHOLE_TIME = 22,
  EP_LASER_EXTRA_HURT = 23,
  EP_ADD_PLUSE_ATT = 24,
  EP_BEATTACK_ICE_ARROW = 29,
  EP_KILL_ENEMY_ENRAGE = 30,  // on any hit
  EP_BEATTACK_INVICIBLE = 31,
  EP_CRIT_BOMB = 32,
  EP_ENDLESS_BULLET = 33,  // a volley of homing missiles
  EP_ADD_PLUSE_COUNT = 34,
  EP_ADD_CRIT_HURT = 35,
  // Of the player's own pets.
  EP_KILL_ENEMY_ADD_ANGER = 36,
  EP_PET_ADD_CD = 37,
  EP_PET_OWNER_ADD_ATT = 38,
  EP_PET_OWNER_ADD_DEF = 39,
  EP_PET_ALL_ADD_ANGER = 40,
  EP_PET_OWNER_ADD_HP = 41,
  EP_PET_SUCK_BLOOD = 42,
  EP_PET_OWNER_ADD_PRO = 43,
  EP_PET_ADD_ATT_CRI = 44,
  EP_CHANGE_SPEED = 46
};

class EffPoolManager {
 public:
  /// Builds the effects of a list of EffectPool records, which may be null. One of the player's pets must
  /// have its properties and its owner by now: it gives him his share at once.
  EffPoolManager(Actor& owner, const Table* rows);

  /// Gives the value of an effect: a fraction or an amount, as its row says; 0 without one.
  double getEffectValue(EffectType type) const { return effects_[type].value; }
  /// Gives the factor on a soldier's speed that such a list contains.
  static double speedScaleOf(const Table* rows);

  /// Takes from a pet's owner what the pet has given him, but never his last hit point.
  void takeBackShares();

  /// Lets the effects of both sides react to a hit that has counted.
  static void beAttackEffectPool(const AttInf& hit, Actor& victim);

 private:
  struct Effect {
    double value = 0;
    double chance = 0;               // percent
    std::optional<double> cooldown;  // none: it is no trigger
    std::optional<double> firedAt;
  };

  bool canUse(EffectType type) const;
  bool fires(EffectType type);
  void applyPetEffect(EffectType type);
  void addShare(EffectType type, std::initializer_list<Property> properties);
  void giveOwner(Property which, double amount);

  void reactToBeingHit();
  void attackEffectPool(const AttInf& hit, Actor& target);
  void petAttackEffectPool(const AttInf& hit, const Actor& target);
  void shotIceArrows() const;

  Actor& m_tSprite;
  std::array<Effect, EP_CHANGE_SPEED + 1> effects_{};
  std::vector<std::pair<Property, double>> given_;  // by a pet to its owner
};
