// A fire turret: bursts of flame in one of eight directions.
#include <algorithm>

#include "Battle/Effects/Effects.h"
#include "Battle/Props/Trap.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GridManager.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"

namespace {
class PenHuoQiu : public Trap {
  SCP_CLASS(PenHuoQiu, Trap)

  enum Jet { OFF = -1, WARNS, BURNS };
  static constexpr Point nozzle{0, 26};

  void initExtendParams(const Table& params) override {
    Super::initExtendParams(params);
    bursts_ = Rhythm(numberOf(params, "interval"));
    const double len = numberOf(params, "len");
    // A len of 2.5 gives 220; below 2, or with none given, it is 160.
    length_ = len >= 3 ? 320 : len >= 2 ? 220 : 160;
    // Directions count from 1 in steps of 45 degrees: 1 is 0, 3 is 90, 8 is 315. Zero is taken as
    // 1.
    degrees_ = (std::max(1.0, numberOf(params, "angle")) - 1) * 45;
  }

  void onCreated() override {
    jet_ = Effects::addArmature(*m_element, "ani_item_jet001", nozzle, -1);
    jet_->setRotation(-degrees_);
    // Stretches the flame to length_, the same length that burn tests.
    jet_->setScaleX(length_ / jet_->getContentSize().w);
    show(OFF);
  }

  void show(Jet jet) {
    jet_->setVisible(jet != OFF);
    // Starts a movement when it changes; playing it on every update would hold it at its
    // beginning.
    if (jet_->getPlayingIndex() != jet) jet_->play(jet);
  }

  bool updateLogic(double clock) override {
    if (!Super::updateLogic(clock)) return false;
    if (bursts_.isDue(*this)) {
      constexpr double burstTime = 0.8;
      burstEnd_ = clock + burstTime;
      // A new burst may hit again those whom the last one burnt.
      burnt_.clear();
    }
    // Tested on every update of the burst, so someone who steps in late is burnt too.
    if (clock < burstEnd_) burn();
    show(clock < burstEnd_ ? BURNS : bursts_.isNear() ? WARNS : OFF);
    return true;
  }

  void burn() {
    const Point from = m_position + nozzle, to = BattleUtil::GetPointByAngle(degrees_, from, length_);
    world().grid.getObjInRect(from, to, near_);
    // The soldier is added to what the grid found and goes through the same tests.
    near_.push_back(world().role);
    for (GameSprite* sprite : near_) {
      Actor* target = sprite->asActor();
      if (!target || !canHit(*target) || std::ranges::count(burnt_, target->m_nTag)) continue;
      // The rectangle around a slanting jet holds much that the flame misses, so the line itself
      // decides.
      if (!BattleUtil::CheckLineCrossBox(from, to, target->colRect())) continue;
      burnt_.push_back(target->m_nTag);
      hit(*target);
    }
  }

  Rhythm bursts_;
  double length_ = 0, degrees_ = 0, burstEnd_ = 0;
  Ref<HXArmature> jet_;
  std::vector<int> burnt_;  // by this burst
  std::vector<GameSprite*> near_;
};
SCP_METHODS(PenHuoQiu)
SPRITE_CLASS(PenHuoQiu)
}  // namespace
