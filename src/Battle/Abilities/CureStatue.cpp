// A statue that heals all elites, until it is shot down or its maker raises the next.
#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "core/random.h"

namespace {
/// A monster only in that it can be hit: it decides nothing, and its fall is no kill.
class CureStatue : public CommonEnemy {
 public:
  void setState(int state) override {
    if (isDying() && state != ST_DEAD) return;
    // NOLINTNEXTLINE(bugprone-parent-virtual-call): a statue has no reactions of a fighter
    GameSprite::setState(state);
    if (!m_xmlEffect) m_xmlEffect = Effects::addLayout(*m_element, "ani_bskill_par009_1");
    m_xmlEffect->setVisible(m_nState == ST_STAND);
  }

  int m_nBuffType = 0;
  SkillBuffData m_tBuffData;

 private:
  void initAppearAni() override { setState(ST_APPEAR); }
  SpriteAction getActionId(int state, double) override {
    return {state == ST_APPEAR ? 0 : state == ST_DIE ? 2 : 1};
  }
  // NOLINTNEXTLINE(bugprone-parent-virtual-call): its actions end without a next one
  void handleActionOver() override { GameSprite::handleActionOver(); }
  bool canBeAttack() const override { return !isDying() && !world().isBattleEnd(); }
  void beAttackDo() override {}
  void callFriHitBack(double, Point) override {}

  bool updateLogic(double clock) override {
    // NOLINTNEXTLINE(bugprone-parent-virtual-call): it neither walks nor attacks
    if (!Actor::updateLogic(clock)) return false;
    const auto& monsters = world().sprites.getActiveMonsterList();
    for (size_t i = 0; i < monsters.size(); ++i)
      if (monsters[i]->m_bIsElite) BuffFactory::createBuff(*monsters[i], m_nBuffType, m_tBuffData);
    return true;
  }

  Ref<HXUIElement> m_xmlEffect;
};
SPRITE_CLASS(CureStatue)

class FeatureSkillCureStatue : public FeatureSkill {
  using FeatureSkill::FeatureSkill;

  void doSkill() override {
    if (m_tCureStatue) m_tCureStatue->setState(ST_DIE);
    const int distance = Random::whole(200, 300);
    m_tCureStatue = summon<CureStatue>(m_tSprite.getBlockPoint(Random::whole(0, 360), distance));
    if (!m_tCureStatue) return;
    m_tCureStatue->m_nBuffType = m_row.BuffType;
    m_tCureStatue->m_tBuffData = buffData();
  }

  Weak<CureStatue> m_tCureStatue;
};
FEATURE_SKILL(FeatureSkillCureStatue)
}  // namespace
