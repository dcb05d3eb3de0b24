// Moves one sprite by its speed, heading and acceleration, and stops it at walls. Pixels, seconds, radians.
#pragma once

#include <optional>

#include "platform/ui/units.h"

class GameSprite;

/// What stopped the last step.
struct BlockInf {
  bool any = false, left = false, right = false, up = false, down = false, outOfMap = false;
};

class MoveCtrl {
 public:
  /// A directed acceleration keeps its direction on the map, or stays at the right hand of the motion.
  enum AccAngleType { ACC_ANGLE_CAHNGE = 0, ACC_ANGLE_RETAIN = 1 };

  explicit MoveCtrl(GameSprite& sprite) : sprite_(&sprite) {}

  /// Moves the sprite one step, of at most 0.2 s, up to that time. Gives whether there was any motion, even
  /// if a wall took it all.
  bool update(double clock);

  double getSpeed() const { return speed_; }
  double getAngle() const { return angle_; }
  Point getVXVY() const { return velocity_; }
  // The velocity follows only when speed or heading really change.
  void setSpeed(double speed, std::optional<double> heightSpeed = {});
  void setAngle(double angle, std::optional<double> heightAngle = {});
  /// Adds to the factor of the speed, m_nScale, with effect at once.
  void changeSpeedScale(double by);
  /// Sets the acceleration. Without a direction it acts along the heading.
  void setAccelerate(double accelerate, std::optional<double> direction = {}) {
    m_nAccelerate = accelerate;
    m_nAccAngle = direction;
  }
  /// Sets the acceleration of a thrown thing, see m_b3D.
  void setAxAy(double ax, double ay, std::optional<double> az = {});
  /// Reverses the velocity on these axes; the caller must set the new heading. Only tests call this so far.
  void reBound(bool flipX, bool flipY);

  /// Gives what walls and edges leave of a step, and sets m_block.
  Point checkCollision(Point step);
  /// Tells whether nothing on the straight line stops this sprite. One point is tried for each cell.
  bool _checkThrougth(Point from, Point to) const;
  void checkInShadow();

  /// Sets a target. When the sprite has reached or passed it, the sprite or its m_tAutoMoveCtrl is told.
  void setMoveToPos(Point target);
  void moveToCancel() { moveTo_.reset(); }
  bool isDoingMoveAction() const { return moveTo_.has_value(); }

  BlockInf m_block;
  /// Whether the map's edges stop it, too, as they do the soldier and bullets.
  bool m_bKeepInMap = false;
  /// The time of the last step.
  double m_nStamp = 0;
  /// A factor on the speed. It takes effect with the next change of speed or heading.
  double m_nScale = 1;
  double m_nAccelerate = 0;
  std::optional<double> m_nAccAngle = 0;
  AccAngleType m_nAccAngleType = ACC_ANGLE_CAHNGE;
  /// Whether it is a thrown thing, which shows half its height m_nZ above its ground point, whose y is m_nY.
  bool m_b3D = false;
  double m_nY = 0, m_nZ = 0, m_nVz = 0;
  /// How far below a shot on the map its ground point lies, which walls and edges stop.
  double m_nHeight = 0;

 private:
  struct MoveTo {
    Point target;
    /// 1 or -1 on each axis: the side on which the target lay at first.
    Point side;
  };
  void aimVelocity();
  Point fly(double dt);
  void accelerate(double dt);
  void checkArrival();

  GameSprite* sprite_;
  double speed_ = 0, angle_ = 0, az_ = 0;
  Point velocity_, axAy_;
  std::optional<MoveTo> moveTo_;
};
