// Blows up when the player has shot it: hurts monsters, sets off other drums, and leaves a fire.
#include "Battle/Effects/Effects.h"
#include "Battle/Props/Breakable.h"
#include "Battle/Props/Trap.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"

namespace {
class OilDrum : public Breakable {
  SCP_CLASS(OilDrum, Breakable)

  void initExtendParams(const Table& params) override {
    armAsTrap(*this, levelOf(params));
    aoeArea = numberOf(params, "aoeArea");
    damageRatio = numberOf(params, "damageRatio");
    fireTime = numberOf(params, "fireTime");
    // An area of 170 gives a scale of 5; anything up to 102 keeps 3.
    m_nExplodeScale = std::max(3.0, aoeArea / 34);
  }

  Kind kind() const override { return kindOf(DRUM); }
  std::optional<BattleTeachManager::Hint> hint() const override { return BattleTeachManager::TEACH_OIL_DRUM; }
  // The drum must stay on the map while its fire burns, because its own updateLogic deals the
  // burns.
  double afterglow() const override { return std::max(fireTime, Super::afterglow()); }

  void burst() override {
    // The blast has to come before the next line weakens the drum: with an attack of 200 and a
    // damageRatio of 30 it strikes with 200 and the fire with 60.
    AOE(m_position, aoeArea, this, true);
    setPro(PRO_ATT, getPro(PRO_ATT) * damageRatio / 100);
    m_bAlwaysActive = true;
    fireEnd_ = world().clock + fireTime;
    auto fire = Effects::addArmature(world().map.getObjLayer(), "ani_item_oilfire001", m_position,
                                     GameMap::Z_ORDER_GROUND_EFFECT);
    // Makes the flames as wide as the burning circle: an area of 100 and an armature 250 wide give
    // 0.8.
    fire->setScale(2 * aoeArea / fire->getContentSize().w);
    fire->play(0);
    Effects::removeAfter(*fire, fireTime);
  }

  bool updateLogic(double clock) override {
    if (!Super::updateLogic(clock)) return false;
    constexpr double lastFrame = 0.1;  // a fire of 3 s burns three times
    // fireEnd_ is set by burst, which breakDown calls once the state is ST_DIE.
    if (m_nState == ST_DIE && clock <= fireEnd_ + lastFrame && burning_.isDue(*this))
      AOEOnGround(m_position, aoeArea, this);
    return true;
  }

  double aoeArea = 0, damageRatio = 0, fireTime = 0;
  double fireEnd_ = 0;
  Rhythm burning_{1};
};
SCP_METHODS(OilDrum)
SPRITE_CLASS(OilDrum)
}  // namespace
