// The light of a soldier's shots: at the muzzle, and on the ground under it. Muzzles are points of his
// armature.
#pragma once

#include "platform/ui/armature.h"

class GameSprite;

class GunFlashes {
 public:
  explicit GunFlashes(GameSprite& soldier) : soldier_(soldier) {}

  /// Makes the lights of the gun that comes into his hand. Either name may be empty.
  void reCreate(std::string_view gunFire, std::string_view groundLight);
  void shot(Point muzzle, double angle);
  /// Shows the light of the laser cannon, which stays until it is hidden.
  void resetLaserFirePos(Point muzzle, double angle);
  void hideLaserFirePos();

 private:
  void show(HXUIElement& light, Point muzzle, double angle) const;
  void flare(HXArmature& fire, Point muzzle, double angle, int animation) const;

  GameSprite& soldier_;
  Ref<HXArmature> m_armGunFire, m_armLaserFire;
  Ref<HXUIImage> m_imgShotLight;
  Ref<HXUIAction> flicker_, shadowAway_;  // run anew with every shot
};
