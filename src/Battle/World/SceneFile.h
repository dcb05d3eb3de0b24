// The file that describes the map of a town or a battle, read once. See docs/formats.md.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "Battle/BattleDefine.h"
#include "core/value.h"
#include "platform/ui/units.h"

struct SpriteFlags {
  bool bAlwaysActive = true, bCantBeActive = false, bVisible = true;
};

/// Where and how a sprite is placed. What is absent leaves the sprite as it is.
struct BaseInf {
  int actorId = 0;
  std::optional<Point> position{};
  double order = 0, rotation = 0, scaleX = 1, scaleY = 1;
  std::optional<SpriteFlags> flag{};
  /// Relative to the position.
  std::optional<Rect> activeBox{};
};

/// A sprite that the file puts on the map.
struct Placement {
  int templateId = 0;
  BaseInf baseInf{};
  /// What this one has other than its template's row, and the parameters of its class. Never null.
  Ref<Table> templateInf = table(), exparam = table();
};

/// A picture or an animation that only adorns.
struct SceneItem {
  SceneItemType type = TYPE_IMAGE;
  /// The file's name, with its folder unless the picture lies in its layer's pack.
  std::string name;
  Point position, scale{1, 1};
  double rotation = 0;
  int order = 0;
};

struct SceneLayer {
  /// The texture that holds all its pictures; empty when each is a file.
  std::string pack{};
  std::vector<SceneItem> items{};
  /// The width over which a scroll layer slides; without one it doesn't.
  std::optional<double> width{};
};

struct SceneFile {
  struct Cell {
    GridType flag;
    int row, col;
  };
  /// The numbers by which scene effects name a layer.
  enum Layer { SCROLL_1 = 1, SCROLL_2, TILES, ITEMS_1, ITEMS_2, OBJECTS, FRONT };
  static constexpr int ROLE_TEMPLATE = 1, PORTAL_TEMPLATE = 50, DODGE_POINT_TEMPLATE = 203;

  /// Reads a scene file. A malformed or oversized one is a script error. Its name gives the folder of its
  /// pictures.
  static SceneFile read(const Table& file, std::string_view fileName = {});
  /// Finds the first placement of a template, or gives null.
  const Placement* find(int templateId) const;

  Size size;
  /// The edge of a cell of the walk grid.
  double rectSize = 40;
  /// The cells that aren't plain floor.
  std::vector<Cell> cells{};
  /// The layers by Layer. A map has those that are set, and always one for its objects.
  std::array<std::optional<SceneLayer>, FRONT + 1> layers{};
  std::vector<Placement> placements{};
  /// How many monsters its spawn points bring forth in all.
  int enemyNum = 0;
  /// Pictures to load beforehand.
  std::vector<std::string> sceneData{};
};
