// A homing bullet: it spreads out from the muzzle, finds a target and chases it ever faster, over any wall.
#include "Battle/BattleDesign.h"
#include "Battle/Bullets/Bullet.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"

namespace {
using namespace BattleUtil;

// Flies in steps: FLY_STEP_START is the short spread from the muzzle, FLY_STEP_TRACE the chase,
// and FLY_STEP_MOVING the flight without a target. moveToDone() ends the first step, and a lost
// target leads from the chase to a new search.
class TraceBullet : public Bullet {
 public:
  TraceBullet() { m_bCheckBlock = false; }

  void initBullet(const BulletRow& row, const ShotInf& shot) override {
    Bullet::initBullet(row, shot);
    // Comes after the base call, so that the starting speed stands whatever the base has set.
    m_nMoveSpeed = START_SPEED;
  }
  double getMoveByDis() const override { return START_DISTANCE; }

  void updateMove(double clock) override {
    if (!m_nFlyTime) m_nFlyTime = clock;
    if (clock - *m_nFlyTime >= FLAY_LIFE_TIME) setState(ST_DIE);
    if (m_nFlyStep == FLY_STEP_TRACE && !isDying()) traceTarget();
    Bullet::updateMove(clock);
  }

  void moveToDone() override {
    // Only the end of the first leg starts the search; the end of a later one is left to the base.
    if (m_nFlyStep != FLY_STEP_START) return Bullet::moveToDone();
    m_nMoveSpeed = m_bulletRow->speed;
    setCurSpeed(m_nMoveSpeed);
    findTargetAndTrace();
  }

 private:
  enum FlyStep { FLY_STEP_START, FLY_STEP_MOVING, FLY_STEP_TRACE };
  static constexpr double START_SPEED = 350, START_DISTANCE = 50, FLAY_LIFE_TIME = 3, FLAY_ACC = 200;
  static constexpr double ADJUST_STEP = toRadians(9);  // in a frame
  static constexpr int FIND_ENEMY_MAX_NUM = 2;

  void findTargetAndTrace() {
    m_nFlyStep = FLY_STEP_MOVING;
    // It takes up a chase at most twice. After that it stays in FLY_STEP_MOVING and no longer
    // steers.
    if (m_nFindEnemyCounter >= FIND_ENEMY_MAX_NUM) return;
    const double radius = 2 * m_nShootRange;
    m_tTarget = huntsSoldier() ? world().role
                               : world().sprites.getNearestMonsterFor(*this, radius, world().design.FindCamp,
                                                                      nullptr, 0, m_tHitEnemys);
    // With nobody in reach it flies straight on, as far as it has searched.
    if (!m_tTarget) return moveTo(m_position + direction(m_nMoveAngle) * radius);
    m_nFlyStep = FLY_STEP_TRACE;
    m_tMoveCtrl.setAccelerate(m_nCamp == CAMP_MONSTER ? FLAY_ACC / 5 : FLAY_ACC);
    ++m_nFindEnemyCounter;
  }

  void traceTarget() {
    const Actor* target = m_tTarget.get();
    if (!target || target->isDying()) return findTargetAndTrace();
    // The remainder picks the shorter way round: from 5 to 350 degrees it gives -15, not 345.
    // Clamped to -9 this leads to -4, which the next line brings back into the full circle as 356.
    const double turn = std::remainder(getAngleToTarget(*target) - m_nMoveAngle, 2 * PI);
    move(std::fmod(m_nMoveAngle + std::clamp(turn, -ADJUST_STEP, ADJUST_STEP) + 2 * PI, 2 * PI));
    setRotation(m_nMoveAngle);
  }

  FlyStep m_nFlyStep = FLY_STEP_START;
  std::optional<double> m_nFlyTime;
  int m_nFindEnemyCounter = 0;
};

/// The same, under the name that the rows of pets give it.
using PetTraceBullet = TraceBullet;
}  // namespace

SPRITE_CLASS(TraceBullet)
SPRITE_CLASS(PetTraceBullet)
