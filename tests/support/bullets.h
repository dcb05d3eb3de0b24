// A battle with a row of bullets that the test may change, and targets that survive them.
#pragma once

#include <gtest/gtest.h>

#include "Battle/Bullets/BulletManage.h"
#include "Battle/Rules/Geometry.h"
#include "ClientData/Tables/ServerTables.h"
#include "tests/support/world.h"

class ShootingRange : public TestWorld {
 public:
  static constexpr int testBullet = 10001;

  explicit ShootingRange(WorldSetUp setUp = {}) : TestWorld(std::move(setUp)) {
    row.speed = 300;
    row.shootRange = 500;
  }
  ~ShootingRange() { row = kept_; }

  /// Makes a target that survives all hits, with its middle at that point.
  Actor& target(Point middle) {
    Actor& dummy = spawn(dummyMonster, middle);
    dummy.setPosition(middle - Point{0, dummy.m_colSize.h / 2});
    dummy.m_tPro.resetPro(PRO_MAX_HP, 1e6);
    dummy.m_tPro.resetPro(PRO_HP, 1e6);
    dummy.m_tPro.resetPro(PRO_DEF, 0);
    dummy.updateGrid();
    return dummy;
  }
  /// Gives a shot whose hits all take the same.
  static ShotInf shot(Camp camp = CAMP_ROLE) {
    ShotInf shot;
    shot.nCamp = camp;
    shot.tPro.resetPro(PRO_ATT, 1000);
    return shot;
  }
  /// Counts the bullets of `shot` that have hit a target.
  static long hitsOn(const Actor& dummy) {
    return std::lround((dummy.getPro(PRO_MAX_HP) - dummy.getPro(PRO_HP)) / 1000);
  }

  Ref<Bullet> fire(Point from, double degrees, Camp camp = CAMP_ROLE, int splitGroup = 0) {
    Ref<Bullet> bullet = world().bullets.createBullet(testBullet, shot(camp));
    bullet->m_nSplitGroupId = splitGroup;
    bullet->launch(from, BattleUtil::toRadians(degrees));
    return bullet;
  }
  bool runUntilBurst(const Ref<Bullet>& bullet) {
    return runUntil([&] { return bullet->isDying(); });
  }
  static const std::vector<Ref<Bullet>>& bullets() { return world().bullets.getBulletList(); }
  /// Gives the direction in which a bullet flies, in degrees from -180 to 180.
  static double headingOf(const Bullet& bullet) {
    return std::remainder(BattleUtil::toDegrees(bullet.m_nMoveAngle), 360);
  }

  BulletRow& row = const_cast<BulletRow&>(*BattleUtil::bullet(testBullet));

 private:
  const BulletRow kept_ = row;
};
