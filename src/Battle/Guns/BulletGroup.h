// A volley: lays out the bullets of one row of the bullet groups, at once or shot by shot. Aim it with
// setAttackInf, then either fire(), or arm it and update it every frame.
#pragma once

#include "Battle/Bullets/ShotInf.h"
#include "ClientData/Tables/ServerTables.h"
#include "platform/ui/units.h"

class Bullet;
class HXUIElement;

class BulletGroup {
 public:
  BulletGroup() = default;
  explicit BulletGroup(int groupId) { initByGroupId(groupId); }
  /// Fires the whole volley of a group at once.
  static void fire(int groupId, Point origin, double angle, const ShotInf& shot);

  /// Loads a group. What its row lacks stays as the group loaded before has it. An unknown id changes
  /// nothing.
  void initByGroupId(int groupId);
  /// Aims the volley. The shake is in whole degrees to either side.
  void setAttackInf(Point origin, double angle, const ShotInf& shot, int shake = 0);

  void fire() { fire(m_row.launchNum); }
  /// Fires so many bullets inside an element of a window; the origin is in its coordinates.
  void fireInUI(int count, HXUIElement& container);
  /// Arms or disarms the group. One that is disarmed halfway begins anew the next time.
  void setFireSwitch(bool armed);
  bool isArmed() const { return m_bFire; }
  /// Fires what is due of an armed group, and disarms it when all its bullets are out.
  void update(double clock);

  BulletGroupRow m_row;

 private:
  /// A bullet's place in one shot.
  struct Slot {
    int index;  // from 1
    double middle, spacing;
  };
  void fire(int count);
  double directionOf(int index, double spacing) const;
  Point startOf(const Slot& slot, double degrees);
  double planFlight(Bullet& bullet, const Slot& slot) const;
  void updateBurst(double clock);

  Point m_origin;
  double m_nAngle = 0;
  ShotInf m_shot;
  int m_nShakeAngle = 0;
  bool m_bFire = false;
  int m_nTempLaunchNum = 0;      // bullets of a timed volley that are still to leave
  int m_nTimeIntervalCount = 0;  // frames since its last shot
  double m_nTempContinueTime = 0, m_nTempStamp = 0;
};
