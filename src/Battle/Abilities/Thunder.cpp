// A row of thunder strikes through the place where the soldier stood.
#include <algorithm>

#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Abilities/Hazard.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/World.h"
#include "core/random.h"

namespace {
/// The strikes of all monsters take turns.
struct ThunderQueue {
  double takeTurn(double now) {
    constexpr double interval = 0.5;
    const double turn = std::max(now, freeFrom);
    freeFrom = turn + interval;
    return turn;
  }
  double freeFrom = 0;
};

/// Unseen until its turn; the strike is its ST_DIE, and hurts at a key frame.
class Thunder : public Bomb {
  void onCreated() override {
    m_nExplodeStamp = world().part<ThunderQueue>().takeTurn(world().clock);
    m_armature->setVisible(false);
    m_armature->setKeyFrameScpCallback(callback<&Thunder::attackkeyFrameCallBack>(this));
  }
  void explode() override {
    groundSplit("image/effect/ani_bskill_bskill006_1_dilie.png");
    m_armature->setVisible(true);
    setState(ST_DIE);
    playAction();
  }
  void attackkeyFrameCallBack(const Value& bone, const Value& event) {
    if (m_nState == ST_DIE && bone == "att_box1_1" && event == "common_enemy_near_attack")
      AOEOnGround(m_position, m_nAOERang);
  }
};
SPRITE_CLASS(Thunder)

class FeatureSkillThunder : public SpawningSkill {
 public:
  FeatureSkillThunder(Actor& owner, const PlayerSkillLevel& row) : SpawningSkill(owner, row, 5) {}

 private:
  void doSkill() override {
    SpawningSkill::doSkill();
    middle_ = world().role->m_position;
    step_ = BattleUtil::GetPointByAngle(Random::whole(1, 360), {}, 75);
  }
  void spawn(int number) override {
    constexpr int thunder = 223;
    if (auto* strike = leave<Bomb>(thunder, middle_ + step_ * (number - 3))) strike->initRange(m_row.Range);
  }

  Point middle_, step_;
};
FEATURE_SKILL(FeatureSkillThunder)
}  // namespace
