// A timed effect on an actor, its carrier. A derived class applies the effect in _do and takes back exactly
// that in _undo. A row of the buff table names the class, which is registered with BUFF_CLASS.
#pragma once

#include "Battle/Buffs/BuffEffect.h"
#include "Battle/Sprite/Actor.h"
#include "core/registry.h"

struct PlayerBufferInfo;

class BuffBase : public Shared {
 public:
  /// How a second buff of the same class stacks: it adds to the first or replaces it. With any other number
  /// it is ignored.
  enum GainType { BUFF_GAIN_TYPE_ENDLESS = 0, BUFF_GAIN_TYPE_REPLACE = 1 };

  /// Starts the buff on the carrier, or stacks it onto his buff of the same class.
  void initBuff(Actor& carrier, const PlayerBufferInfo& row, const SkillBuffData& data, const Actor* user);
  virtual void update(double clock);
  /// Ends the buff; every end goes through here. A second call does nothing.
  void removeBuffer();

  virtual bool isLimitMoveBuff() const;
  /// Is called when the carrier has been hit.
  virtual void doBuffer(const AttInf&) {}
  /// Tells whether the buff makes the carrier's attack miss.
  virtual bool checkBlindness() const { return false; }

  std::string_view m_sEffectName;  // the buff's class
  double m_nEffectParma1 = 0;      // a fraction
  double m_nEffectParma2 = 0;
  double m_nBuffTime = 0;    // seconds
  double m_nUserAttack = 0;  // of whoever caused it, at that time

 protected:
  virtual void _do() {}
  virtual void _undo() {}
  /// Is called when the buff has started and its visual effect shows.
  virtual void onShown() {}
  /// Adds the newcomer's parameters and time to its own.
  virtual void resetEndless(const BuffBase& newcomer);
  /// Restarts the buff with the newcomer's parameters and time.
  virtual void resetReplace(const BuffBase& newcomer);
  /// Tells whether the carrier's m_nMoveLimitRate shortens the buff.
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
