/*
 * Tests feet against the fields of the bump, which are bones of its armature, and on request plays
 * its light, fades it out and sets the sprite dead.
 */
#include "Battle/Tutorial/NewTeachingLocation.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"

using namespace Effects;

SCP_METHODS(NewTeachingLocation)
SPRITE_CLASS(NewTeachingLocation)

void NewTeachingLocation::onCreated() {
  cast().m_location = this;
  m_element->setZOrder(*(m_nForceZOrder = GameMap::Z_ORDER_GROUND_EFFECT));
}

bool NewTeachingLocation::isUnder(Point feet) const {
  constexpr int fields = 10;
  constexpr Point slack{20, 20};
  // Bone boxes are in the armature's own coordinates, so the feet must be brought there first.
  const Point own = convert(world().map.getObjLayer(), feet, *m_armature);
  for (int field = 1; field <= fields; ++field) {
    const auto bone = m_armature->GetBoneRect("CheckBone_" + std::to_string(field));
    if (!bone) continue;
    // On either axis only the upper half of the box counts, plus 20 at both ends: 0 to 100 becomes
    // 30 to 120.
    const Point low = blend(bone->low, bone->high, 0.5) - slack, high = bone->high + slack;
    if (own.x > low.x && own.x < high.x && own.y > low.y && own.y < high.y) return true;
  }
  return false;
}

void NewTeachingLocation::activateLight() {
  constexpr double fading = 2;
  m_armature->play(1);
  const double lighting = m_armature->getTimeLeft();
  m_armature->runUIAction(sequence(delay(lighting), fadeTo(fading, 0)));
  after(lighting + fading, [this] { setState(ST_DEAD); });
}
