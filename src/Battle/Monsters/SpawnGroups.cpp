/*
 * Keeps track of which spawn group is current and finished, and picks places to go from that,
 * relying on the map's ascending order of ids.
 */
#include "Battle/Monsters/SpawnGroups.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"

const SpawnGroup* SpawnGroups::advance() {
  // The current id changes within the loop, so finished main groups are passed over in one call:
  // with 1 and 3 finished, it goes from 1 to 5.
  for (const auto& [id, group] : all_)
    if (group.bMainConjure && id > current_ && hasFinished(current_)) current_ = id;
  const auto next = all_.find(current_);
  return next == all_.end() ? nullptr : &next->second;
}

int SpawnGroups::unfinished() const {
  return static_cast<int>(
      std::ranges::count_if(all_, [this](const auto& entry) { return !hasFinished(entry.first); }));
}

bool SpawnGroups::isLastMain(int id) const {
  const auto last =
      std::find_if(all_.rbegin(), all_.rend(), [](const auto& entry) { return entry.second.bMainConjure; });
  return last != all_.rend() && last->first == id;
}

std::optional<Point> SpawnGroups::randomPlace() const {
  if (all_.empty()) return {};
  return std::next(all_.begin(), Random::whole(0, int(all_.size()) - 1))->second.centre;
}

std::optional<Point> SpawnGroups::nextPlace(Point here) const {
  for (const auto& [id, group] : all_) {
    const Point way = group.centre - here;
    // Within 20 units on both axes counts as being there.
    const bool isThere = std::abs(way.x) < 20 && std::abs(way.y) < 20;
    if (id >= current_ && !isThere && !hasFinished(id)) return group.centre;
  }
  return {};
}
