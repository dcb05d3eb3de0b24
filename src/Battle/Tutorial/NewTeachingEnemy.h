// The zombie of the first battle. It sees everybody, and dies of six hits, whatever they are, or of the car.
#pragma once

#include "Battle/Monsters/CommonEnemy.h"

class NewTeachingEnemy : public CommonEnemy {
  SCP_CLASS(NewTeachingEnemy, CommonEnemy)

 public:
  static constexpr int MAX_HP = 6;

  void initExtendParams(const Table& params) override;
  void initAppearAni() override;
  bool updateLogic(double clock) override;
  bool beAttack(AttInf& hit, int hits = 1) override;
  void toDie();

  /// Whether this zombie is there to be run over.
  bool m_bIsCollide = false;

 private:
  void setAIType(int type) override;
  bool _findTarget() override;
  void startDying() override;
  bool isUnderCar() const;

  int m_nBeAttackCount = MAX_HP;  // hits that it still takes
};
