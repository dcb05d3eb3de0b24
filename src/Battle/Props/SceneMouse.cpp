// Runs straight on until something is in its way, waits, and tries another direction. Nobody can hurt it.
#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/GameSprite.h"
#include "Battle/World/SpriteFactory.h"
#include "core/random.h"

namespace {
class SceneMouse : public GameSprite {
  SCP_CLASS(SceneMouse, GameSprite)

 public:
  SceneMouse() {
    m_bHasShadow = false;
    m_tMoveCtrl.m_bKeepInMap = true;
  }

 private:
  bool canBeAttack() const override { return false; }
  SpriteAction getActionId(int, double faceAngle) override {
    return {0, std::cos(faceAngle) > 0 ? -1.0 : 1.0};
  }

  bool updateLogic(double clock) override {
    if (std::exchange(m_tMoveCtrl.m_block, {}).any) {
      setState(ST_STAND);
    } else if (m_nState == ST_STAND && clock - m_nMoveTime >= 3) {
      m_nMoveTime = clock;
      move(BattleUtil::toRadians(Random::whole(0, 359)));
    }
    return true;
  }

  double m_nMoveTime = 0;  // when it last set out
};
SCP_METHODS(SceneMouse)
SPRITE_CLASS(SceneMouse)
}  // namespace
