// Bombs with a countdown around the soldier, the first at his feet. The icy ones give him the row's buff.
#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Abilities/Hazard.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"

namespace {
class TimeBomb : public Bomb {
 public:
  TimeBomb() { m_bHasShadow = true; }

  int m_nBuffType = 0;
  SkillBuffData m_tBuffData;

 private:
  void onCreated() override {
    Bomb::onCreated();
    const auto countdown = Effects::addArmature(*m_element, "ani_effect_ef040", {0, 70}, 10);
    countdown->setScale(0.7);
    countdown->play(0);
  }
  /// Who stands close is struck twice.
  void explode() override {
    burst("ani_eskill_eskill001_1", 3);
    AOEOnGround(m_position, 100);
    groundSplit("image/battle/img_eskill_eskill001.png");
  }
};
SPRITE_CLASS(TimeBomb)

class TimeIceBomb : public TimeBomb {
  void explode() override {
    if (Actor* soldier = burst("ani_eskill_eskill002_1", 4))
      BuffFactory::createBuff(*soldier, m_nBuffType, m_tBuffData);
  }
};
SPRITE_CLASS(TimeIceBomb)

class FeatureSkillTimeBomb : public SpawningSkill {
 public:
  FeatureSkillTimeBomb(Actor& owner, const PlayerSkillLevel& row) : SpawningSkill(owner, row, 3) {}

 private:
  void spawn(int number) override {
    const Point spot = BattleUtil::GetPointInCircle(world().role->m_position, number == 1 ? 5 : 200);
    auto* bomb = world().map.isBlockAt(spot) ? nullptr : leave<TimeBomb>(m_row.BulletId, spot);
    if (!bomb) return;
    bomb->initRange(m_row.Range);
    bomb->m_nBuffType = m_row.BuffType;
    bomb->m_tBuffData = buffData();
  }
};
FEATURE_SKILL(FeatureSkillTimeBomb)

/// Its row names the other bomb.
using FeatureSkillTimeIceBomb = FeatureSkillTimeBomb;
FEATURE_SKILL(FeatureSkillTimeIceBomb)
}  // namespace
