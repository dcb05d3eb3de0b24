/*
 * Sorts the sprites that can be hit into square cells, so that a search walks only the cells near
 * a place. Each cell heads a doubly linked list of entries, and all entries lie in one vector and
 * refer to each other by index, which stays good when the vector grows. A second chain joins the
 * entries of one sprite, so it can be removed without a search. Freed entries are chained for
 * reuse.
 */
#include "Battle/World/GridManager.h"

#include <algorithm>
#include <cmath>

#include "Battle/Sprite/GameSprite.h"

namespace {
constexpr double cellSize = 64;
constexpr int none = -1;

/// Line k reaches from above 64 (k - 1) up to 64 k. The outermost lines also hold all that is beyond the map.
int lineOf(double at, int count) {
  return at > 0 ? static_cast<int>(std::min(std::ceil(at / cellSize), count - 1.0)) : 0;
}

int linesFor(double length) { return static_cast<int>(std::ceil(length / cellSize)) + 2; }

bool takesPart(const GameSprite& sprite) {
  const bool isTarget = sprite.m_nCamp == CAMP_MONSTER || sprite.m_nCamp == CAMP_ATTACKABLE_ITEM ||
                        sprite.m_nCamp == CAMP_PVP_PLAYER || sprite.m_bCanBeAttack;
  return isTarget && sprite.m_bIsActive && sprite.m_colSize != Size{};
}
}  // namespace

GridManager::GridManager(Size map)
    : rows_(linesFor(map.h)),
      columns_(linesFor(map.w)),
      firstOfCell_(static_cast<size_t>(rows_) * columns_, none) {}

GridRange GridManager::rangeOf(Point a, Point b) const {
  return {lineOf(std::min(a.y, b.y), rows_), lineOf(std::max(a.y, b.y), rows_),
          lineOf(std::min(a.x, b.x), columns_), lineOf(std::max(a.x, b.x), columns_)};
}

void GridManager::addSpriteToGridTable(GameSprite& sprite) {
  // A sprite that no longer takes part keeps its entries until removeSpriteFromGridTable() is
  // called.
  if (!takesPart(sprite)) return;
  const Rect box = sprite.colRect();
  GridRange range = rangeOf({box.x, box.y}, {box.x + box.w, box.y + box.h});
  const GridRange& old = sprite.m_gridRange;
  // A move within the same cells costs nothing more. An unregistered sprite has rowTop -1, which
  // no real range has, so it always goes on.
  if (old.rowBottom == range.rowBottom && old.rowTop == range.rowTop && old.colLeft == range.colLeft &&
      old.colRight == range.colRight)
    return;
  removeSpriteFromGridTable(sprite);
  for (int row = range.rowBottom; row <= range.rowTop; ++row)
    for (int col = range.colLeft; col <= range.colRight; ++col) {
      const int cell = row * columns_ + col;
      range.entry = link({&sprite, cell, none, firstOfCell_[cell], range.entry, row == range.rowBottom,
                          col == range.colLeft});
    }
  sprite.m_gridRange = range;
}

/// Puts the entry first in its cell and gives its place.
int GridManager::link(Entry entry) {
  int place = unused_;
  if (place == none) {
    place = static_cast<int>(entries_.size());
    entries_.push_back(entry);
  } else {
    unused_ = entries_[place].sibling;
    entries_[place] = entry;
  }
  if (entry.after != none) entries_[entry.after].before = place;
  return firstOfCell_[entry.cell] = place;
}

void GridManager::removeSpriteFromGridTable(GameSprite& sprite) {
  for (int place = sprite.m_gridRange.entry; place != none;) {
    Entry& entry = entries_[place];
    (entry.before == none ? firstOfCell_[entry.cell] : entries_[entry.before].after) = entry.after;
    if (entry.after != none) entries_[entry.after].before = entry.before;
    // The next entry must be read first, because sibling is then reused for the chain of unused
    // entries.
    const int next = entry.sibling;
    entry.sibling = unused_;
    unused_ = place;
    place = next;
  }
  // The empty range makes a second removal harmless and lets the sprite be registered afresh.
  sprite.m_gridRange = {};
}

/// A sprite of several cells counts in the lowest and leftmost one that is asked for.
void GridManager::getObjInRect(Point corner, Point opposite, std::vector<GameSprite*>& found) const {
  found.clear();
  const GridRange range = rangeOf(corner, opposite);
  for (int row = range.rowBottom; row <= range.rowTop; ++row)
    for (int col = range.colLeft; col <= range.colRight; ++col)
      for (int place = firstOfCell_[row * columns_ + col]; place != none; place = entries_[place].after) {
        const Entry& entry = entries_[place];
        // A sprite in columns 3 and 4 counts in column 3 when 2 to 6 are searched, and in column 4
        // when the search starts there.
        if ((entry.inLowestRow || row == range.rowBottom) && (entry.inLeftmostColumn || col == range.colLeft))
          found.push_back(entry.sprite);
      }
}
