/*
 * Fires single guns in a test world and checks their rate, bullets, sounds, beams and the change
 * from one gun to the next. A Gunner stands in for the soldier: his hold() runs a frame of the
 * world, then updates the gun in his hand, then the carried ones. A gun reports back through the
 * GunHolder methods, which count shots and swap or drop the gun, while GunHud records what the
 * display is told. Several tests change rows of the gun table before they make the guns that use
 * them.
 */
#include "Battle/Guns/ChangeGunManager.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/GameMap.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/BattleMode.h"
#include "Protocol/Player/PlayerDress.h"
#include "platform/device/audio.h"
#include "platform/ui/uisystem.h"
#include "tests/support/bullets.h"
#include "tests/support/player.h"

namespace {
constexpr int rifle = 1, shotgun = 2, launcher = 3, laser = 5;

/// A soldier who is nothing but his gun.
class Gunner : public Actor, public GunHolder {
 public:
  // Without a count the gun gets its usual magazine; with recovers off it is treated like one that
  // was picked up.
  explicit Gunner(int gunIndex, bool recovers = true, std::optional<double> count = {}) {
    m_nCamp = CAMP_ROLE;
    m_position = {200, 600};
    m_tPro.resetPro(PRO_ATT, 1000);
    gun = Weapon::create(*this, gunIndex, recovers, count);
  }
  // Counts the moment a shot is taken. The bullet itself appears a frame later, so shots can be
  // ahead of the bullets in the world.
  void takeShotPose() override { ++shots; }
  void showShotFlash(Point, double) override {}
  // Dropping the gun leaves the pointer null, and hold() has to check it before each update.
  void changOriginalDress() override { gun = nullptr; }
  void takeCarriedGun(const Ref<Weapon>& weapon, const std::string& sGunAni) override {
    // The old gun must be told before it is replaced, so that it can drop a pending shot or beam.
    // The display then gets the count of the new one.
    gun->changeDo();
    gun = weapon;
    gun->showBulletNum();
    shown = sGunAni;
  }
  bool isAutoAim() const override { return autoAim; }

  void hold(TestWorld& battle, double seconds) {
    // Rounds to whole frames, so holding for range.frameTime is exactly one step.
    for (int frames = std::lround(seconds / battle.frameTime); frames > 0; --frames) {
      battle.frame();
      if (gun) gun->update(world().clock);
      carried.update(world().clock);
    }
  }

  Ref<Weapon> gun;
  ChangeGunManager carried;
  int shots = 0;
  std::string shown;
  bool autoAim = false;
};

struct GunHud : BattleHud {
  void bulletNumUpdate(double now, double magazine) override { bullets = {now, magazine}; }
  void initUIChangeGun(std::span<const std::string> all) override { icons = {all.begin(), all.end()}; }
  // Keeps the whole history of turns, while bullets and icons hold just the latest report.
  void doChangeGun(size_t inHand) override { turns.push_back(inHand); }
  std::pair<double, double> bullets;
  std::vector<std::string> icons;
  std::vector<size_t> turns;
};

struct Guns : testing::Test {
  /// To be changed at will: each test has a process of its own.
  static GunFeature& row(int id) { return const_cast<GunFeature&>(*BattleUtil::gunFeature(id)); }
  // Declared before range, which is given its address, and therefore destroyed after it.
  GunHud hud;
  ShootingRange range{{.hud = &hud}};
};

TEST_F(Guns, ShootAtTheirRateAndAShotLeavesInTheNextFrame) {
  auto soldier = make<Gunner>(rifle);
  soldier->gun->resetWeaponInfo(
      PlayerGunInfo{.shootSpeed = 7, .shootRange = 400, .hurtAddition = 250, .ammunitionNum = 60});
  soldier->hold(range, 1);
  soldier->gun->m_bIsShotting = true;
  soldier->hold(range, range.frameTime);
  EXPECT_EQ(soldier->shots, 1);
  EXPECT_TRUE(range.bullets().empty());
  soldier->hold(range, range.frameTime);
  ASSERT_EQ(range.bullets().size(), 1u);
  Bullet& bullet = *range.bullets()[0];
  // The bonus of 250 from the player's gun info arrives at the bullet multiplied by 100.
  EXPECT_EQ(bullet.m_nWeaponAddtional, 25000);
  EXPECT_EQ(bullet.m_tOwner.get(), soldier.get());
  EXPECT_EQ(bullet.getAttInf().nHitBackSpeed, row(rifle).hitBack);

  soldier->hold(range, 2);
  // At 30 frames a second a seventh of a second is 4.3 frames, so the next shot falls on the
  // fifth. Over 62 frames that gives shots in frames 1, 6, 11 and so on up to 61, which makes 13.
  EXPECT_EQ(soldier->shots, 13);  // every fifth frame
  soldier->gun->upgradeShotSpeed(0.5);
  soldier->gun->upgradeShotSpeed(0.5);
  // Both upgrades refer to the base rate: 7 + 3.5 + 3.5 = 14. If they built on each other, it
  // would be 15.75.
  EXPECT_DOUBLE_EQ(soldier->gun->m_nFireRate, 14);
  // Takes off twice the base rate, which leaves 0. The gun then has to stay silent and not divide
  // by its rate.
  soldier->gun->upgradeShotSpeed(-2);
  soldier->hold(range, 2);
  EXPECT_EQ(soldier->shots, 13);
}

TEST_F(Guns, WaitForWhatAShotCostsAndRecoverUpToTheMagazine) {
  row(rifle).consumeNum = 3;
  row(rifle).ammunitionRestore = 250;
  auto soldier = make<Gunner>(rifle, true, 10);
  Weapon& gun = *soldier->gun;
  gun.showBulletNum();
  // Taking more than there is stops at zero, which the next check relies on.
  gun.updateBulletNum(-99);
  gun.m_bIsShotting = true;
  soldier->hold(range, 1.9);
  // A restore value of 250 gives 2.5 bullets at each full second. One second has passed, and 2.5
  // is still less than the 3 that a shot costs.
  EXPECT_EQ(hud.bullets, std::pair(2.5, 10.0));
  EXPECT_EQ(soldier->shots, 0);
  soldier->hold(range, 0.5);
  // After the second step there are 5 bullets: one shot leaves 2, too few for another.
  EXPECT_EQ(soldier->shots, 1);
  gun.m_bIsShotting = false;
  soldier->hold(range, 5);
  // Five more steps would bring 2 to 14.5, but the magazine ends at 10.
  EXPECT_EQ(hud.bullets, std::pair(10.0, 10.0));
  // Makes sure that the 10 above is the count given to this gun and not the one in its row.
  EXPECT_NE(row(rifle).ammunitionNum, 10);
}

TEST_F(Guns, OneThatWasPickedUpIsDroppedWithItsLastShotAndItsBeamGoesWithIt) {
  auto soldier = make<Gunner>(laser, false, 2);
  // Counted before the beam exists, so that a beam left behind would show as one sprite too many.
  const size_t sprites = world().sprites.getAllSpriteList().size();
  soldier->gun->m_bIsShotting = true;
  soldier->hold(range, 1);
  EXPECT_EQ(soldier->shots, 2);
  EXPECT_FALSE(soldier->gun);
  EXPECT_EQ(world().sprites.getAllSpriteList().size(), sprites);
}

TEST(GunSounds, AMachineGunIsHeardFourTimesASecondAtMostAndOnlyThePlayers) {
  struct Case {
    const char* sound;
    Camp camp;
    long heard;
  };
  HXUISystem::setPlatformInfo(2);  // a phone
  AudioMgr::setEffectOpen(true);
  ShootingRange range;
  GunFeature& row = Guns::row(rifle);
  row.shootSpeed = 11;
  // At 11 shots a second a shot falls on every third frame, so 10 in a second of 30 frames. The
  // second sound is heard with each of them, the first is held to 4, and the friend's gun is
  // silent. Different file names keep the counts of the cases apart.
  for (auto [sound, camp, heard] : {Case{"shoot001.mp3", CAMP_ROLE, 4},
                                    {"shoot002.mp3", CAMP_ROLE, 10},
                                    {"shoot003.mp3", CAMP_FRIEND, 0}}) {
    row.shootSe = sound;
    auto soldier = make<Gunner>(rifle);
    soldier->m_nCamp = camp;
    soldier->gun->m_bIsShotting = true;
    soldier->hold(range, 1);
    EXPECT_EQ(std::ranges::count_if(KScpAudio::playedEffects(),
                                    [&](const std::string& path) { return path.ends_with(sound); }),
              heard)
        << sound;
  }
}

TEST_F(Guns, OneThatIsPutAwayForgetsTheShotThatHadNotLeft) {
  auto soldier = make<Gunner>(rifle);
  soldier->hold(range, 1);
  soldier->gun->m_bIsShotting = true;
  soldier->hold(range, range.frameTime);
  // The shot was taken in the frame before and its bullet is due in the next one. Putting the gun
  // away in between must cancel it.
  soldier->gun->changeDo();
  soldier->hold(range, range.frameTime);
  EXPECT_EQ(soldier->shots, 1);
  EXPECT_TRUE(range.bullets().empty());
}

TEST_F(Guns, ShellsFlyBackwardsAndAreUsedAgain) {
  auto soldier = make<Gunner>(rifle);
  const auto& onGround = world().map.getObjLayer().getChildren();
  const auto isShell = [](const Ref<HXUIElement>& element) {
    // Other things lie in this layer too, and those that are no armature give null here.
    const HXArmature* armature = HXArmature::scpTo(element.get());
    return armature && armature->getArmatureName() == row(rifle).shell;
  };
  soldier->gun->m_bIsShotting = true;
  soldier->hold(range, 3);
  const Point lies = (*std::ranges::find_if(onGround, isShell))->getPosition();
  EXPECT_LE(lies.x, soldier->m_position.x);
  const auto made = std::ranges::count_if(onGround, isShell);
  soldier->hold(range, 5);
  // He goes on firing for these five seconds, so without reuse the number would keep growing. One
  // more is allowed for a shell that was still needed when the first count was made.
  EXPECT_LE(std::ranges::count_if(onGround, isShell), made + 1);
}

TEST_F(Guns, EachOfTheTableHurtsAtTheEndOfItsRangeAlsoWithStrongerBullets) {
  for (int id = 1; id < 100; ++id)
    for (bool stronger : {false, true}) {
      // Must come before row(id), which dereferences the looked-up row without a check.
      if (!BattleUtil::gunFeature(id)) continue;
      auto soldier = make<Gunner>(id);
      constexpr double armsLength = 55;
      // The target stands 55 short of the range in the row, since that range does not have to be
      // reached from the soldier's own position.
      Actor& target = range.target(soldier->m_position + Point{row(id).shootRange - armsLength, 0});
      if (stronger) soldier->gun->changBulletGroup();
      soldier->gun->m_bIsShotting = true;
      soldier->hold(range, 4);
      EXPECT_GT(range.hitsOn(target), 0) << id << (stronger ? " stronger" : "");
      // The next gun must not find this target or stray bullets in its way.
      target.setState(ST_DEAD);
      world().bullets.killAll();
    }
}

// ---- the beam

TEST_F(Guns, ABeamHitsTheNearestOnItOrOnlyTheChosenOneAsOftenAsTheGunShoots) {
  row(laser).shootSpeed = 4;
  row(laser).hurtAddition = 10000;
  for (bool autoAim : {false, true}) {
    auto soldier = make<Gunner>(laser);
    Actor &far = range.target({600, 600}), &near = range.target({400, 600});
    soldier->autoAim = autoAim;
    soldier->m_tTarget = &far;
    // Seen from his position the beam is 11 degrees off: its line passes about 39 above the near
    // target, 200 away, and 78 above the far one. The near one still counts as hit.
    soldier->gun->m_nShotAngle = BattleUtil::toRadians(11);
    soldier->hold(range, 0.5);
    soldier->gun->m_bIsShotting = true;
    soldier->hold(range, 1);
    soldier->gun->changeDo();
    range.run(1);
    // Four hits are one second at a rate of 4. With automatic aim they go to the chosen far
    // target, although the near one stands in front of it.
    EXPECT_EQ(range.hitsOn(near), autoAim ? 0 : 4);
    EXPECT_EQ(range.hitsOn(far), autoAim ? 4 : 0);
    for (Actor* target : {&near, &far}) target->setState(ST_DEAD);
  }
}

TEST_F(Guns, ABeamGoesOutWhenItsHolderCanNoLongerShoot) {
  auto soldier = make<Gunner>(laser);
  Actor& target = range.target({400, 600});
  soldier->gun->m_bIsShotting = true;
  soldier->hold(range, 1);
  // From here on nobody updates the gun, although its trigger is still set. The beam gets half a
  // second to notice, and after that the number of hits may not change.
  range.run(0.5);
  const long hits = range.hitsOn(target);
  ASSERT_GT(hits, 0);
  range.run(2);
  EXPECT_EQ(range.hitsOn(target), hits);
}

// ---- the bio-base

TEST(GunsOfTheBioBase, HoldWhatTheServerSaysAndAskForAnotherWhenEmpty) {
  struct BioBase : PlainBattle {
    void showChangeGunPanel() override { ++asked; }
    int asked = 0;
  };
  auto base = make<BioBase>();
  ShootingRange range({.mode = BT_MODE_BIO,
                       .battleData = table({{"gunInfo", table({{"nCurCount", 2}})}}),
                       .controller = base});
  auto soldier = make<Gunner>(rifle, false);
  // These 7 bullets must lose against the 2 that the battle data gives as nCurCount, and the
  // largest number comes from ammunitionNum2 of the row.
  soldier->gun->resetWeaponInfo(PlayerGunInfo{.shootSpeed = 5, .ammunitionNum = 7});
  EXPECT_EQ(soldier->gun->m_nBulletNumMax, soldier->gun->m_row.ammunitionNum2);
  soldier->gun->m_bIsShotting = true;
  soldier->hold(range, 3);
  EXPECT_EQ(soldier->shots, 2);
  EXPECT_EQ(base->asked, 2);  // by the last shot, and by the next try
  // The trigger is released along with the request. Otherwise the rest of the three seconds would
  // ask for the panel again and again.
  EXPECT_FALSE(soldier->gun->m_bIsShotting);
}

// ---- guns that take turns

/// Each has 30 more attack than the one before, and 10 less defence.
Ref<Gunner> carrying(std::vector<int> guns) {
  std::string taken;
  // Writes one entry for each gun, with its slot, properties, dress, icon and a last number parted
  // by bars and closed by a hash sign. Slot 1 gets 30 attack and 90 defence, slot 2 gets 60 and
  // 80. The list of guns must not be empty, since the first one is put in his hand.
  for (int slot = 1; int gun : guns) {
    const std::string number = std::to_string(gun);
    taken += std::to_string(slot) + "|" + std::to_string(30 * slot) + "," + std::to_string(100 - 10 * slot) +
             ",0,0,0|" + R"([{"dressedType":"7","dressedPart":"gun","dressedAni":"ani_ui_gun00)" + number +
             R"(","gun_index":")" + number + R"("}]|icon)" + number + "|9#";
    ++slot;
  }
  Record& player = logIn({{"sTakingGuns", taken}});
  auto soldier = make<Gunner>(guns[0]);
  soldier->gun->showBulletNum();
  soldier->carried.init(soldier->gun, player.get("ChgGunInfoList").tableOrNull());
  return soldier;
}

TEST_F(Guns, TakeTurnsWithTheirOwnBulletsAndProperties) {
  Ref<Gunner> soldier = carrying({rifle, rifle, launcher});
  EXPECT_EQ(hud.icons, (std::vector<std::string>{"icon1", "icon1", "icon3"}));
  const Ref<Weapon> first = soldier->gun;
  first->updateBulletNum(-999);

  soldier->carried.notifyChangeGun();
  // Both are rifles, so the pointers show that each slot has a weapon of its own.
  EXPECT_NE(soldier->gun, first);
  // A change applies the difference between two slots: 60 - 30 attack on top of his 1000, and 80 -
  // 90 defence on top of 0.
  EXPECT_EQ(soldier->getPro(PRO_ATT), 1030);
  EXPECT_EQ(soldier->getPro(PRO_DEF), -10);
  soldier->carried.notifyChangeGun();
  soldier->hold(range, 2.5);
  EXPECT_EQ(soldier->gun->m_row.id, launcher);
  EXPECT_TRUE(soldier->shown.ends_with("gun003")) << soldier->shown;
  EXPECT_EQ(world().statistics.m_nCurGun, 3);

  soldier->carried.notifyChangeGun();
  EXPECT_EQ(soldier->gun, first);
  // The emptied first gun went on recovering while it was carried: 2.5 seconds contain two steps.
  EXPECT_EQ(first->m_nCurBulletNum, 2 * row(rifle).ammunitionRestore / 100);
  EXPECT_EQ(soldier->getPro(PRO_ATT), 1000);
  // The display counts the slots from 0, and the change after the last one leads back to the
  // first.
  EXPECT_EQ(hud.turns, (std::vector<size_t>{1, 2, 0}));
}

TEST_F(Guns, ACarriedOneWithoutARowShootsLikeTheOneBefore) {
  Ref<Gunner> soldier = carrying({shotgun, 999});
  const Ref<Weapon> first = soldier->gun;
  soldier->carried.notifyChangeGun();
  // The change does take place, with a new weapon that borrows the shotgun's row because 999 has
  // none.
  EXPECT_NE(soldier->gun, first);
  EXPECT_EQ(soldier->gun->m_row.id, shotgun);
}

TEST_F(Guns, OnlyTheAutomaticBattleChangesAnEmptyOne) {
  Ref<Gunner> soldier = carrying({rifle, shotgun});
  soldier->gun->updateBulletNum(-999);
  soldier->hold(range, 0.2);
  EXPECT_EQ(soldier->gun->m_row.id, rifle);
  world().ctrl.m_nBattleType = BT_TYPE_AUTO;
  soldier->hold(range, 0.2);
  EXPECT_EQ(soldier->gun->m_row.id, shotgun);
}

TEST_F(Guns, TheAutomaticBattleLetsTheLastShotLeaveAndWaitsWhileAllAreEmpty) {
  // With one bullet and no recovery, each of the two rifles is good for a single shot.
  row(rifle).ammunitionRestore = 0;
  row(rifle).ammunitionNum = 1;
  world().ctrl.m_nBattleType = BT_TYPE_AUTO;
  Ref<Gunner> soldier = carrying({rifle, rifle});
  soldier->hold(range, 1);
  soldier->gun->m_bIsShotting = true;
  // The first frame takes the shot that empties the gun, and the second lets the bullet out. A
  // change right after the first would lose it.
  soldier->hold(range, 2 * range.frameTime);
  EXPECT_EQ(range.bullets().size(), 1u);
  // The trigger belongs to the weapon, so it has to be set again for the one now in his hand.
  soldier->gun->m_bIsShotting = true;
  soldier->hold(range, 1);
  EXPECT_EQ(soldier->shots, 2);
  // Once both are empty, he must not go on swapping them in each frame.
  EXPECT_EQ(hud.turns.size(), 1u);
}

TEST_F(Guns, AnEmptyOneThatIsPutAwayDoesNotCostHimTheGunThatHeFound) {
  world().ctrl.m_nBattleType = BT_TYPE_AUTO;
  Ref<Gunner> soldier = carrying({rifle, shotgun});
  const Ref<Weapon> own = soldier->gun;
  own->updateBulletNum(-999);
  // The found launcher is in his hand while his own empty rifle is put away. The emptiness of that
  // rifle must not start a change to the shotgun.
  soldier->takeCarriedGun(Weapon::create(*soldier, launcher, false, 5), "");
  soldier->hold(range, 0.2);
  EXPECT_EQ(soldier->gun->m_row.id, launcher);
  own->fullUpBulletNum();
  // Filling up a gun that is not in his hand must leave the displayed number alone.
  EXPECT_EQ(hud.bullets.first, 5);
}

TEST(GunsThatTakeTurns, NeedASecondOneAndAModeThatAllowsIt) {
  for (int mode : {BT_MODE_NORMAL, BT_MODE_BIO}) {
    GunHud hud;
    ShootingRange range({.mode = mode, .hud = &hud});
    // Each case lacks one condition: the bio-base has two guns but forbids the change, the normal
    // mode allows it but there is a single gun.
    Ref<Gunner> soldier = carrying(mode == BT_MODE_BIO ? std::vector{rifle, shotgun} : std::vector{rifle});
    soldier->carried.notifyChangeGun();
    EXPECT_TRUE(hud.icons.empty() && hud.turns.empty());
  }
}
}  // namespace
