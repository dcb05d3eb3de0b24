// Modules call one another by name. Whatever the sources name exists, or stands on the list of what is still
// to be built.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <string>
#include <vector>

#include "core/registry.h"

namespace {

/// Modules, or single functions of them, with what will bring them.
const std::map<std::string, const char*> stillToCome = {
    {"ChatProcess", "chat"},
};

/// The names in a line of code, but for those that only tell a reader what goes on.
std::vector<std::string> namesIn(const std::string& line) {
  static const std::regex told(R"(//|log\(|startOneTimeSche\(|sName)");
  // "WndShop:openWnd" and "WndShop.openWnd", but no "config.json".
  static const std::regex name(R"-("([A-Za-z]+(:\w+|\.[a-z_]*[A-Z]\w*))")-");
  std::vector<std::string> names;
  if (line.find('"') == line.npos || std::regex_search(line, told)) return names;
  for (std::sregex_iterator found(line.begin(), line.end(), name), end; found != end; ++found)
    names.push_back((*found)[1]);
  return names;
}

/// Names that nobody offers, and a file that uses each.
std::map<std::string, std::string> missingNames() {
  std::map<std::string, std::string> missing;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(SOURCE_DIR "/src")) {
    if (entry.path().extension() != ".cpp") continue;
    std::ifstream file(entry.path());
    for (std::string line; std::getline(file, line);)
      for (const std::string& name : namesIn(line))
        if (!NamedFunctions::find(name)) missing[name] = entry.path().filename().string();
  }
  return missing;
}

TEST(ModuleNames, LeadSomewhere) {
  std::set<std::string> used;
  for (const auto& [name, file] : missingNames()) {
    const std::string module = name.substr(0, name.find_first_of(":."));
    for (const std::string& listed : {name, module})
      if (stillToCome.contains(listed)) used.insert(listed);
    EXPECT_TRUE(used.contains(name) || used.contains(module))
        << file << " names " << name << ", which nobody offers";
  }
  for (const auto& [name, reason] : stillToCome)
    EXPECT_TRUE(used.contains(name)) << name << " has come (" << reason << "): take it off the list";
}

}  // namespace
