// What the controls want of the player's soldier. Towns have one who walks, battles one who also fights.
#pragma once

#include <cmath>

#include "platform/ui/units.h"

class HXUIElement;

/// Angles are radians from 0 to a full turn, 0 to the right, counter-clockwise.
inline double angleOf(Point way) { return std::fmod(std::atan2(way.y, way.x) + 2 * M_PI, 2 * M_PI); }

class Soldier {
 public:
  virtual ~Soldier() = default;
  /// Makes him walk. It is called in every frame in which he shall.
  virtual void move(double angle) = 0;
  virtual void stand() = 0;
  /// Makes him walk to a place, and find the way himself.
  virtual void walkTo(Point place) = 0;
  virtual Point position() const = 0;
  /// Shows or hides the note above him that he walks by himself.
  virtual void setShowAutoRoute(bool show) = 0;
};

enum class ShotMode { Auto = 1, Manual = 2 };

/// Skills are known by their slot, from 1.
class Fighter : public Soldier {
 public:
  virtual void setShotMode(ShotMode mode) = 0;
  virtual void setFaceAngle(double angle) = 0;
  /// Makes him fire. It is called in every frame in which he shall; attackStop ends it.
  virtual void attack() = 0;
  virtual void attackStop() = 0;

  /// Uses a skill. Gives false when nothing came of it.
  virtual bool useSkill(int slot) = 0;
  /// Gives the seconds until a skill has cooled down.
  virtual double getSkillCDLeft(int slot) const = 0;
  /// Calls the friend whom the player has invited.
  virtual void useCallFriSkill() = 0;

  /// Begins or ends an automatic battle: he uses his skills by himself, or forgets where he was going.
  virtual void setAutoBattle(bool on) = 0;

  /// Changes to the next of the carried guns.
  virtual void notifyChangeGun() = 0;
};
