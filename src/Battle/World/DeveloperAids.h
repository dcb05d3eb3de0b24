// What the developers' switches add to a map. The game calls each only under its switch.
#pragma once

#include <span>

class GameMap;
struct GridCell;

namespace DeveloperAids {
/// Marks the walls and shadows of the walk grid, in a layer of the map named "conDebugInfLayer".
void markWalkGrid(const GameMap& map, bool visible);
/// Marks the cells of a path in place of the last one, in a layer named "conDebugPath".
void drawPath(const GameMap& map, std::span<const GridCell> path);
/// Puts 13 monsters and an oil drum on the map, and makes the battle wait for 100 monsters.
void createTestMonster();
}  // namespace DeveloperAids
