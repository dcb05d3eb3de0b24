// A monster leaves pools of venom, or patches of ice, wherever it walks.
#include <algorithm>

#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Abilities/Hazard.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"

namespace {
/// It reaches half as far as its armature is wide.
class Puddle : public Hazard {
 public:
  Puddle() { m_nForceZOrder = GameMap::Z_ORDER_GROUND_EFFECT; }
};

class Venom : public Puddle {
  SpriteAction getActionId(int, double) override { return {1}; }
  bool updateLogic(double clock) override {
    constexpr double DamageTimer = 0.3;
    // The stamp is renewed whether or not the soldier is in the pool, so he may stand in it for up
    // to 0.3 seconds before it hurts. Each pool keeps its own time, so overlapping ones each
    // strike him.
    if (clock - m_nDamageStamp < DamageTimer) return false;
    m_nDamageStamp = clock;
    if (Role* soldier = Role::current(); isWithin(*soldier, m_armature->getContentSize().w / 2)) {
      AttInf record = getAttInf();
      soldier->beAttackByVenom(record);
    }
    return false;
  }

  double m_nDamageStamp = 0;
};
SPRITE_CLASS(Venom)

/// The soldier knows it by its class, and slows down on it.
class Ice : public Puddle {
  SCP_CLASS(Ice, Hazard)
};
SCP_METHODS(Ice)
SPRITE_CLASS(Ice)

template <class Kind>
class TrailSkill : public FeatureSkill {
  using FeatureSkill::FeatureSkill;
  static constexpr double SPACING = 80, INTERVAL = 0.5, SHORTEST_LIFE = 10;
  static constexpr size_t MOST_ON_MAP = 25;

  void update(double clock) override {
    const Point here = m_tSprite.m_position;
    // Both must be met: 80 away from the last spot and half a second since. A monster that stands
    // still therefore adds nothing to its last puddle.
    if (BattleUtil::isNearerThan(here, lastSpot_, SPACING) || clock - lastStamp_ < INTERVAL) return;
    // Noted before the puddle is made, so a failed attempt also waits for the next spot.
    lastStamp_ = clock;
    lastSpot_ = here;
    Kind* puddle = leave<Kind>(m_row.BulletId, here);
    if (!puddle) return;
    // Para3 can only lengthen the life: 4 gives 10 seconds, 15 gives 15.
    puddle->after(std::max(SHORTEST_LIFE, m_row.Para3), [puddle] { puddle->setState(ST_DEAD); });
    makeRoomFor(*puddle);
  }
  /// Of all monsters together; the oldest gives way.
  static void makeRoomFor(Kind& newest) {
    // The list belongs to the world and is separate for each Kind, so venom and ice each have
    // their own limit of 25.
    auto& onMap = world().part<std::vector<Weak<Kind>>>();
    // One that is gone already makes room, so the oldest is ended only if all are still there.
    // That test also ensures that front() isn't null. New puddles join at the back, which keeps
    // the oldest in front.
    if (onMap.size() >= MOST_ON_MAP && std::ranges::none_of(onMap, isGone)) onMap.front()->setState(ST_DEAD);
    std::erase_if(onMap, isGone);
    onMap.push_back(&newest);
  }
  static bool isGone(const Weak<Kind>& puddle) { return !puddle || puddle->isDying(); }

  Point lastSpot_;
  double lastStamp_ = 0;
};

class FeatureSkillPlague : public TrailSkill<Venom> {
  using TrailSkill::TrailSkill;
  void start() override {
    // Hangs the effect on the monster's own element at half his height; the pools come from the
    // inherited update.
    Effects::addArmature(*m_tSprite.m_element, "ani_eskill_eskill003_1", {0, m_tSprite.m_colSize.h / 2}, -1)
        ->play(0);
  }
};
FEATURE_SKILL(FeatureSkillPlague)

using FeatureSkillFrozen = TrailSkill<Ice>;
FEATURE_SKILL(FeatureSkillFrozen)
}  // namespace
