// Finds mistakes in the hand-written files of data/tables, data/levels and data/server. Clients tolerate bad
// data, so without this a misspelt name would only show as a monster that never comes.
#pragma once

#include <map>
#include <string>
#include <vector>

namespace ContentCheck {
/// Texts by their path below data/.
using Files = std::map<std::string, std::string>;
Files readFiles();

/// Gives a line for each mistake: "data/tables/guns.json, row 3: unknown member shootSped". A row is named
/// by its id, or else by its place: "#3".
std::vector<std::string> mistakesIn(const Files& files);
/// Raises a script error that lists all mistakes in the game's files, if there are any.
void requireSoundFiles();
}  // namespace ContentCheck
