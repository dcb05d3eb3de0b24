#include "Battle/World/PathFinder.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

namespace {
/// The order decides between ways of one length.
constexpr GridCell around[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
constexpr int none = -1;
}  // namespace

const std::vector<GridCell>& PoktaUtilFindingPath::placeTarget(Point from, Point to, bool thorough) {
  const GridCell start = cellAt(from);
  target_ = cellAt(to);
  path_.clear();
  // A start just beside the grid still has neighbours on it.
  if (start.row < 0 || start.col < 0 || start.row > grid_.rows() || start.col > grid_.columns()) return path_;
  places_.resize(static_cast<size_t>(grid_.rows() + 1) * (grid_.columns() + 1));
  ++search_;
  open_.clear();
  nodes_.assign(1, {start, none, 0, 0});
  placeOf(start) = {search_, 0};
  offer(0);

  int last = none, lastButOne = none;
  for (size_t count = 0; (thorough || count < FIND_COUNT_BREAK) && path_.empty(); ++count) {
    int best = takeBest();
    if (best == none) break;
    lastButOne = std::exchange(last, best);
    if (!expand(best)) return path_;
  }
  if (path_.empty() && thorough)
    last = nearestNode();
  else if (path_.empty() && lastButOne != none)
    path_.push_back(nodes_[lastButOne].cell);
  for (int at = last; at != none; at = nodes_[at].parent) path_.push_back(nodes_[at].cell);
  std::reverse(path_.begin(), path_.end());
  return path_;
}

/// Who stands on the map's upper or right edge is one line beyond the grid, and belongs to the last one.
GridCell PoktaUtilFindingPath::cellAt(Point place) const {
  GridCell cell = grid_.PointToRowCol(place);
  cell.row -= cell.row == grid_.rows() + 1;
  cell.col -= cell.col == grid_.columns() + 1;
  return cell;
}

PoktaUtilFindingPath::Place& PoktaUtilFindingPath::placeOf(GridCell cell) {
  return places_[static_cast<size_t>(cell.row) * (grid_.columns() + 1) + cell.col];
}

bool PoktaUtilFindingPath::canStep(GridCell from, GridCell to) const {
  if (!grid_.holds(to) || grid_.isBlock(to)) return false;
  // Nobody gets through between two walls that touch at a corner. A straight step has its own cell among
  // them.
  return !grid_.isBlock({from.row, to.col}) || !grid_.isBlock({to.row, from.col});
}

void PoktaUtilFindingPath::offer(int node) {
  open_.push_back({nodes_[node].g + nodes_[node].h, node});
  std::push_heap(open_.begin(), open_.end());
}

/// A node whose cost fell stands in the heap more than once; its cheapest entry comes first.
int PoktaUtilFindingPath::takeBest() {
  while (!open_.empty()) {
    std::pop_heap(open_.begin(), open_.end());
    int best = open_.back().node;
    open_.pop_back();
    if (!std::exchange(nodes_[best].expanded, true)) return best;
  }
  return none;
}

int PoktaUtilFindingPath::nearestNode() const {
  auto distance = [this](const Node& node) {
    return std::hypot(node.cell.row - target_.row, node.cell.col - target_.col);
  };
  return static_cast<int>(std::ranges::min_element(nodes_, {}, distance) - nodes_.begin());
}

/// False when the cell is walled in. The target, once it is a neighbour, begins the path.
bool PoktaUtilFindingPath::expand(int node) {
  const GridCell from = nodes_[node].cell;
  bool hasWayOut = false;
  for (GridCell step : around) {
    GridCell to{from.row + step.row, from.col + step.col};
    if (!canStep(from, to)) continue;
    hasWayOut = true;
    reach(to, node, nodes_[node].g + (step.row && step.col ? 1.4 : 1));
    if (!path_.empty()) break;
  }
  return hasWayOut;
}

void PoktaUtilFindingPath::reach(GridCell cell, int from, double g) {
  Place& place = placeOf(cell);
  if (place.search != search_) {
    if (cell == target_) return path_.push_back(cell);
    place = {search_, static_cast<int>(nodes_.size())};
    nodes_.push_back(
        {cell, from, g, double(std::abs(cell.col - target_.col) + std::abs(cell.row - target_.row))});
    offer(place.node);
  } else if (Node& known = nodes_[place.node]; !known.expanded && g < known.g) {
    known.g = g;
    known.parent = from;
    offer(place.node);
  }
}
