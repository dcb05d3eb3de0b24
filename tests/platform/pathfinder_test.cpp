/*
 * Checks the path search in two forms: findPath() on small maps drawn as text, and
 * BattlePoktaUtilFindingPath on a grid that is loaded from JSON and changed through static
 * functions. Drawing turns text into the grid, start and target that the search needs. Cells count
 * from 1 in both forms.
 */
#include "platform/pathfinder.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {
/// A map drawn with the top row first: "S" start, "T" target, "#" closed. One more row and column, never
/// entered, follow above and to the right. Gives the path as the cells' letters in a drawing of its own.
struct Drawing {
  // Reverses the lines, so the last one drawn is row 1 and rows grow upwards.
  explicit Drawing(std::vector<std::string> lines) : rows(lines.rbegin(), lines.rend()) {
    for (int row = 1; row <= height(); ++row)
      for (int col = 1; col <= width(); ++col) {
        if (at(row, col) == 'S') start = {row, col};
        if (at(row, col) == 'T') target = {row, col};
      }
  }
  char at(int row, int col) const { return rows[static_cast<size_t>(row - 1)][static_cast<size_t>(col - 1)]; }
  int height() const { return static_cast<int>(rows.size()); }
  int width() const { return static_cast<int>(rows[0].size()); }
  std::vector<GridCell> path() const {
    // at() checks no bounds, so it relies on the search asking only for cells inside the drawing,
    // never for the added row or column.
    return findPath({height() + 1, width() + 1, [this](int row, int col) { return at(row, col) == '#'; }},
                    start, target);
  }
  std::vector<std::string> rows;
  GridCell start, target;
};
using Path = std::vector<GridCell>;
}  // namespace

TEST(PathFinder, FindsTheWayAroundWallsAndThroughCorners) {
  EXPECT_EQ(Drawing({"ST"}).path(), (Path{{1, 1}, {1, 2}}));
  EXPECT_EQ(Drawing({"T", ".", "S"}).path(), (Path{{1, 1}, {2, 1}, {3, 1}}));
  EXPECT_EQ(Drawing({"#T", "S#"}).path(), (Path{{1, 1}, {2, 2}}));
  Drawing wall({"......", ".####.", ".S.#T.", ".####.", "......"});
  Path path = wall.path();
  ASSERT_FALSE(path.empty());
  EXPECT_EQ(path.front(), wall.start);
  EXPECT_EQ(path.back(), wall.target);
  for (size_t i = 1; i < path.size(); ++i) {
    EXPECT_LE(std::abs(path[i].row - path[i - 1].row), 1);
    EXPECT_LE(std::abs(path[i].col - path[i - 1].col), 1);
    EXPECT_NE(wall.at(path[i].row, path[i].col), '#');
  }
}

TEST(PathFinder, AWalledInStartHasNoWay) {
  EXPECT_TRUE(Drawing({"##T", "S#."}).path().empty());
  Drawing outside({"..."});
  outside.start = {1, 9};
  EXPECT_TRUE(outside.path().empty());
}

TEST(PathFinder, AnUnreachableTargetGivesAWayTowardsTheCellsReachedLast) {
  Drawing shut({"S.#T"});
  EXPECT_EQ(shut.path(), (Path{{1, 1}, {1, 2}, {1, 1}}));
  Drawing wide(std::vector<std::string>(60, std::string(60, '.')));
  wide.start = {30, 30};
  // Row 61 is the added one that is never entered, so the target is out of reach though no wall
  // stands in the way.
  wide.target = {61, 30};
  EXPECT_GT(wide.path().size(), 2u);  // 500 steps, then it gives up
}

TEST(PathFinder, KeepsItsOwnGridWhichTheMapUpdates) {
  using Finder = BattlePoktaUtilFindingPath;
  // Threes of flag, row and column: 1 at (1,2) and 3 at (2,2), the same as the objects below.
  const char* packed = "[1,1,2, 3,2,2]";
  const char* objects = R"([{"row":1,"col":2,"flag":1},{"row":2,"col":2,"flag":3}])";
  for (const char* text : {packed, objects}) {
    Finder::initData(32, 32, 4, 4, text);
    auto finder = Finder::create();
    // With cells of 32, x = 70 lies in column 3. The result lists row and column in turn: (1,1),
    // (2,2), (1,3), around the closed (1,2).
    EXPECT_EQ(finder->placeTarget(10, 10, 70, 10), (std::vector<int>{1, 1, 2, 2, 1, 3}));
    Finder::setGameMapFlag2(2, 2, 1);
    EXPECT_EQ(finder->placeTarget(10, 10, 70, 10), (std::vector<int>{1, 1, 2, 1, 3, 2, 2, 3, 1, 3}));
    Finder::setGameMapFlag2(2, 2, -1);
    Finder::setGameMapFlag(0, 0, 1);
    Finder::setGameMapFlag(9, 9, 1);
    // Cells 0 and 9 lie outside the 4 by 4 grid and change nothing, and -1 has opened (2,2) again,
    // so the path has three cells as before.
    EXPECT_EQ(finder->placeTarget(10, 10, 70, 10).size(), 6u);
    EXPECT_TRUE(finder->placeTarget(-1e300, 10, 70, 10).empty());
  }
}
