// The base of all projectiles. It carries its shooter's properties, flies its range, hits what it touches,
// and bursts. A row of the bullet table names its class, which is registered with SPRITE_CLASS;
// world().bullets makes and steps it.
//   It shows as the armature that the row names: animation 0 is its flight, 1 its burst, "col_box" its
//   length.
#pragma once

#include "Battle/Bullets/ShotInf.h"
#include "Battle/Sprite/Actor.h"

struct BulletRow;

class Bullet : public Actor {
  SCP_CLASS(Bullet, Actor)

 public:
  /// The state of a bullet that stays in place and bursts when its animation has played.
  static constexpr int ST_PLAY_ONCE = 20;

  Bullet();

  /// Initialises the bullet from its row and its shot, and puts it on the map at rest.
  virtual void initBullet(const BulletRow& row, const ShotInf& shot);
  /// Gives the shot data for bullets that this one fires.
  ShotInf getShotInf() const;

  // ---- leaving the muzzle
  /// Fires the bullet over `distance`, or else getMoveByDis(). What touches it at the start is hit at once.
  void launch(Point from, double angle, std::optional<double> distance = {});
  virtual double getMoveByDis() const { return m_nShootRange; }
  /// Sets the bullet's place in its volley, counted from 0. It is called before the launch.
  virtual void setIndexInGroup(int /*index*/) {}
  /// Makes the bullet zigzag: at the end of each leg it turns, left and right in turn.
  void setReflectInf(int turns, double angle, double leg, double moreSpeed);
  /// Rotates the bullet's picture to that direction.
  virtual void setRotation(double angle);

  // ---- a frame: only updateMove is called for bullets, never updateLogic
  void updateMove(double clock) override;
  void updateZOrder(double /*clock*/) override {}
  /// Hits the targets that the bullet touches.
  virtual void detectEnemy();
  void moveToDone() override;

  // ---- states
  /// Enters a state. ST_DIE runs explode(); the end of that animation brings ST_DEAD.
  void setState(int state) override;
  /// Is called at the end of every pass of an animation, the flight's included.
  void handleActionOver() override;
  SpriteAction getActionId(int state, double /*faceAngle*/) override { return {state == ST_DIE ? 1 : 0}; }
  void updateActionId() override;
  void dead() override;

  // ---- hits
  AttInf getAttInf() override;
  bool canBeAttack() const override { return false; }

  const BulletRow* m_bulletRow = nullptr;
  double m_nShootRange = 0, m_nBlastRage = 0;
  int m_nSplitGroupId = 0;  // fired where it bursts without a hit, or at a wall
  bool m_bHitEnemy = false;

 protected:
  /// Bursts the bullet: moves it to its tip, blasts, splits and shows the burst.
  virtual void explode();
  /// Hits all within m_nBlastRage but the one whom it has just hit.
  virtual void blast();
  virtual void split();
  virtual void afterHitTarget(Actor& target);
  virtual void afterBlock();
  /// Fires a bullet group in the direction in which this bullet was shot.
  void fireGroup(int groupId);
  /// Runs one frame of flight, without the handling of the map's edge.
  void fly(double clock);
  bool isOfPlayersSide() const {
    return m_nCamp == CAMP_ROLE || m_nCamp == CAMP_FRIEND || m_nCamp == CAMP_PET;
  }
  bool huntsSoldier() const {
    return m_nCamp == CAMP_MONSTER || m_nCamp == CAMP_PVP_PLAYER || m_nCamp == CAMP_ARENA_OTHER_PET;
  }

  // Settings for the constructors of derived classes.
  std::optional<Point>
      m_anchor;  // the armature's; none: that reaches forward from the bullet's place, and bursts around it
  std::optional<int> m_nMyZOrder;  // it lies among the sprites with this order, instead of over them
  bool m_bPlayOnce = false;        // unless its row says otherwise

  Pool::Vector<Weak<Actor>> m_tHitEnemys;  // whom it has gone through or rebounded from

 private:
  void addToMap();
  void showDeath();
  void updateScale(double clock);
  bool needLineCheck() const { return isOfPlayersSide() || m_nCamp == CAMP_PVP_PLAYER; }
  bool hasHit(const Actor& target) const;
  bool touches(const Actor& target);
  void detectMonsters();
  void detectSoldiers();
  void hitRebound();
  void blockReBound();

  Ref<HXUIElement> m_particalFly;
  Weak<Actor> m_tHitTarget, m_tReboundTarget;
  int m_nReboundCounter = 0, m_nReflectCounter = 0, m_nSplits = 0;
  double m_nReflectAngle = 0, m_nReflectDis = 0;
  /// Caches the unit vector of an angle that seldom changes.
  struct Direction {
    double angle = 0;
    Point unit{1, 0};
    Point of(double wanted);
  } facing_, heading_;
};
