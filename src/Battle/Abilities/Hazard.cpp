/*
 * Carries a bomb from its warning circle to its blast. When the fuse is out, updateLogic calls
 * explode, which must leave the bomb dying, or it would go off again in the next frame; burst does
 * this by setting ST_DEAD.
 */
#include "Battle/Abilities/Hazard.h"

#include "Battle/Effects/Effects.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"

using namespace Effects;

SCP_METHODS(Hazard)

namespace {
void paleInShade(HXUIElement& mark) {
  if (world().map.IsShadow(mark.getPosition())) mark.setOpacity(128);
}
}  // namespace

// The circle is drawn at m_position, so the bomb must already be placed.
void Bomb::initRange(double radius) {
  m_nAOERang = radius;
  m_armatureWarning = initWarningArmature(radius, m_position);
  paleInShade(*m_armatureWarning);
}

bool Bomb::updateLogic(double clock) {
  if (!isDying() && clock >= m_nExplodeStamp) explode();
  return false;
}

void Bomb::dead() {
  Effects::remove(m_armatureWarning);
  Hazard::dead();
}

Actor* Bomb::burst(std::string_view explosion, double scale) {
  setState(ST_DEAD);
  playOnce(world().map.getObjLayer(), explosion, m_position, 1000)->setScale(scale);
  return AOEOnGround(m_position, m_nAOERang);
}

void Bomb::groundSplit(std::string_view image) const {
  auto crack = addImage(world().map.getObjLayer(), image, m_position, -1);
  paleInShade(*crack);
  // Stays for two seconds, fades for half a second, then removes itself.
  crack->runUIAction(sequence(delay(2), fadeTo(0.5, 0), removeSelfAction()));
}
