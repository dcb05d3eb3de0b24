// A barrel of the dodge mode. It waits unseen while its lane's arrow warns of it, rolls to the other end, and
// bursts when it is shot or meets the soldier, a wall or a barrel that comes the other way.
#pragma once

#include "Battle/Sprite/Actor.h"

class BattleRollObject : public Actor {
  SCP_CLASS(BattleRollObject, Actor)

 public:
  /// Gives the other end of a lane. The spawn points 1 to 4 are the left ends, 5 to 8 the right ones.
  static int oppositeOf(int groupId) { return groupId <= lanes ? groupId + lanes : groupId - lanes; }

  BattleRollObject() { m_bIsAddObjToGrid = true; }
  void waitInLane(int groupId, Point destination);

  void initAfterAddToMap() override;
  bool updateLogic(double clock) override;
  void updateMove(double clock) override;
  void moveToDone() override;
  void setState(int state) override;
  SpriteAction getActionId(int state, double faceAngle) override;
  bool canBeAttack() const override { return m_bMoving && !isDying(); }
  bool beAttack(AttInf& hit, int hits = 1) override;
  void setHideSwitch(bool) override {}
  void dead() override;

 protected:
  virtual void showDeadExplode();

 private:
  static constexpr int lanes = 4;

  void objMove();
  void detectEnemy();

  int m_nEnemyGroupID = 0;
  Point m_destination;
  double m_nTempTimeStamp = 0;  // when it began to wait
  bool m_bMoving = false;
};
