// What fights knows no window: only scenes and the modes' controllers include them.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "platform/io/files.h"

namespace {
namespace fs = std::filesystem;

/// The first window or piece of the HUD that the file includes, also by way of others.
std::string windowIn(const fs::path& sources, const fs::path& file, std::set<std::string>& seen) {
  constexpr std::string_view include = "#include \"";
  std::ifstream text(file);
  for (std::string line; std::getline(text, line);) {
    if (!line.starts_with(include)) continue;
    const std::string name = line.substr(include.size(), line.rfind('"') - include.size());
    if (name.starts_with("UI/")) return name;
    if (!seen.insert(name).second) continue;
    if (std::string found = windowIn(sources, sources / name, seen); !found.empty()) return found;
  }
  return {};
}

TEST(Direction, TheBattleIncludesNoWindow) {
  const fs::path sources = fs::path(KEngine::getPackagePath()) / "../src";
  int files = 0;
  for (const auto& entry : fs::recursive_directory_iterator(sources / "Battle")) {
    const fs::path& file = entry.path();
    if (file.extension() != ".cpp" || file.parent_path().filename() == "Scene" ||
        file.filename().string().starts_with("GameControllBattle"))
      continue;
    std::set<std::string> seen;
    EXPECT_EQ(windowIn(sources, file, seen), "") << file.filename();
    ++files;
  }
  EXPECT_GT(files, 50);
}
}  // namespace
