/*
 * Turns the finder's cells into points to walk to, and points the town's camera.
 */
#include "Battle/Town/TownMap.h"

std::vector<Point> TownMap::findWay(Point from, Point to) {
  std::vector<Point> way;
  for (GridCell cell : map_.finder.placeTarget(from, to)) way.push_back(map_.centreOf(cell));
  if (!way.empty()) way.erase(way.begin());  // he stands on it
  // An open target replaces its cell's centre, so he stops exactly there.
  if (isOpen(to)) {
    if (!way.empty()) way.pop_back();
    way.push_back(to);
  }
  return way;
}

void TownMap::lookAt(Point place) {
  camera_.lookAt(place, {0.5, 0.4});
  camera_.update();
}
