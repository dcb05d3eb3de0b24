// The ground on which a town's people walk. Towns keep it until they are run by the sprites of battles.
#pragma once

#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"

class TownMap {
 public:
  TownMap(const Table& sceneFile, const std::string& fileName, HXUIElement& container)
      : map_(SceneFile::read(sceneFile, fileName), container) {}

  Size size() const { return map_.getMapSize(); }
  HXUIElement& objects() const { return map_.getObjLayer(); }
  bool isOpen(Point place) const { return map_.IsInMap(place) && !map_.tileAt(place).blocks(); }
  /// Step by step around the walls, the target last. A target that can't be reached is walked towards.
  std::vector<Point> findWay(Point from, Point to);
  void lookAt(Point place);

 private:
  GameMap map_;
  Camera camera_{map_};
};
