// Finds what the player's side can hit near a place, without walking all sprites. Its answers are candidates:
// the exact test is the caller's.
#pragma once

#include <vector>

#include "Battle/World/GridRange.h"
#include "platform/ui/units.h"

class GameSprite;

class GridManager {
 public:
  explicit GridManager(Size map);

  /// Registers an active sprite that has a collision box and can be hit, or brings its cells up to date.
  void addSpriteToGridTable(GameSprite& sprite);
  /// Removes a sprite, whatever has become of it meanwhile. Every sprite must be removed before it is freed.
  void removeSpriteFromGridTable(GameSprite& sprite);

  /// Fills the list with the sprites whose cells meet the cells between two opposite corners: each once, rows
  /// from the bottom, columns from the left. Use the same list again, and nothing is allocated.
  void getObjInRect(Point corner, Point opposite, std::vector<GameSprite*>& found) const;
  void getObjInRect(Rect box, std::vector<GameSprite*>& found) const {
    getObjInRect({box.x, box.y}, {box.x + box.w, box.y + box.h}, found);
  }

 private:
  /// A sprite's entry in one of its cells.
  struct Entry {
    GameSprite* sprite;
    int cell, before, after;
    /// The sprite's next entry, or the next unused one.
    int sibling;
    bool inLowestRow, inLeftmostColumn;
  };
  GridRange rangeOf(Point corner, Point opposite) const;
  int link(Entry entry);

  int rows_, columns_;
  std::vector<int> firstOfCell_;
  std::vector<Entry> entries_;
  int unused_ = -1;
};
