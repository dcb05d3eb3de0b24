// The map of the running scene: its walk grid, and the layers in which everything on it is shown.
#pragma once

#include <array>
#include <optional>

#include "Battle/World/PathFinder.h"
#include "Battle/World/SceneFile.h"
#include "Battle/World/WalkGrid.h"
#include "platform/ui/element.h"

class GameMap : public WalkGrid {
 public:
  // In the object layer a sprite's order is the map's height less its y.
  static constexpr int Z_ORDER_DEAD_BLOOD = -10, Z_ORDER_DEAD_EFFECT = -9, Z_ORDER_DEAD_EFFECT_PAR = -8,
                       Z_ORDER_GROUND_EFFECT = 0, Z_ORDER_BLACK_HOLE = 1, Z_ORDER_HIT_EFFECT = 10300,
                       Z_ORDER_HIT_EFFECT_PAR = 10350, Z_ORDER_TARGET_EFFECT = 10400;
  // In the bullet layer; bullets of monsters and pets add their template id.
  static constexpr int Z_ORDER_BULLET_ROLE = 10100, Z_ORDER_BULLET_ENEMY = 10200, Z_ORDER_BULLET_PET = 10250;
  // In the root container.
  static constexpr int Z_ORDER_BLIND_MESK = 100000;

  /// How far the picture goes on beyond the map's sides.
  static constexpr double BESIDE_MAP = 40;

  /// Builds the layers inside the container.
  GameMap(const SceneFile& file, HXUIElement& container);
  GameMap(const GameMap&) = delete;

  /// Gives the element that holds the whole picture. Shaking and zooming act on it.
  HXUIElement& getMapContainer() const { return *container_; }
  /// Gives the element that holds all but the scroll layers, in the map's own coordinates.
  HXUIElement& getRootContainer() const { return *root_; }
  /// Gives the layer of the sprites, of what they walk behind, and of effects.
  HXUIElement& getObjLayer() const { return *layers_[SceneFile::OBJECTS]; }
  HXUIElement& getBulletLayer() const { return *bullets_; }
  /// Gives a layer by SceneFile::Layer; null when the map has none of that number.
  HXUIElement* getLayer(int layer) const;

  /// Zooms the picture; 0 is its normal size.
  void setRootConScale(double increment) { container_->setScale(1 + increment); }
  /// Moves the layers so that this point of the map is the view's lower left corner. The camera calls it.
  void showFrom(Point corner);

  PoktaUtilFindingPath finder{*this};

 private:
  struct Slide {
    HXUIElement* layer;
    double rate;
  };

  Ref<HXUIElement> container_, root_, bullets_;
  std::array<Ref<HXUIElement>, SceneFile::FRONT + 1> layers_;
  std::vector<Slide> slides_;
};
