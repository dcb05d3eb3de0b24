/*
 * Turns a row of the bullet groups into volleys. initByGroupId() takes the row, setAttackInf()
 * gives origin, angle and shot, setFireSwitch() arms the group, and update() decides from frame
 * counts and the clock when a volley is due. fire(count) then creates the bullets one by one and
 * asks three helpers for direction, first move and start. The static fire() goes through the same
 * steps at once, without arming or waiting.
 */
#include "Battle/Guns/BulletGroup.h"

#include "Battle/Bullets/BulletManage.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/BattleProfile.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "core/random.h"

using namespace BattleUtil;

namespace {
/// A row that is aimed upwards starts higher, or it would begin behind the shooter's back.
Point _spineBulletAdjust(double degrees) {
  // Brings the angle into 0 to 360: -30 becomes 330.
  const double turned = degrees - 360 * std::floor(degrees / 360);
  if (turned < 22 || turned >= 158) return {};
  // The lift is largest straight up and equal on both sides: 45 degrees give (22.5, 45), 135 give
  // (-22.5, 45).
  const double lift = std::min(turned, 180 - turned);
  return {lift / std::tan(toRadians(turned)) / 2, lift};
}
}  // namespace

void BulletGroup::fire(int groupId, Point origin, double angle, const ShotInf& shot) {
  if (!bulletGroup(groupId)) return;
  BulletGroup group(groupId);
  group.setAttackInf(origin, angle, shot);
  group.fire();
}

void BulletGroup::initByGroupId(int groupId) {
  const BulletGroupRow* row = bulletGroup(groupId);
  if (!row) return;
  if (m_row.source)
    m_row.take(*row->source);
  else
    m_row = *row;
  m_nTempLaunchNum = m_row.launchNum;
  // Starts full, so the first volley needn't wait for the interval.
  m_nTimeIntervalCount = m_row.timeInterval;
  m_nTempContinueTime = m_row.continueTime;
}

void BulletGroup::setAttackInf(Point origin, double angle, const ShotInf& shot, int shake) {
  m_origin = origin;
  m_nAngle = angle;
  m_shot = shot;
  m_nShakeAngle = shake;
}

// ---- when

void BulletGroup::setFireSwitch(bool armed) {
  m_bFire = armed;
  // Arming leaves the counters alone, so arming again in mid-volley doesn't restart it. Disarming
  // refills them for the next time.
  if (armed) return;
  m_nTempLaunchNum = m_row.launchNum;
  m_nTempContinueTime = m_row.continueTime;
}

void BulletGroup::update(double clock) {
  if (m_row.continueTime > 0) updateBurst(clock);
  if (m_row.timeInterval == 0) {
    if (std::exchange(m_bFire, false)) fire();
    return;
  }
  // Counts updates, armed or not, so a group that has rested long enough fires as soon as it is
  // armed.
  m_nTimeIntervalCount += m_nTimeIntervalCount < m_row.timeInterval;
  if (!m_bFire || m_nTimeIntervalCount < m_row.timeInterval) return;
  // The interval's counter is not reset here: once it is full, a burst fires at every update until
  // its time is over.
  if (m_row.continueTime > 0) return fire(m_row.timeShotNum);

  const int count = std::min(m_row.timeShotNum, m_nTempLaunchNum);
  // Must come before fire(), which derives the angle of a sweep from the bullets already spent.
  // With launchNum 5 and timeShotNum 2 the volleys have 2, 2 and 1 bullets, and then the group
  // disarms.
  m_nTempLaunchNum -= count;
  m_nTimeIntervalCount = 0;
  fire(count);
  if (m_nTempLaunchNum <= 0) setFireSwitch(false);
}

void BulletGroup::updateBurst(double clock) {
  // The stamp moves on while the group is unarmed, too, or the idle time would be charged to the
  // next burst.
  const double passed = clock - std::exchange(m_nTempStamp, clock);
  if (m_bFire) m_nTempContinueTime -= passed;
  if (m_nTempContinueTime <= 0) setFireSwitch(false);
}

// ---- where to

void BulletGroup::fireInUI(int count, HXUIElement& container) {
  world().bullets.setUIContainer(container);
  fire(count);
}

void BulletGroup::fire(int count) {
  const Profiled cost(BattleProfile::bultGrpFire1);
  const double half = m_row.launchAngle;
  // launchAngle is half the fan: 30 with 3 bullets puts them at 30, 0 and -30 degrees from the
  // aim. 180 is a full circle, where 4 bullets stand 90 apart; the other formula would lay the
  // last one on the first.
  const double spacing = count <= 1 ? half : half == 180 ? 360.0 / count : 2 * half / (count - 1);
  // A timed volley of single bullets sweeps across its fan.
  const bool sweeps = count == 1 && m_row.timeInterval > 0 && m_row.timeShotNum == 1;
  for (Slot slot{1, (count + 1) / 2.0, spacing}; slot.index <= count; ++slot.index) {
    Bullet* bullet = world().bullets.createBullet(m_row.bulletId, m_shot);
    if (!bullet) return;
    bullet->m_nSplitGroupId = m_row.splitId;
    // Pets follow their owner over walls.
    if (m_shot.nCamp == CAMP_PET && world().map.IsBarrier(m_origin)) bullet->m_bCheckBlock = false;
    bullet->setIndexInGroup(slot.index - 1);

    // A sweep uses the number of the shot as its index: with launchNum 3 and launchAngle 30 the
    // shots go to 30, 0 and -30. A burst doesn't count its shots, so it stays at 1.
    const double degrees =
        directionOf(sweeps ? std::max(1, m_row.launchNum - m_nTempLaunchNum) : slot.index, spacing);
    if (m_row.acceleration != 0) {
      bullet->m_tMoveCtrl.m_nAccAngleType =
          m_row.accelerateType == 1 ? MoveCtrl::ACC_ANGLE_RETAIN : MoveCtrl::ACC_ANGLE_CAHNGE;
      bullet->m_tMoveCtrl.setAccelerate(m_row.acceleration, toRadians(degrees + m_row.accelerateAngle));
    }
    const double distance = planFlight(*bullet, slot);
    bullet->launch(startOf(slot, degrees), toRadians(degrees), distance);
  }
}

/// In degrees.
double BulletGroup::directionOf(int index, double spacing) const {
  // A launchAngleArea of 25 gives whole degrees from -12 to 12 by chance, in place of the even
  // fan.
  const int sector = static_cast<int>(m_row.launchAngleArea / 2);
  const double offset =
      m_row.launchAngleArea > 0 ? Random::whole(-sector, sector) : m_row.launchAngle - (index - 1) * spacing;
  const bool shakes = m_nShakeAngle > 0 && m_row.bulletXDistance <= 0;
  return toDegrees(m_nAngle) + offset + (shakes ? Random::whole(-m_nShakeAngle, m_nShakeAngle) : 0);
}

/// A row moves the origin on with each bullet; one that also spreads sideways is an arrowhead. One that is
/// lifted begins on the ground, or it would pass over whoever is near.
Point BulletGroup::startOf(const Slot& slot, double degrees) {
  const bool sideBySide = m_row.bulletXDistance > 0;
  Point start = m_origin;
  if (m_row.bulletDistance > 0) {
    if (const Point lift = _spineBulletAdjust(degrees); lift.y > 0)
      start = start + lift - Point{0, m_shot.nHeight};
    // With 5 side by side and a bulletDistance of 20, the origin stands at 20, 40, 60, 40 and 20,
    // so the middle bullet leads. It relies on the bullets coming in order, and the origin stays
    // moved until setAttackInf() sets it again.
    const bool back = sideBySide && slot.index > slot.middle;
    m_origin = GetPointByAngle(degrees, m_origin, back ? -m_row.bulletDistance : m_row.bulletDistance);
  }
  return sideBySide
             ? GetPointByAngle(degrees + 90, m_origin, (slot.middle - slot.index) * m_row.bulletXDistance)
             : start;
}

/// The length of its first move. The outer bullets of a zigzag swing about the aim and keep up with the
/// middle one.
double BulletGroup::planFlight(Bullet& bullet, const Slot& slot) const {
  if (m_row.reflectLen <= 0 || slot.index == slot.middle) return bullet.getMoveByDis();
  // At 60 degrees from the aim forward is 0.5: a reflectLen of 100 needs legs of 200, turns of 120
  // degrees, and a last argument of 1, the extra way as a share of the middle bullet's.
  const double offset = toRadians((slot.index - slot.middle) * slot.spacing), forward = std::cos(offset);
  if (forward < 0.01) return bullet.getMoveByDis();  // sideways or backwards, it could never keep up
  const double leg = m_row.reflectLen / forward;
  bullet.setReflectInf(static_cast<int>(bullet.m_nShootRange / m_row.reflectLen), 2 * offset, leg,
                       (1 - forward) / forward);
  // Half a leg first, so that the full legs after it cross the line of aim in their middle.
  return leg / 2;
}
