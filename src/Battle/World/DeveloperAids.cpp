/*
 * Draws marks for the walk grid and for paths on the map, and fills a battle with test sprites.
 * Both kinds of marks go into a named layer that is made anew on each call, so old marks never
 * pile up. The test sprites go through the running world and have nothing to do with those layers.
 */
#include "Battle/World/DeveloperAids.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"

namespace {
/// An empty layer over the sprites, in place of an earlier one of that name.
HXUIElement& newLayer(const GameMap& map, std::string_view name) {
  constexpr int overSprites = 1000;
  if (HXUIElement* old = map.getRootContainer().getChildElement(name)) old->removeFromParentAndCleanup();
  // The root container holds the layer once this local reference is gone, so the result is good
  // until the layer is replaced.
  const Ref<HXUIElement> layer = HXUIElement::create();
  layer->setName(name);
  map.getRootContainer().addChild(layer, overSprites);
  return *layer;
}

/// Null for a kind of cell that isn't marked.
const char* markerOf(Tile tile) {
  switch (tile.flag) {
    case GRID_TYPE_BARRIER:
      return "debugImg/blockTile.png";
    case GRID_TYPE_SHADOW:
      return "debugImg/blockTileShadow.png";
    case GRID_TYPE_SHADOWBUFFER:
      return "debugImg/blockTileShadowBuf.png";
    case GRID_TYPE_HALFBARRIER:
      return "debugImg/blockTileBuffer.png";
    default:
      return nullptr;
  }
}
}  // namespace

void DeveloperAids::markWalkGrid(const GameMap& map, bool visible) {
  HXUIElement& layer = newLayer(map, "conDebugInfLayer");
  // Hidden marks are built all the same, and the layer can be shown later by its name.
  layer.setVisible(visible);
  // Rows and columns count from 1, so the last ones are rows() and columns() themselves.
  for (GridCell cell{1, 1}; cell.row <= map.rows(); ++cell.row)
    for (cell.col = 1; cell.col <= map.columns(); ++cell.col)
      if (const char* marker = markerOf(map.tile(cell))) Effects::addImage(layer, marker, map.centreOf(cell));
}

void DeveloperAids::drawPath(const GameMap& map, std::span<const GridCell> path) {
  HXUIElement& layer = newLayer(map, "conDebugPath");
  for (GridCell cell : path) Effects::addImage(layer, "image/blockTileShadow.png", map.centreOf(cell));
}

void DeveloperAids::createTestMonster() {
  constexpr int walker = 1001, oilDrum = 261;
  // The places form slanting rows of five: number 1 stands at (670, 920), number 5 at (500, 1000).
  for (int i = 1; i <= 13; ++i)
    world().sprites.createSprite(walker, {.at = {500.0 + i % 5 * 170, 900.0 + 20 * i}});
  world().sprites.createSprite(oilDrum, {.at = {720, 850}});
  world().battle->m_nAllEnemyCount = 100;
}
