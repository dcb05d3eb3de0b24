// Includes point down the order of folders that docs/architecture.md gives.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>

#include "platform/io/files.h"

namespace {
namespace fs = std::filesystem;

/// A folder may include itself and those of lower ranks.
const std::map<std::string, int> ranks = {{"core", 0},       {"platform", 1}, {"Records", 2},  {"Global", 3},
                                          {"ClientData", 4}, {"SDK", 5},      {"Protocol", 6}, {"Battle", 7},
                                          {"UI", 8},         {"Scenes", 9},   {"server", 10},  {"app", 11}};

/// Files that hand what the server says to the running world, and so include the battle.
const std::set<std::string> exceptions = {"MapCache.cpp", "ProtocolProcessorMAP.cpp", "TownPresence.cpp"};

fs::path sources() { return fs::canonical(fs::path(KEngine::getPackagePath()) / "../src"); }

std::vector<std::string> includesOf(const fs::path& file) {
  constexpr std::string_view include = "#include \"";
  std::vector<std::string> names;
  std::ifstream text(file);
  for (std::string line; std::getline(text, line);)
    if (line.starts_with(include))
      names.push_back(line.substr(include.size(), line.find('"', include.size()) - include.size()));
  return names;
}

int rankOf(const fs::path& name) { return ranks.at(name.begin()->string()); }

TEST(Includes, PointDownTheOrderOfFolders) {
  std::set<std::string> pointUp;
  for (const auto& entry : fs::recursive_directory_iterator(sources()))
    for (const std::string& name : includesOf(entry.path()))
      if (rankOf(name) > rankOf(fs::relative(entry.path(), sources())))
        pointUp.insert(entry.path().filename());
  EXPECT_EQ(pointUp, exceptions);
}

TEST(Includes, NoTwoHeadersShareAName) {
  std::set<std::string> names;
  for (const char* folder : {".", "../server"})
    for (const auto& entry : fs::recursive_directory_iterator(sources() / folder)) {
      if (entry.path().extension() != ".h") continue;
      std::string name = entry.path().filename();
      for (char& c : name) c = static_cast<char>(std::tolower(c));
      EXPECT_TRUE(names.insert(name).second) << entry.path();
    }
}
}  // namespace
