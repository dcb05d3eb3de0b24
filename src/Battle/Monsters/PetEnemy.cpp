// A monster in the shape of a pet: one facing, two animations, and a pet's shots.
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/World/SpriteFactory.h"

class PetEnemy : public CommonEnemy {
  SCP_CLASS(PetEnemy, CommonEnemy)

  SpriteAction getActionId(int state, double faceAngle) override {
    const double scaleX = CommonEnemy::getActionId(state, faceAngle).scaleX;
    m_nActionFaceIndex = 0;
    return {state == ST_ATTACK ? 2 : 0, scaleX};
  }

  std::string_view _getSightByEventName(std::string_view event) const override {
    if (event.ends_with("_1") || event.ends_with("_2") || event.ends_with("_3")) event.remove_suffix(2);
    return event == "2_pet_far_attack" ? "sight" : event == "3_pet_far_attack" ? "skill" : "";
  }
};

SCP_METHODS(PetEnemy)
SPRITE_CLASS(PetEnemy)
