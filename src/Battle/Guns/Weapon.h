// The gun of one soldier: its magazine, when a shot leaves, and what is seen and heard of it. While it is in
// his hand he sets trigger and angle and calls update every frame.
#pragma once

#include <optional>

#include "Battle/Guns/BulletGroup.h"
#include "Battle/Guns/GunHolder.h"

class LaserEmitter;
struct PlayerGunInfo;

class Weapon : public Shared {
 public:
  enum ShotType { SHOT_TYPE_COMMON = 0, SHOT_TYPE_LASER = 1, SHOT_TYPE_SPINE = 2 };
  /// How its holder moves when he shoots.
  enum GunAction { GUN_ACT_NORMAL = 1, GUN_ACT_HEAVY = 2, GUN_ACT_LASER = 3 };
  struct Muzzle {
    Point onMap, inArmature;
  };

  /// Makes a full gun of a row for an owner who is a GunHolder and outlives it. An unknown row is a script
  /// error. A gun that doesn't recover bullets is used until it is empty. A count replaces the row's
  /// magazine.
  static Ref<Weapon> create(Actor& owner, int gunIndex, bool bRecoveryBullet = true,
                            std::optional<double> count = {});
  Weapon(Actor& owner, const GunFeature& row);

  /// Takes the values of the player's own gun in place of the row's.
  void resetWeaponInfo(const std::optional<PlayerGunInfo>& own);
  /// Gives how many times the damage of its row the gun does. The factor of the gun that a soldier wears goes
  /// on to each gun that comes into his hand.
  double getHurtBonus() const;
  void setHurtBonus(double bonus);
  /// Shows the gun's bullets on the HUD, until it is put away.
  void showBulletNum();

  /// Runs one frame of the gun in hand. A shot that is decided in one frame leaves in the next.
  void update(double clock);
  /// Recovers bullets unseen while the gun isn't in hand.
  void updateBulletNumForChange(double clock);
  /// Stops the gun when it is put away or its owner is gone: a beam goes out, and a shot that hasn't left yet
  /// never will.
  void changeDo();

  bool canFire() const;
  bool isEmpty() const { return m_nCurBulletNum < 1; }
  /// Tells whether the player holds the gun, it is empty, and its last shot has left.
  bool isSpent() const { return onHud_ && isEmpty() && !m_tBulletGroup.isArmed(); }
  /// Adds bullets to the magazine, or takes them, as far as it goes.
  void updateBulletNum(double more);
  void fullUpBulletNum() { updateBulletNum(m_nBulletNumMax); }

  /// Recovers bullets faster, by a fraction of the present speed.
  void upgradeRecover(double by) { m_nRecover *= 1 + by; }
  /// Fires faster, by a fraction of the gun's first rate, so that the opposite takes it back.
  void upgradeShotSpeed(double by) { m_nFireRate += m_nFireRateInit * by; }
  /// Fires the stronger bullets, the row's second group, from now on.
  void changBulletGroup() { m_tBulletGroup.initByGroupId(m_row.groupId2); }
  /// Gives what the stronger bullets add to the damage.
  double getGroup2AddDamage() const;
  /// Fires a volley of homing missiles, which costs no bullets.
  void effPoolUseTraceBomb();

  /// Gives the seconds between two shots; endless for a gun that never shoots.
  double getFireInterval() const;
  bool isHeavyGun() const { return m_row.gunAction == GUN_ACT_HEAVY; }
  bool isLaserGun() const { return m_row.gunAction == GUN_ACT_LASER; }
  AttributeType getGunType() const { return static_cast<AttributeType>(m_row.gunType); }
  /// Gives the muzzle of an actor's gun: the middle of his bone "sight"; without one, his feet.
  static Muzzle getRoleGunPoint(const Actor& shooter);
  /// Gives where a shot leaves an actor's gun, and lets it fly as high as his middle.
  static Point leaveGun(ShotInf& shot, const Actor& shooter);

  Actor& m_tRole;
  GunHolder& m_holder;         // m_tRole as a holder of guns
  const GunFeature& m_row;     // its id, the names of its flashes
  bool m_bIsShotting = false;  // the trigger
  double m_nShotAngle = 0;
  double m_nShotStamp = 0;  // when it last tried to shoot
  double m_nCurBulletNum, m_nBulletNumMax;
  double m_nFireRate, m_nFireRange;
  double m_nHurtAddition;  // ten-thousandths
  bool m_bIsReduceBullet = true;
  BulletGroup m_tBulletGroup;

 private:
  bool isRecoveryDue(double clock);
  void addBullets(double more);
  void updateShot(double clock);
  void shot();
  void shotLaser(bool on);
  ShotInf getShotInf() const;
  void playShotSound();
  void tellHud() const;

  double m_nFireRateInit, m_nRecover;
  bool m_bRecoveryBullet = true;
  bool onHud_ = false;
  const bool m_bIsMachineGun;
  const std::string m_sSoundPath;
  double m_nRecoveryBulletStamp = 0;
  std::optional<double> m_nShotSoundStamp;
  Weak<LaserEmitter> m_pLaserEmitter;
};
