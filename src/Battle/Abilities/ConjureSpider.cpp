// Spiders come out of the ground around the monster. The blast of the icy ones carries the row's buff.
#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Monsters/BlastEnemy.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "core/random.h"

namespace {
class FeatureSkillConjureSpider : public SpawningSkill {
 public:
  FeatureSkillConjureSpider(Actor& owner, const PlayerSkillLevel& row) : SpawningSkill(owner, row, 5) {}

 private:
  void spawn(int) override {
    const int distance = Random::whole(200, 300);
    const Point spot = BattleUtil::GetPointByAngle(Random::whole(0, 360), m_tSprite.m_position, distance);
    if (!world().map.IsInMap(spot) || world().map.IsBarrier(spot)) return;
    auto* spider = summon<BlastEnemy>(spot);
    if (!spider) return;
    arm(*spider);
    spider->m_tAttInf.bIsJinZhanGongJi = spider->m_bIsCloseCompbat;
  }
  virtual void arm(BlastEnemy& spider) const { spider.m_tAttInf = skillHit(); }
};
FEATURE_SKILL(FeatureSkillConjureSpider)

class FeatureSkillConjureIceSpider : public FeatureSkillConjureSpider {
  using FeatureSkillConjureSpider::FeatureSkillConjureSpider;

  /// It bursts also when it is shot.
  void arm(BlastEnemy& spider) const override {
    spider.m_nAOERange = m_row.Range;
    spider.m_tAttInf = skillHitWithBuff();
  }
};
FEATURE_SKILL(FeatureSkillConjureIceSpider)
}  // namespace
