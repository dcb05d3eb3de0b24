// A timed state of an actor. A kind says what it gives its carrier (_do) and takes back exactly that (_undo);
// a row of the buff table names it, and it says BUFF_CLASS.
#pragma once

#include "Battle/Buffs/BuffEffect.h"
#include "Battle/Sprite/Actor.h"
#include "core/registry.h"

struct PlayerBufferInfo;

class BuffBase : public Shared {
 public:
  /// What a second buff of its class does to it; with any other number, nothing.
  enum GainType { BUFF_GAIN_TYPE_ENDLESS = 0, BUFF_GAIN_TYPE_REPLACE = 1 };

  /// Starts on the carrier, or stacks onto the one of its class that he has.
  void initBuff(Actor& carrier, const PlayerBufferInfo& row, const SkillBuffData& data, const Actor* user);
  virtual void update(double clock);
  /// The only way in which it ends; a second call does nothing.
  void removeBuffer();

  virtual bool isLimitMoveBuff() const;
  /// Its carrier has been hit.
  virtual void doBuffer(const AttInf&) {}
  /// Whether its carrier's attack misses.
  virtual bool checkBlindness() const { return false; }

  std::string_view m_sEffectName;  // its class
  double m_nEffectParma1 = 0;      // a fraction
  double m_nEffectParma2 = 0;
  double m_nBuffTime = 0;    // seconds
  double m_nUserAttack = 0;  // of whoever caused it, at that time

 protected:
  virtual void _do() {}
  virtual void _undo() {}
  /// It has started, and shows.
  virtual void onShown() {}
  /// Adds the newcomer's parameters and time to its own.
  virtual void resetEndless(const BuffBase& newcomer);
  /// Starts anew with them.
  virtual void resetReplace(const BuffBase& newcomer);
  /// Whether the carrier's m_nMoveLimitRate comes off its time.
  virtual bool isShortened() const { return false; }

  double age(double clock) const { return clock - m_nCreateStamp; }

  Actor* m_tSprite = nullptr;  // the carrier; null once it has ended
  int m_nEffectId = 0;
  bool m_bTimeControll = true;
  BuffEffect m_tBuffEffect;

 private:
  void _resetData(const PlayerBufferInfo& row, const SkillBuffData& data);
  void stack(const BuffBase& newcomer);

  int m_nGainType = BUFF_GAIN_TYPE_REPLACE;
  double m_nCreateStamp = 0;
};

#define BUFF_CLASS(Class)                                        \
  ON_LOAD(Factory<BuffBase>::add(#Class, []() -> Ref<BuffBase> { \
            auto buff = make<Class>();                           \
            buff->m_sEffectName = #Class;                        \
            return buff;                                         \
          });)
