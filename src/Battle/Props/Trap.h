// What traps have in common. They act only while they are active and the battle lasts, and show where they
// will hurt before they do. A placed one has the parameters of its placement alone.
#pragma once

#include "Battle/Sprite/Actor.h"

/// Reads a parameter as a number; 0 when it is missing.
double numberOf(const Table& params, std::string_view key);
inline int levelOf(const Table& params) { return params["level"].toNumber().integerOr(1); }

/// Gives an actor the properties of a trap of that level, as strong as this battle wants them, and a trap's
/// hits.
void armAsTrap(Actor& actor, int level);

/// A timer that comes round every so many seconds of a sprite's activity; never when that is 0 or less.
class Rhythm {
 public:
  explicit Rhythm(double interval = 0) : interval_(interval), left_(interval) {}
  /// Tells whether it has come round. Ask once in each of the sprite's frames.
  bool isDue(const GameSprite& sprite);
  /// Tells whether it is time to warn.
  bool isNear() const;

 private:
  double interval_, left_;
};

class Trap : public Actor {
  SCP_CLASS(Trap, Actor)

 public:
  Trap() { m_bHasShadow = m_bShowShadow = false; }
  void initExtendParams(const Table& params) override { armAsTrap(*this, levelOf(params)); }
  bool canBeAttack() const final { return false; }
};

/// An unseen sprite that sends out traps of its own camp and level.
class TrapLauncher : public GameSprite {
  SCP_CLASS(TrapLauncher, GameSprite)

 public:
  void initExtendParams(const Table& params) override;
  bool updateLogic(double clock) final;
  bool canBeAttack() const final { return false; }

 protected:
  /// Acts when the trap's interval has come round.
  virtual void launch() = 0;
  /// Makes a trap of the first template that names the class. Gives null without one, and where a barrier
  /// stands.
  template <class Class>
  Class* conjure(std::string_view className) {
    return dynamic_cast<Class*>(conjureTrap(className));
  }

  double range = 0;

 private:
  Trap* conjureTrap(std::string_view className);

  Rhythm rhythm_;
  bool anywhereInBox_ = false;
  std::optional<int> templateId_;  // 0: there is none
};
