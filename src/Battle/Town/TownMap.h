// The ground on which a town's people walk: pictures, walls, ways and the part of it all that shows. Towns
// keep it until they are run by the map of battles.
#pragma once

#include <string>
#include <vector>

#include "platform/element.h"
#include "platform/pathfinder.h"

class TownMap {
 public:
  /// Builds the map of a scene file inside the container. The name gives the folder of its pictures.
  TownMap(const Table& sceneFile, const std::string& fileName, HXUIElement& container);
  TownMap(const TownMap&) = delete;

  Size size() const { return size_; }
  /// Layer of everybody who walks, and of what they walk behind.
  HXUIElement& objects() const { return *objects_; }
  bool isOpen(Point place) const;
  /// Step by step around the walls, the target last. A target that can't be reached is walked towards.
  std::vector<Point> findWay(Point from, Point to) const;
  /// Moves the view over the map. The place shows in the middle, a little below its centre.
  void lookAt(Point place);

 private:
  void addLayer(const Value& items, const std::string& folder);
  void readWalls(const Table& sceneFile);
  bool isWall(int row, int col) const;

  Size size_;
  Size cell_;
  WalkGrid grid_;
  std::vector<bool> walls_;
  Ref<HXUIElement> container_, objects_;
};
