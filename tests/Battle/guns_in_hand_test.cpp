// What the player's soldier does with each gun of the table: worn, carried or found, stronger, beside a wall.
#include <gtest/gtest.h>

#include "Battle/Bullets/BulletManage.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "tests/support/monsters.h"
#include "tests/support/player.h"

namespace {
constexpr int firstGun = 1, lastGun = 12;

/// Somebody with an attack of 1000 wears a gun before a target that outlives everything.
struct Shooting : TestWorld {
  static constexpr Point soldierAt{600, 600};

  // The comma expression logs the player in before the base class builds its world, which needs
  // his attack of 1000. Critical hits are set to 0 so that they do not blur the comparisons.
  explicit Shooting(int worn, Point target = soldierAt + Point{150, 0}, std::vector<std::string> plan = {})
      : TestWorld((logIn({{"nAttack", 1000}, {"nCrit", 0}}),
                   WorldSetUp{.plan = std::move(plan), .soldierAt = soldierAt, .gun = worn})),
        target_(spawn(dummyMonster, target)) {
    // With a fixed seed, and a target that neither walks nor is pushed back, differences in damage
    // come from the gun and the place.
    Random::seed(1);
    MonsterWorld::toughen(target_);
    target_.m_nHitBackSpeed = target_.m_nMoveSpeed = 0;
  }
  /// Gives what the gun in his hand takes from the target in three seconds.
  double damage() {
    // Bullets left from an earlier call would otherwise be counted for this gun.
    world().bullets.killAll();
    run(1.5);
    role().pickUpBulletBox();
    const double before = target_.getPro(PRO_HP);
    role().attack();
    run(3);
    role().attackStop();
    // Gives bullets that are still flying time to land before the target's life is read again.
    run(1);
    return before - target_.getPro(PRO_HP);
  }

 private:
  Actor& target_;
};

TEST(GunsInHand, HitAsHardAsWhenTheyAreWorn) {
  // Starts with one unused entry for index 0, so that the damage of gun 1 is pushed to worn[1] and
  // a gun's number serves as its index.
  std::vector<double> worn(firstGun);
  for (int gun = firstGun; gun <= lastGun; ++gun) worn.push_back(Shooting(gun).damage());
  for (int own = firstGun; own <= lastGun; ++own) {
    Shooting battle(own);
    for (int other = firstGun; other <= lastGun; ++other) {
      if (other == own) continue;
      // Alternates between the two ways to get a gun: with 1 worn, 2 is carried and 3 is found.
      const bool isCarried = (own + other) % 2;
      battle.role().changeGun({other, "ani_gun_gun001", isCarried});
      EXPECT_NEAR(battle.damage() / worn[other], 1, 0.25)
          << "gun " << other << (isCarried ? " carried" : " found") << " while gun " << own << " is worn";
    }
  }
}

TEST(GunsInHand, DoAsMuchMoreThanTheirRowsAsTheWornOne) {
  constexpr int launcher = 3;
  logIn();
  const Value forged = R"([{"dressedType":7,"dressedPart":"gun","dressedAni":"ani_ui_gun001","gun_index":1,)"
                       R"("hurtAddition":15000}])";
  // The forged gun has to be in the player's record before TestWorld is built. Its hurtAddition of
  // 15000 must then appear as a factor of 1.5 on the row of the launcher, which he merely found.
  GlobalData.m_tPlayerInfo->set("PlayerDressed", PlayerProcess::formatDressed({&forged, 1}).dressed);
  TestWorld battle;
  battle.role().changeGun({launcher, "ani_gun_gun003"});
  const Weapon& found = *battle.role().gunInHand();
  EXPECT_EQ(found.m_nHurtAddition, 1.5 * found.m_row.hurtAddition);
}

TEST(GunsInHand, StrongerBulletsTakeNoLessFromWhoeverIsNear) {
  for (int gun = firstGun; gun <= lastGun; ++gun)
    for (double distance : {70, 110, 180}) {
      Shooting battle(gun, Shooting::soldierAt + Point{distance, 0});
      // Both measurements use the same soldier and target, so the buff is what changes between
      // them. The margin of a tenth allows for shots that happen to miss.
      const double before = battle.damage();
      battle.role().pickAddAttackBuff();
      EXPECT_GT(battle.damage(), 0.9 * before) << "gun " << gun << ", " << distance << " away";
    }
}

TEST(GunsInHand, GroundSpinesHitWhoeverIsNearOnAnySide) {
  constexpr int spineGun = 6;
  for (int degrees = 0; degrees < 360; degrees += 45)
    for (double distance : {50, 85})
      EXPECT_GT(
          Shooting(spineGun, BattleUtil::GetPointByAngle(degrees, Shooting::soldierAt, distance)).damage(), 0)
          << distance << " away at " << degrees;
}

TEST(GunsInHand, HitAtHisSideCloseBelowAWallButNotThroughIt) {
  std::vector<std::string> plan(25, std::string(40, '.'));
  // Rows count from the top and are 40 high: with 25 of them the map is 1000 high, so row 7 spans
  // 680 to 720 and row 8 spans 640 to 680.
  for (int row : {7, 8}) plan[row] = std::string(40, '#');  // from 640 to 720
  for (int gun = firstGun; gun <= lastGun; ++gun)
    for (double side : {-180, 180})
      EXPECT_GT(Shooting(gun, {600 + side, 630}, plan).damage(), 0) << "gun " << gun << " to " << side;
  constexpr int rifle = 1, shotgun = 2, sniper = 10;
  std::vector<std::string> thin(25, std::string(40, '.'));
  // Column 14 spans 560 to 600 and he stands at 600, so a bullet that starts a little in front of
  // him must not begin beyond the wall.
  for (std::string& row : thin) row[14] = '#';  // he leans on it
  for (int gun : {rifle, shotgun, sniper}) {
    for (double x : {600, 700}) EXPECT_EQ(Shooting(gun, {x, 725}, plan).damage(), 0) << gun << " to " << x;
    EXPECT_EQ(Shooting(gun, {530, 600}, thin).damage(), 0) << gun;
  }
}
}  // namespace
