// Spikes in the floor, and the unseen leader who drives all that have its id.
#include "Battle/Props/Trap.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Save/ServerRows.h"

namespace {
class Thorn : public Trap {
  SCP_CLASS(Thorn, Trap)

 public:
  Thorn() { m_nForceZOrder = GameMap::Z_ORDER_GROUND_EFFECT; }

  void strike(double range) {
    if (m_armature) m_armature->play(1);
    AOEOnGround(m_position, range);
  }

  // The thorn obeys the leader with the same number; without the parameter it is 0.
  double m_nLeaderID = 0;

 private:
  void initExtendParams(const Table& params) override {
    Super::initExtendParams(params);
    m_nLeaderID = numberOf(params, "leaderId");
  }
};
SCP_METHODS(Thorn)
SPRITE_CLASS(Thorn)

class ThornLeader : public GameSprite {
  SCP_CLASS(ThornLeader, GameSprite)

  struct Bound {
    // The leader doesn't keep its thorns alive, so each has to be tested before it strikes. The
    // warning belongs to the leader.
    Weak<Thorn> thorn;
    Ref<HXArmature> warning;
  };

  /// Unlike other traps it keeps what its placement doesn't name.
  void initExtendParams(const Table& params) override {
    ServerRows::take(params, "leaderId", m_nLeaderID);
    ServerRows::take(params, "attInterval", attInterval);
    ServerRows::take(params, "attRange", attRange);
    ServerRows::take(params, "doAttInterval", doAttInterval);
    ServerRows::take(params, "attCount", attCount);
    // The rhythm must be rebuilt after the interval is read; the first volley comes one full
    // interval later.
    attacks_ = Rhythm(attInterval);
  }

  bool canBeAttack() const override { return false; }

  /// It first wakes when all of the scene file stand.
  void beActive() override {
    Super::beActive();
    // Binding happens on the first waking alone, so thorns created afterwards get no leader. It
    // needs the parameters read before, since the id selects the thorns and attRange sizes their
    // warnings.
    if (std::exchange(isBound_, true)) return;
    world().sprites.forEach<Thorn>([&](Thorn& thorn) {
      if (thorn.m_nLeaderID != m_nLeaderID || thorn.m_bIsExSprite) return;
      thorns_.push_back({&thorn, Actor::initWarningArmature(attRange, thorn.m_position)});
    });
    warn(false);
  }

  // The warnings go, but strikesLeft_ stays, so an interrupted volley resumes with the next
  // updates.
  void beUnActive() override {
    Super::beUnActive();
    warn(false);
  }

  void warn(bool shows) const {
    for (const Bound& bound : thorns_) bound.warning->setVisible(shows);
  }

  bool updateLogic(double clock) override {
    if (!Super::updateLogic(clock)) return false;
    // A volley's first strike falls in the frame in which it comes due. With attCount 3 and
    // doAttInterval 0.5, a volley due at 10 strikes at about 10, 10.5 and 11, at most once a
    // frame.
    if (attacks_.isDue(*this)) {
      strikesLeft_ = attCount;
      nextStrike_ = clock;
    }
    // The end of the battle drops the strikes that are left, which isDue alone wouldn't do.
    if (world().isBattleEnd()) strikesLeft_ = 0;
    if (strikesLeft_ > 0 && clock >= nextStrike_) {
      --strikesLeft_;
      nextStrike_ = clock + doAttInterval;
      for (const Bound& bound : thorns_)
        if (bound.thorn) bound.thorn->strike(attRange);
    }
    // The warning shows in the last second before a volley and until its last strike has fallen.
    warn(strikesLeft_ > 0 || attacks_.isNear());
    return true;
  }

  double m_nLeaderID = 0, attInterval = 0, attRange = 0, doAttInterval = 0;
  int attCount = 0;
  Rhythm attacks_;
  int strikesLeft_ = 0;
  double nextStrike_ = 0;
  bool isBound_ = false;
  std::vector<Bound> thorns_;
};
SCP_METHODS(ThornLeader)
SPRITE_CLASS(ThornLeader)
}  // namespace
