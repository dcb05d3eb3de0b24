// The blink: the holder shakes off whatever holds him and jumps ahead, and for a while nothing can hold him.
#include "Battle/Rules/Geometry.h"
#include "Battle/Skills/RoleSkill.h"
#include "Battle/World/Camera.h"

namespace {
class RoleSkillSpaceTransfer : public RoleSkill {
 public:
  using RoleSkill::RoleSkill;
  bool isEscape() const override { return true; }

  void update(double clock) override {
    constexpr double IMMUNE_CONTROL_TIME = 2;
    if (!m_nDoSkillStamp || clock - *m_nDoSkillStamp < IMMUNE_CONTROL_TIME) return;
    m_nDoSkillStamp.reset();
    m_tSprite.m_bImmuneControl = false;
  }

 private:
  bool canDoSkill() const override { return !m_tSprite.m_tLaser && !m_tSprite.m_bStartTransfer; }

  void doSkill() override {
    constexpr std::string_view effect = "ani_rskill_rskill014_1";
    const Point from = m_tSprite.m_position, toMiddle{0, m_tSprite.m_colSize.h / 2};
    m_tSprite.clearAllLimitMove();
    m_tSprite.stand();
    m_tSprite.setCurSpeed(0);  // a black hole drags him without his walking
    m_tSprite.m_bImmuneControl = true;
    m_nDoSkillStamp = world().clock;
    m_tSprite.m_transferPoint = m_tSprite.getBlockPoint(BattleUtil::toDegrees(m_tSprite.m_nFaceAngle),
                                                        m_row.Para3 > 0 ? m_row.Para3 : 300);
    playEffect(effect, from + toMiddle);
    m_tSprite.doTransfer(effect);
    if (!m_tSprite.isPlayer()) return;
    playEffect(effect, m_tSprite.m_position + toMiddle);  // the player is there at once
    if (!world().camera.isSpriteInCamera(m_tSprite.m_position)) updateCameraNow(m_tSprite.m_position - from);
  }

  static void updateCameraNow(Point offset) {
    Camera& camera = world().camera;
    camera.m_bSmoothly = false;
    camera.setNextCameraPos(camera.getPosition() + offset);
    camera.update();
  }

  std::optional<double> m_nDoSkillStamp;  // while he is immune by it
};
}  // namespace

ROLE_SKILL(RoleSkillSpaceTransfer)
