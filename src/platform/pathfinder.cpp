/*
 * Searches a grid for a way between two cells, going on from the open cell whose cost so far plus
 * estimated rest is lowest. initData() sets the cell size and replaces the one grid that all
 * finder objects share, so the flag setters come after it; placeTarget() turns points into cells,
 * searches that grid and flattens the way into numbers. The searcher is a single object too,
 * reused for its memory, so two searches must never overlap.
 */
#include "platform/pathfinder.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>

#include "core/error.h"
#include "platform/json.h"

namespace {
constexpr int mostExpansions = 500;
constexpr int mostCells = 16'000'000;
// Straight steps come first. The order matters: of equal totals the node found last wins, so
// another order can give another way.
constexpr GridCell around[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {-1, -1}, {1, -1}, {1, 1}, {-1, 1}};

/// One search. Its memory is kept for the next one.
class Search {
 public:
  std::vector<GridCell> run(const WalkGrid& grid, GridCell start, GridCell target) {
    grid_ = &grid;
    target_ = target;
    reached_ = walledIn_ = false;
    nodes_.clear();
    open_.clear();
    expanded_.clear();
    // One more row and column on each side: a start may lie on the grid's edge.
    if (start.row < 0 || start.col < 0 || start.row > grid.rows || start.col > grid.columns) return {};
    places_.resize(std::max(places_.size(), static_cast<size_t>(grid.rows + 1) * (grid.columns + 1)));
    // Stamps of earlier searches no longer match, so places_ needs no clearing, even if a new
    // width has changed the cells' indexes. Untouched places hold 0, which is never current here.
    ++search_;

    add(start, -1, 0, 0);
    while (expanded_.size() < mostExpansions && !open_.empty() && !reached_ && !walledIn_) expand(takeBest());
    // Without the target, path() reads the last two expanded nodes, so two must exist. With it one
    // is enough: a target beside the start gives 1 + 1 = 2.
    return walledIn_ || expanded_.size() + reached_ < 2 ? std::vector<GridCell>() : path();
  }

 private:
  struct Node {
    GridCell cell;
    int parent;
    double cost, estimate;
    bool expanded;
  };
  /// The node of a cell, if the running search has reached it.
  struct Place {
    uint32_t search = 0;
    int node = 0;
  };
  struct Candidate {
    double total;
    int node;
    /// Lowest total first; of equal ones the node found last.
    bool operator<(const Candidate& o) const { return total != o.total ? total > o.total : node < o.node; }
  };

  Place& place(GridCell cell) {
    return places_[static_cast<size_t>(cell.row) * (grid_->columns + 1) + cell.col];
  }
  Node& node(int index) { return nodes_[static_cast<size_t>(index)]; }

  bool enterable(GridCell cell) const {
    return cell.row >= 1 && cell.col >= 1 && cell.row < grid_->rows && cell.col < grid_->columns &&
           !grid_->closed(cell.row, cell.col);
  }

  void add(GridCell cell, int parent, double cost, double estimate) {
    int index = static_cast<int>(nodes_.size());
    nodes_.push_back({cell, parent, cost, estimate, false});
    place(cell) = {search_, index};
    push({cost + estimate, index});
  }

  void push(Candidate candidate) {
    open_.push_back(candidate);
    std::push_heap(open_.begin(), open_.end());
  }

  /// A node whose cost fell stands in the heap more than once; the cheapest entry comes first.
  int takeBest() {
    std::pop_heap(open_.begin(), open_.end());
    int best = open_.back().node;
    open_.pop_back();
    while (!open_.empty() && node(open_.front().node).expanded) {
      std::pop_heap(open_.begin(), open_.end());
      open_.pop_back();
    }
    return best;
  }

  void expand(int current) {
    node(current).expanded = true;
    expanded_.push_back(current);
    int closed = 0;
    for (GridCell step : around) {
      // Looked up by index on each round, because visit() may add a node and so move all nodes in
      // memory.
      GridCell cell = node(current).cell;
      cell.row += step.row;
      cell.col += step.col;
      if (enterable(cell))
        visit(cell, current, step.row && step.col ? 1.4 : 1);
      else
        walledIn_ = ++closed == static_cast<int>(std::size(around));
      // Going on would lose the result, as the next new cell sets reached_ back to false.
      if (reached_) return;
    }
  }

  void visit(GridCell cell, int from, double step) {
    double cost = node(from).cost + step;
    Place at = place(cell);
    if (at.search != search_) {
      reached_ = cell == target_;
      // For a target 3 rows and 3 columns away the estimate is 6, though three diagonal steps cost
      // 4.2. That pulls the search towards the target, but the way found isn't sure to be the
      // cheapest.
      if (!reached_)
        add(cell, from, cost, std::abs(cell.col - target_.col) + std::abs(cell.row - target_.row));
    } else if (Node& known = node(at.node); !known.expanded && cost < known.cost) {
      known.cost = cost;
      known.parent = from;
      push({cost + known.estimate, at.node});
    }
  }

  // Collects from the end back to the start, whose parent is -1, then reverses. A reached target
  // has no node and is put in by hand; otherwise the cell expanded second to last takes its place.
  std::vector<GridCell> path() {
    std::vector<GridCell> result;
    result.push_back(reached_ ? target_ : node(expanded_[expanded_.size() - 2]).cell);
    for (int at = expanded_.back(); at >= 0; at = node(at).parent) result.push_back(node(at).cell);
    std::reverse(result.begin(), result.end());
    return result;
  }

  const WalkGrid* grid_ = nullptr;
  GridCell target_;
  bool reached_ = false, walledIn_ = false;
  uint32_t search_ = 0;
  std::vector<Place> places_;
  std::vector<Node> nodes_;
  std::vector<Candidate> open_;
  std::vector<int> expanded_;
};

/// The finder's own copy of the map's cells.
struct Grid {
  struct Cell {
    int8_t type = 0;
    // Kept apart from the type, so that neither setter undoes the other; one half block is enough
    // to close a cell.
    int16_t halfBlocks = 0;
  };
  Size cell{1, 1};
  int rows = 0, columns = 0;
  std::vector<Cell> cells;

  /// Null outside the grid; blocks at the map's edge reach there.
  Cell* at(int row, int col) {
    bool inside = row >= 1 && col >= 1 && row <= rows && col <= columns;
    return inside ? &cells[static_cast<size_t>(row - 1) * columns + col - 1] : nullptr;
  }
};
Grid ownGrid;

constexpr int barrier = 1, halfBarrier = 5;

// Doesn't test for null, so it may be asked only about cells of the grid; enterable() checks the
// range first.
bool isClosed(int row, int col) {
  const Grid::Cell& cell = *ownGrid.at(row, col);
  return cell.type == barrier || cell.type == halfBarrier || cell.halfBlocks >= 1;
}

// Casting NaN or a number beyond int's range is undefined. The limit also leaves room for the + 1
// in cellAt().
int clampToInt(double value) {
  constexpr double largest = 1e9;
  return std::isnan(value) ? 0 : static_cast<int>(std::clamp(value, -largest, largest));
}
}  // namespace

std::vector<GridCell> findPath(const WalkGrid& grid, GridCell start, GridCell target) {
  static Search search;
  return search.run(grid, start, target);
}

// With cells of 50 by 50, x 120 and y 40 give row 1, column 3. Thanks to floor(), x -10 falls into
// column 0 and not into column 1.
GridCell cellAt(Point point, Size cell) {
  return {clampToInt(std::floor(point.y / cell.h)) + 1, clampToInt(std::floor(point.x / cell.w)) + 1};
}

std::vector<int> BattlePoktaUtilFindingPath::placeTarget(double startX, double startY, double targetX,
                                                         double targetY) {
  static const auto closed = isClosed;
  GridCell start = cellAt({startX, startY}, ownGrid.cell), target = cellAt({targetX, targetY}, ownGrid.cell);
  std::vector<int> result;
  for (GridCell cell : findPath({ownGrid.rows, ownGrid.columns, closed}, start, target))
    result.insert(result.end(), {cell.row, cell.col});
  return result;
}

void BattlePoktaUtilFindingPath::initData(double cellWidth, double cellHeight, int rows, int columns,
                                          std::string_view rectCollect) {
  check(cellWidth > 0 && cellHeight > 0 && rows >= 0 && columns >= 0 &&
            static_cast<int64_t>(rows) * columns <= mostCells,
        "path finder: wrong size of the grid");
  ownGrid = {
      {cellWidth, cellHeight}, rows, columns, std::vector<Grid::Cell>(static_cast<size_t>(rows) * columns)};
  Value cells = parseJson(rectCollect);
  const Table& list = cells.table();
  if (list[1].isTable()) {
    for (auto [key, cell] : list)
      setGameMapFlag(cell["row"].integer(), cell["col"].integer(), cell["flag"].integerOr(0));
  } else {
    // An incomplete triple at the end is ignored: of 7 entries, only the triples from 1 and 4 are
    // read.
    for (int i = 1; i + 2 <= list.length(); i += 3)
      setGameMapFlag(list[i + 1].integer(), list[i + 2].integer(), list[i].integer());
  }
}

void BattlePoktaUtilFindingPath::setGameMapFlag(int row, int col, int type) {
  if (auto* cell = ownGrid.at(row, col)) cell->type = static_cast<int8_t>(std::clamp(type, 0, 127));
}

// Negative counts become 0, so -1 opens the cell again unless its type closes it.
void BattlePoktaUtilFindingPath::setGameMapFlag2(int row, int col, int count) {
  if (auto* cell = ownGrid.at(row, col)) cell->halfBlocks = static_cast<int16_t>(std::clamp(count, 0, 32767));
}
