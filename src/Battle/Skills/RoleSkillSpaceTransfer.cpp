// The blink: the holder shakes off whatever holds him and jumps ahead, and for a while nothing can hold him.
#include "Battle/Rules/Geometry.h"
#include "Battle/Skills/RoleSkill.h"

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
    const Point toMiddle{0, m_tSprite.m_colSize.h / 2};
    m_tSprite.clearAllLimitMove();
    m_tSprite.stand();
    m_tSprite.m_bImmuneControl = true;
    m_nDoSkillStamp = world().clock;
    m_tSprite.m_transferPoint = m_tSprite.getBlockPoint(BattleUtil::toDegrees(m_tSprite.m_nFaceAngle),
                                                        m_row.Para3 > 0 ? m_row.Para3 : 300);
    playEffect(effect, m_tSprite.m_position + toMiddle);
    m_tSprite.doTransfer(effect);
    if (m_tSprite.isPlayer()) playEffect(effect, m_tSprite.m_position + toMiddle);  // he is there at once
  }

  std::optional<double> m_nDoSkillStamp;  // while he is immune by it
};
}  // namespace

ROLE_SKILL(RoleSkillSpaceTransfer)
