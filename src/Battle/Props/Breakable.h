// Something in the way that the player can shoot to pieces. It counts hits instead of life, and takes as many
// seconds of fire from any gun. Its armature shows it whole, then ever more damaged, and last destroyed.
#pragma once

#include "Battle/Sprite/Actor.h"
#include "Battle/Tutorial/BattleTeachManager.h"

class Breakable : public Actor {
  SCP_CLASS(Breakable, Actor)

 public:
  Breakable();
  void onCreated() override;
  bool updateLogic(double clock) override;
  bool canBeAttack() const override { return m_nRemainHp > 0; }
  /// Takes a hit. A skill's single hit counts as two.
  bool beAttack(AttInf& hit, int hits = 1) override;
  void setState(int state) override;
  SpriteAction getActionId(int state, double faceAngle) override;
  void updateActionId() override;
  void handleActionOver() override;

 protected:
  struct Kind {
    double nHpCoefficient = 1;  // seconds of fire that it stands
    double blockedShare = 0;    // of its armature's height
    std::string_view hitSound = {};
    bool isBuilding = true;  // the statistics count it
  };
  /// The kinds of props, by their row of parameters.
  enum KindId { BIN = 55, OBSTACLE, DRUM, CRATE, FENCE };
  static Kind kindOf(int id);

  virtual Kind kind() const = 0;
  /// Gives the hint that a beginner gets about it.
  virtual std::optional<BattleTeachManager::Hint> hint() const = 0;
  /// Breaks it, so that it no longer blocks the way.
  virtual void burst() = 0;
  /// Seconds for which it stays on the map after the explosion.
  virtual double afterglow() const { return 0.5; }
  double m_nExplodeScale = 3;

 private:
  void breakDown();

  double fullHp_ = 0, m_nRemainHp = 0;
  int m_nCurrentMovId = 0;
  std::optional<Rect> cells_;
};
