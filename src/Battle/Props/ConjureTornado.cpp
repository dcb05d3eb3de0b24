// Keeps a number of tornadoes wandering over the map.
#include "Battle/Effects/Effects.h"
#include "Battle/Props/BattleBarrier.h"
#include "Battle/Props/Trap.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "core/random.h"

namespace {
class Tornado : public Trap {
  SCP_CLASS(Tornado, Trap)

 public:
  void blow(double speed, double range, double attackInterval) {
    m_nMoveSpeed = speed;
    range_ = range;
    hits_ = Rhythm(attackInterval);
    warning_ = initWarningArmature(range, m_position);
    m_tMoveCtrl.m_bKeepInMap = true;
    turn();
  }

 private:
  void turn() {
    // Forgets the block met on the old heading, so that updateLogic does not judge the new one by
    // it.
    m_tMoveCtrl.m_block = {};
    // Any whole degree may come up, even one that leads back into the wall; the next block then
    // turns it again.
    move(BattleUtil::toRadians(Random::whole(0, 359)));
  }

  bool updateLogic(double clock) override {
    if (!Super::updateLogic(clock)) return false;
    if (hits_.isDue(*this)) AOEOnGround(m_position, range_);
    const bool blocked = m_tMoveCtrl.m_block.any;
    // A blocked tornado has halted outside the closed cells, so the test reaches one cell and a
    // unit further: 41 for cells of 40. One stopped by a closed barrier vanishes, while one
    // stopped by anything else turns.
    if (world().isBattleEnd() ||
        (blocked && BattleBarrier::standsAt(m_position, world().map.cellSize() + 1))) {
      setState(ST_DEAD);
      return false;
    }
    if (blocked) turn();
    return true;
  }

  void setPosition(Point place) override {
    Super::setPosition(place);
    // The warning travels along with the tornado. It is still null when a position is set before
    // blow.
    if (warning_) warning_->setPosition(place);
  }

  void dead() override {
    Effects::remove(warning_);
    Super::dead();
  }

  double range_ = 0;
  Rhythm hits_;
  Ref<HXArmature> warning_;
};
SCP_METHODS(Tornado)
SPRITE_CLASS(Tornado)

class ConjureTornado : public TrapLauncher {
  SCP_CLASS(ConjureTornado, TrapLauncher)

  void initExtendParams(const Table& params) override {
    Super::initExtendParams(params);
    num = numberOf(params, "num");
    speed = numberOf(params, "speed");
    attackInterval = numberOf(params, "attackInterval");
  }

  void launch() override {
    // Tornadoes that are gone leave empty weak pointers. Clearing them first makes room: with num
    // 3 and one gone, this launch adds one.
    std::erase_if(living_, [](const Weak<Tornado>& tornado) { return !tornado; });
    if (std::ssize(living_) >= num) return;
    if (auto* tornado = conjure<Tornado>("Tornado")) {
      tornado->blow(speed, range, attackInterval);
      living_.emplace_back(tornado);
    }
  }

  double num = 0, speed = 0, attackInterval = 0;
  std::vector<Weak<Tornado>> living_;
};
SCP_METHODS(ConjureTornado)
SPRITE_CLASS(ConjureTornado)
}  // namespace
