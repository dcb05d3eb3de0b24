// A player's figure, wherever it shows: the body in its clothes, the gun, wings, the mount and the glow of
// the hand.
#pragma once

#include "Global/View/Wings.h"
#include "Protocol/Player/PlayerDress.h"
#include "platform/ui/armature.h"

class RoleLook {
 public:
  /// The body has each of them in nine facings, from behind over its left side to the front.
  enum Pose {
    STAND,
    WALK,
    SHOT,
    BACK_SHOT,
    GUN_RAISED,
    WALK_SHOT,
    HEAVY_SHOT,
    LASER_CANNON,
    HEAVY_BACK_SHOT,
    LASER_SHOT,
    LASER_BACK_SHOT
  };
  /// Gives the body's animation for somebody who looks that way (radians).
  static int actionOf(Pose pose, double faceAngle);
  /// Gives the body's horizontal scale: -1 for somebody who looks to the right.
  static double mirrorOf(double faceAngle);

  /// Builds the figure with its feet at the element's origin, and gives its body.
  Ref<HXArmature> init(HXUIElement& element, const PlayerLook& look);
  /// Changes the parts of the look that differ. play must follow.
  void resetAllAni(const PlayerLook& look);
  /// Plays an animation on the body and all that it wears.
  void play(int action, double speed = 1);
  void setMirror(double scaleX);
  /// Shows the ring of light under the feet, except while he rides.
  void initLightRingAni();
  bool rides() const { return bool(m_armMount); }

 private:
  void dress(const std::vector<DressPart>& parts);
  void initMount(const PlayerLook& look);
  void updateHandLight();

  HXUIElement* element_ = nullptr;
  Ref<HXArmature> body_, m_armMount, m_armatureLightRing;
  Ref<HXUIElement> m_eleHandLight;
  std::vector<DressPart> m_tDressedListLast;
  std::vector<std::string> slots_;  // of the body that are dressed
  WingEffect wings_;
};
