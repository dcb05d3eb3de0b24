// Lets meteorites fall, on its own place or anywhere in its active box.
#include "Battle/Effects/Effects.h"
#include "Battle/Props/Trap.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"

namespace {
// The sprite stands on the target from the start and only its armature is moved, so warning,
// damage and explosion share one place.
class Meteorite : public Trap {
  SCP_CLASS(Meteorite, Trap)

 public:
  void fall(double range) {
    range_ = range;
    warning_ = initWarningArmature(range, m_position);
    m_element->setZOrder(*(m_nForceZOrder = GameMap::Z_ORDER_HIT_EFFECT));
    showAt(0);
  }

 private:
  static constexpr double fallTime = 1;

  void showAt(double part) {
    // The offset shrinks to nothing as part goes from 0 to 1: halfway through the fall it is (210,
    // 420).
    if (m_armature) m_armature->setPosition(Point{420, 840} * (1 - part));
  }

  bool updateLogic(double clock) override {
    if (!Super::updateLogic(clock)) return false;
    // Adds up the steps between updates, so the fall lasts fallTime whatever the frame rate.
    fallen_ += m_nTimeStamp - m_nLastTimeStamp;
    showAt(fallen_ / fallTime);
    if (fallen_ < fallTime) return true;
    AOEOnGround(m_position, range_);
    // The explosion grows with the range: 102 gives a scale of 3.
    Effects::playOnce(world().map.getObjLayer(), "ani_effect_ef009", m_position, GameMap::Z_ORDER_HIT_EFFECT)
        ->setScale(range_ / 34);
    setState(ST_DEAD);
    return false;
  }

  void dead() override {
    // The warning is a separate armature, so it has to be removed along with the meteorite.
    Effects::remove(warning_);
    Super::dead();
  }

  double range_ = 0, fallen_ = 0;
  Ref<HXArmature> warning_;
};
SCP_METHODS(Meteorite)
SPRITE_CLASS(Meteorite)

class ConjureMeteorite : public TrapLauncher {
  SCP_CLASS(ConjureMeteorite, TrapLauncher)

  void launch() override {
    if (auto* meteorite = conjure<Meteorite>("Meteorite")) meteorite->fall(range);
  }
};
SCP_METHODS(ConjureMeteorite)
SPRITE_CLASS(ConjureMeteorite)
}  // namespace
