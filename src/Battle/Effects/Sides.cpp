/*
 * Decides by the camp whether something fights the soldier, and shows it by a shader on armatures
 * or by the image of a ring.
 */
#include "Battle/Effects/Sides.h"

#include "Battle/BattleDefine.h"
#include "Battle/Effects/Effects.h"
#include "platform/ui/shaders.h"

namespace {
bool isHostile(int camp) {
  return camp == CAMP_MONSTER || camp == CAMP_MONSTER_ITEM || camp == CAMP_HOSTILE ||
         camp == CAMP_PVP_PLAYER || camp == CAMP_ARENA_OTHER_PET;
}
}  // namespace

void Sides::tint(HXUIElement& element, int camp) {
  if (!isHostile(camp)) return;
  if (auto* armature = HXArmature::scpTo(&element)) armature->setShader("", Shaders::hostile);
  // Elements that are no armatures are passed through. What is added after this call isn't tinted.
  for (const auto& child : element.getChildren()) tint(*child, camp);
}

void Sides::addRing(HXUIElement& soldier, int camp) {
  constexpr int belowHisMount = -2;
  Effects::addImage(soldier, isHostile(camp) ? "battle/ring_hostile.png" : "battle/ring_own.png", {},
                    belowHisMount);
}
