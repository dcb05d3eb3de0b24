// A spine that breaks out of the ground where the volley puts it. Its armature has eight of them as
// animations.
#include "Battle/Bullets/Bullet.h"
#include "Battle/World/SpriteFactory.h"
#include "core/random.h"

namespace {
class SpineBullet : public Bullet {
 public:
  SpineBullet() {
    m_bPlayOnce = true;
    m_anchor = Point{0.5, 0.5};
  }

  void setIndexInGroup(int index) override {
    constexpr int lastPicture = 7;
    picture_ = index > lastPicture ? Random::whole(0, lastPicture) : index;
    updateActionId();
  }
  SpriteAction getActionId(int /*state*/, double /*faceAngle*/) override { return {picture_}; }
  void handleActionOver() override { setState(ST_DEAD); }
  void setRotation(double /*angle*/) override {}

 private:
  /// A hit only makes it harmless.
  void explode() override {}

  int picture_ = 0;
};
}  // namespace

SPRITE_CLASS(SpineBullet)
