/*
 * Checks the path finder on small drawn maps and then against a slow, plain version of the same
 * search on a large changing one. Both must return identical cells, not just equally long paths,
 * so the plain search also copies the order of neighbours, the choice among ties and the limit on
 * visited cells.
 */
#include "Battle/World/PathFinder.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "core/random.h"
#include "tests/support/plan.h"

namespace {
using Path = std::vector<GridCell>;

// Cells are counted from 1, row first, and row 1 is the last string of the plan.
Path pathOn(const std::vector<std::string>& plan, GridCell start, GridCell target) {
  WalkGrid grid(planned(plan));
  return PoktaUtilFindingPath(grid).placeTarget(grid.centreOf(start), grid.centreOf(target));
}

/// The same search on plain lists, without heap or marks.
Path plainSearch(const WalkGrid& grid, GridCell start, GridCell target) {
  struct Node {
    GridCell cell;
    int parent;
    double g, h;
  };
  std::vector<Node> open{{start, -1, 0, 0}}, closed;
  Path path;
  while (path.empty() && !open.empty() && closed.size() < 500) {
    // Searching backwards makes the cell opened last win among equal sums. Another choice would
    // give a different, equally cheap path.
    auto best = std::ranges::min_element(open.rbegin(), open.rend(), {}, [](Node& n) { return n.g + n.h; });
    const Node at = closed.emplace_back(*best);
    open.erase(best.base() - 1);
    int walls = 0;
    for (auto [up, right] : Path{{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {-1, -1}, {1, -1}, {1, 1}, {-1, 1}}) {
      GridCell to{at.cell.row + up, at.cell.col + right};
      if (!grid.holds(to) || grid.isBlock(to) ||
          (grid.isBlock({to.row, at.cell.col}) && grid.isBlock({at.cell.row, to.col}))) {
        if (++walls == 8) return {};
      } else if (std::ranges::count(closed, to, &Node::cell) == 0) {
        // The estimate counts rows plus columns, so a diagonal step that costs 1.4 is estimated at
        // 2. Paths need not be the shortest, and the figures must match the finder's.
        Node next{to, int(closed.size()) - 1, at.g + (up && right ? 1.4 : 1),
                  double(std::abs(to.row - target.row) + std::abs(to.col - target.col))};
        auto known = std::ranges::find(open, to, &Node::cell);
        if (to == target) path = {target};
        if (known == open.end())
          open.push_back(next);
        else if (next.g < known->g)
          *known = next;
      }
    }
  }
  // Without a way, the path leads to the cell closed last and then names the one closed before it.
  // There are at least two, since a start with eight closed sides has already returned.
  if (path.empty()) path = {closed[closed.size() - 2].cell};
  for (int at = int(closed.size()) - 1; at >= 0; at = closed[at].parent)
    path.insert(path.begin(), closed[at].cell);
  return path;
}
}  // namespace

TEST(PathFinder, GoesAroundWallsAndHalfWallsButNotBetweenTheirCorners) {
  EXPECT_EQ(pathOn({"...", "..."}, {1, 1}, {1, 2}), (Path{{1, 1}, {1, 2}}));
  // A diagonal step past one blocked corner is allowed; with both corners blocked, as in the next
  // case, it is not.
  EXPECT_EQ(pathOn({"....", "....", ".=.."}, {1, 1}, {1, 3}), (Path{{1, 1}, {2, 2}, {1, 3}}));
  EXPECT_EQ(pathOn({"...", "#..", ".#."}, {1, 1}, {2, 2}), Path{});
  EXPECT_EQ(pathOn({"...", "..."}, {1, 9}, {1, 1}), Path{});
}

TEST(PathFinder, LeadsAlsoFromAndToWhereTheMapsEdgeStopsASoldier) {
  const WalkGrid grid(planned({"....", "....", "...."}));
  for (const auto& [edge, cell] : std::initializer_list<std::pair<Point, GridCell>>{
           {{160, 20}, {1, 4}}, {{160, 120}, {3, 4}}, {{20, 120}, {3, 1}}}) {
    PoktaUtilFindingPath finder(grid);
    const Path away = finder.placeTarget(edge, {60, 60}), back = finder.placeTarget({60, 60}, edge);
    ASSERT_FALSE(away.empty() || back.empty());
    EXPECT_EQ(away.front(), cell);
    EXPECT_EQ(back.back(), cell);
    EXPECT_EQ(away.back(), back.front());
  }
}

TEST(PathFinder, AnUnreachableTargetGivesAWayToTheCellsReachedLast) {
  EXPECT_EQ(pathOn({"..#.."}, {1, 1}, {1, 4}), (Path{{1, 1}, {1, 2}, {1, 1}}));
}

TEST(PathFinder, AgreesWithThePlainSearchWhileTheMapChanges) {
  Random::seed(7);
  WalkGrid grid({.size = {1600, 1000}});
  // One finder serves all rounds, so neither marks of an earlier search nor an outdated view of
  // the grid may show.
  PoktaUtilFindingPath finder(grid);
  auto anyCell = [&] { return GridCell{Random::whole(1, grid.rows()), Random::whole(1, grid.columns())}; };
  for (int round = 0; round < 120; ++round) {
    Point block = grid.centreOf(anyCell());
    grid.createObjectHalfBlock({block.x, block.y, 0, 80});
    GridCell start = anyCell(), target = anyCell();
    ASSERT_EQ(finder.placeTarget(grid.centreOf(start), grid.centreOf(target)),
              plainSearch(grid, start, target))
        << round;
  }
}
