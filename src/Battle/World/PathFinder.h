// Plans walks over the walk grid. One finder serves a whole map and keeps its memory from search to search.
#pragma once

#include <cstdint>
#include <vector>

#include "Battle/World/WalkGrid.h"

class PoktaUtilFindingPath {
 public:
  static constexpr size_t FIND_COUNT_BREAK = 500;

  explicit PoktaUtilFindingPath(const WalkGrid& grid) : grid_(grid) {}

  /// Finds the cells from start to target, in eight directions, but never between two walls that touch at a
  /// corner. A target that isn't reached within FIND_COUNT_BREAK steps of the search gives a way to the cells
  /// reached last, a start that is walled in gives none. The result holds until the next search. A thorough
  /// search takes as many steps as it needs, and leads as near as one gets to a target out of reach.
  const std::vector<GridCell>& placeTarget(Point start, Point target, bool thorough = false);

 private:
  struct Node {
    GridCell cell;
    int parent;
    double g, h;
    bool expanded = false;
  };
  /// The node of a cell, if the running search has reached it.
  struct Place {
    uint32_t search = 0;
    int node = 0;
  };
  struct Candidate {
    double f;
    int node;
    /// The lowest total first; of equal ones the node found last.
    bool operator<(const Candidate& o) const { return f != o.f ? f > o.f : node < o.node; }
  };

  GridCell cellAt(Point place) const;
  Place& placeOf(GridCell cell);
  bool canStep(GridCell from, GridCell to) const;
  void offer(int node);
  int takeBest();
  int nearestNode() const;
  bool expand(int node);
  void reach(GridCell cell, int from, double g);

  const WalkGrid& grid_;
  GridCell target_;
  uint32_t search_ = 0;
  std::vector<Place> places_;
  std::vector<Node> nodes_;
  std::vector<Candidate> open_;
  std::vector<GridCell> path_;
};
