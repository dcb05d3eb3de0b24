// The car in which the player arrives. It runs over whoever is in its way; he leaps out, and it blows up.
#pragma once

#include "Battle/Sprite/Actor.h"

class NewTeachingCar : public Actor {
  SCP_CLASS(NewTeachingCar, Actor)

 public:
  NewTeachingCar();
  void onCreated() override;
  bool canBeAttack() const override { return false; }
  void updateActionId() override {}
  bool updateLogic(double clock) override;
  void moveToDone() override;

  /// Races to the right, to where a leap carries the soldier to his place. The camera goes along.
  void startMove();
  /// Tells whether the car has blown up. From then on it runs over nobody.
  bool hasBlownUp() const { return nFlyt_t < 0; }
  /// Tells whether the leaping soldier has landed. He crouches there until hideLeaper.
  bool hasLanded() const { return phase_ == Phase::Landed; }
  void hideLeaper();

 private:
  enum class Phase { Parked, Starting, Chased, Leap, Crouch, Landed };
  void cameraStartFollowCar();
  void cameraChaseCar();
  void roleJump();
  void showDeadExplode();

  Phase phase_ = Phase::Parked;
  Point goal_;
  double nDisX = 0;  // by so much the camera trails it
  int nFlyt_t = 13;  // frames for which he still rises
  Ref<HXArmature> m_flyRoleArmature;
};
