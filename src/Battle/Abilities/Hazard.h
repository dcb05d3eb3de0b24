// What abilities leave on the map. It stays where it is, can't be hit, and harms only the soldier.
#pragma once

#include "Battle/Sprite/Actor.h"
#include "Battle/World/SpriteFactory.h"

class Hazard : public Actor {
  SCP_CLASS(Hazard, Actor)

 public:
  Hazard() { m_bHasShadow = false; }
  bool canBeAttack() const override { return false; }
};

/// A hazard that strikes once, all within a circle that it warns of.
class Bomb : public Hazard {
 public:
  /// Sets how far the bomb reaches, and shows that circle.
  void initRange(double radius);
  /// Explodes when the fuse has burnt down.
  bool updateLogic(double clock) override;
  void dead() override;

 protected:
  virtual void explode() = 0;
  /// Removes the bomb, shows the explosion and hits all in its circle. Gives the soldier if he was hit.
  Actor* burst(std::string_view explosion, double scale);
  /// Shows a crack in the ground, which fades.
  void groundSplit(std::string_view image) const;
  void onCreated() override { m_nExplodeStamp = m_nTimeStamp + FUSE_TIME; }

  static constexpr double FUSE_TIME = 3;
  double m_nAOERang = 0, m_nExplodeStamp = 0;

 private:
  Ref<HXArmature> m_armatureWarning;
};
