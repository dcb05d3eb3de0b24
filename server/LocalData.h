// The copies of the tables that ship with the game: a new player's first battle runs on them before anything
// was fetched. They are made from data/tables in the way of a device that has fetched everything.
#pragma once

#include <map>
#include <string>

#include "core/value.h"

namespace LocalData {
/// Makes the client take up the shipped tables as if the server had sent them.
void takeUp();
/// Gives the copies of the tables by type of save file. Takes up the tables and leaves their files in the
/// writable directory.
std::map<std::string, Value> make();
/// Stores the copies in that folder, as the game looks for them.
void write(const std::map<std::string, Value>& copies, const std::string& folder);
/// Makes the maps that no server sends: levels/shipped/Devil/pit.json becomes BattleSceneData/Devil/pit in
/// the folder.
void writeLevels(const std::string& folder);
}  // namespace LocalData
