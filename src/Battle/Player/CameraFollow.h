// How the camera follows the soldier. In a fight it aims between him and the enemies near him, or ahead of
// him where there are none, and rests when he does.
#pragma once

#include "platform/ui/units.h"

class GameSprite;

class CameraFollow {
 public:
  /// Moves the camera while the watched point moves. That is the soldier unless something drags him.
  void update(const GameSprite& soldier, Point watched);
  /// Gives the place that the middle of the picture is to show in a fight.
  Point getAveragePosition(const GameSprite& soldier) const;

  /// Whether enemies may draw the picture up and down as far as they like.
  bool m_bFreeHeight = false;

 private:
  Point watched_;
};
