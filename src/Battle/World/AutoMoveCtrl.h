// Walks a sprite around walls, from the centre of one cell to the next.
#pragma once

#include <optional>

#include "Battle/World/WalkGrid.h"
#include "core/ref.h"

class GameSprite;

class AutoMoveCtrl : public Shared {
 public:
  explicit AutoMoveCtrl(GameSprite& sprite) : sprite_(sprite) {}

  /// Plans a way to the target and sets out. When the sprite is walled in, it gives false and forgets the old
  /// way, too. For `thorough` see PathFinder.h.
  bool findPath(Point target, bool thorough = false);
  /// Sends the sprite to the next cell. Gives false when none is left.
  bool setAutoMoveTarget();
  /// Tells whether a path is being walked, also on the way to its last cell.
  bool hasPath() const { return !path_.empty(); }
  /// Gives the centre of the last cell; none without a path.
  std::optional<Point> goal() const;
  /// Forgets the path. The sprite still walks on to the cell that it is heading for.
  void _resetFindPathTableAndCount() { path_.clear(); }

 private:
  GameSprite& sprite_;
  Pool::Vector<GridCell> path_;
  size_t next_ = 0;
};
