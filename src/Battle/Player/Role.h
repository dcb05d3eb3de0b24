// The player's soldier, in towns and battles. His opponent in a duel and the friend he calls are soldiers,
// too: they bring a kit of their own (enlist) and decide for themselves what to do (updateLogic).
#pragma once

#include "Battle/Guns/ChangeGunManager.h"
#include "Battle/Guns/GunHolder.h"
#include "Battle/Pets/PetManager.h"
#include "Battle/Player/CameraFollow.h"
#include "Battle/Player/GunFlashes.h"
#include "Battle/Player/NamePlate.h"
#include "Battle/Player/RoleKit.h"
#include "Battle/Player/RoleLook.h"
#include "Battle/Skills/RoleSkillManage.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/Soldier.h"
#include "Global/Scene/Playing.h"

/// A gun that a soldier is handed.
struct GunChange {
  int nGunIndex;
  std::string sGunAni;
  /// Whether he keeps the gun; otherwise he has it until it is empty.
  bool bRecoveryBullet = false;
  /// The bullets that it comes with; none: a full magazine.
  std::optional<double> nGunBulletCount = {};
};

class Role : public Actor, public Fighter, public GunHolder, public OwnSoldier {
  SCP_CLASS(Role, Actor)

 public:
  enum State { ST_STAND_SHOT = 20, ST_STAND_SHOT_WAIT, ST_WALK_SHOT, ST_LASER_SHOT };
  /// The distance by which another enemy must be nearer than his target to replace it.
  static constexpr double FIND_ENEMY_OFFSET = 80;

  Role();
  ~Role() override;
  /// Gives the player's own soldier, or null while there is none.
  static Role* current();
  /// Whether a tombstone marks where he has fallen.
  virtual bool leavesTomb() const { return true; }
  bool isPlayer() const { return current() == this; }

  // ---- creation and the frame: Role.cpp
  void initByTemplateId(const NpcTemplate& row) override;
  void initPro() override;
  void initAni() override;
  void initAfterAddToMap() override;
  void onCreated() override;
  bool updateLogic(double clock) override;
  void setHideSwitch(bool) override {}
  void resetLookAni() override;
  void initShowInf() override;
  void resetPetPet() override;
  void checkUpdateChangeSpeedEffect(const Value& effects) override;
  void setShowAutoRoute(bool show) override;

  // ---- states, poses and walking: RoleMove.cpp
  void setState(int state) override;
  /// Tells whether he can act: he isn't paused, stunned, teleporting or firing the laser cannon.
  virtual bool canUpdate() const;
  SpriteAction getActionId(int state, double faceAngle) override;
  void updateActionId() override;
  void playAction() override;
  void handleActionOver() override;
  void setFaceAngle(double angle) override;
  void setMoveAngle(double angle) override;
  double _getCurSpeedByState(int state) const override;
  void setSpeedScale(double scale) override;
  /// Raises his walking speed by a percentage.
  void upgradeSpeed(double percent) { m_nMoveSpeed += m_nMoveSpeed * percent / 100; }
  bool isWalking() const { return m_nState == ST_WALK || m_nState == ST_WALK_SHOT; }
  /// Moves him in the direction that the player steers. This ends an automatic walk.
  void move(double angle) override;
  void moveTo(Point place) override;
  void moveToDone() override;
  void stand() override;
  void walkTo(Point place) override;
  Point position() const override { return m_position; }
  /// Puts him and his pets at a place.
  void resetPosition(Point place);
  void updateCamera() override;

  // ---- aiming and shooting: RoleAim.cpp
  void attack() override;
  void attackStop() override;
  void setShotSwitch(bool open);
  void setShotMode(ShotMode mode) override;
  bool isAutoAim() const override;
  /// Turns him to the nearest enemy before a skill. Gives that enemy, or null.
  virtual Actor* turnToNearestEnemy();
  void takeShotPose() override;
  void showShotFlash(Point muzzle, double angle) override { m_flashes.shot(muzzle, angle); }

  // ---- guns and what he picks up: RoleGuns.cpp
  /// Gives the gun that he holds, or null in a town.
  Weapon* gunInHand() const { return (m_tTempWeapon ? m_tTempWeapon : m_tWeapon).get(); }
  /// Hands him a gun. If he holds that gun already, only its bullets change, and only with
  /// `bUpdateBulletNumber`.
  void changeGun(const GunChange& gun, bool bUpdateBulletNumber = false);
  void takeCarriedGun(const Ref<Weapon>& weapon, const std::string& sGunAni) override;
  void changOriginalDress() override;
  void notifyChangeGun() override;
  void pickUpBulletBox();
  void pickAddAttackBuff();
  double getBulletGroup2AddDamage() const override;
  void showPickupEffect();

  // ---- fighting by himself: RoleAuto.cpp
  void setAutoBattle(bool on) override;

  // ---- being hit: RoleDamage.cpp
  bool canBeAttack() const override;
  bool beAttack(AttInf& hit, int hits = 1) override;
  /// Takes a hit of venom, at most once a second.
  void beAttackByVenom(AttInf& hit);
  void _hpChangeUpdate() override;
  void dead() override;
  /// Darkens the screen beyond a radius around him, or ends that.
  void setBlind(bool blind, double radius = 200);

  // ---- coming and going, skills: RoleActs.cpp
  /// Prepares his entrance animation. The battle opens when it is over.
  void initAppearAni() override;
  /// Plays his exit animation. The battle is left when it is over.
  virtual void showDisappearAni();
  bool useSkill(int slot) override;
  double getSkillCDLeft(int slot) const override;
  void addPassiveSkills(AttInf& hit, const Actor& target) const override;
  void upgradeGun(Weapon& gun) const override;
  /// Shows the glow around him with which a skill starts.
  void showSkillGlow();
  /// Pushes the monsters away that stand around the place, which is his own unless one is given.
  void petSkillPreludeEffect(std::optional<Point> place = {});
  void useCallFriSkill() override;

  RoleKit m_kit;
  RoleLook m_look;
  NamePlate m_namePlate;
  GunFlashes m_flashes{*this};
  CameraFollow m_cameraFollow;
  Ref<Weapon> m_tWeapon, m_tTempWeapon;  // his own; one that he has picked up
  ChangeGunManager m_tChangeGunManager;
  RoleSkillManage m_tRoleSkillManager{*this};
  PetManager m_tPetManager{*this};
  /// His skills that are under way; see Laser::of and BlackHole::openOf.
  Weak<Actor> m_tLaser, m_tBlackHole;
  bool m_bShotSwitchOpen = false;

 protected:
  /// Registers him with the world, and gives his kit: properties, look, guns and skills.
  virtual RoleKit enlist();
  bool hasHurtState() const override { return false; }
  void beHitBack(const AttInf&) override {}

  // Steps of a frame, for derived classes that write their own updateLogic.
  void updateShotWait();
  /// Runs to a dodge point in a duel, when the enemy is near or has hit him thrice.
  void _roleEludeEnemyByPoint();
  /// Sets his target and faces it; null clears the target.
  void aimAt(Actor* target);
  /// Fires without input from the player.
  void fire();
  void cry() const;
  /// Adds the column of light in which soldiers appear and leave.
  static Ref<HXArmature> addBeam(Point place, int animation);

  int m_nBeAttackTimes = 0;
  bool m_bIsDisappear = false;

 private:
  void initWeapon();
  void initExtendProprety();
  void initAsPlayer();
  void saveMaxProperty();

  RoleLook::Pose poseOf(int state, double faceAngle) const;
  void steer(double angle);
  void forgetWay();
  double sinceLastShot() const;

  bool _isNoCtrlState() const;
  void _findNearestEnemy();
  Actor* nearestTarget(double radius) const;
  void _startAutoFightBack(Actor* attacker);
  void _stopAutoFightBack();

  void putGunAway();
  void takeIntoHand(std::string_view sGunAni);
  void changeTo(const Ref<Weapon>& weapon, const std::string& sGunAni, bool forGood);

  void autoBattle();
  bool seekNextWave();
  void engage(const Actor& enemy);

  void showBeAttEffect(const AttInf& hit);
  void doCheckSlowDownActor();
  void updateBlindPos();
  void pushMonstersAway(Point centre);
  void appearEndProcess();

  double m_nOwnSpeedScale = 1;
  double m_nControlStamp = 0;  // when he was last made to walk or shoot
  double m_nSteerStamp = 0;    // to walk
  bool m_bControlShotting = false;
  bool m_bIChangeGroupId = false;
  double m_nHurtBonus = 1;  // of the gun that he came with
  double m_saveMaxProStamp = -1000;
  double m_nHurtByVenomStamp = 0, m_nCheckSlowDownStamp = 0, m_nBeAttackSoundTime = 0;
  Ref<HXArmature> m_labelAutoRoute;
  Ref<HXUIElement> m_blindContainer;
};
