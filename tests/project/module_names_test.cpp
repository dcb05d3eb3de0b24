// Modules call one another by name. Whatever the sources name exists.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <string>
#include <vector>

#include "core/registry.h"

namespace {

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
  for (const auto& [name, file] : missingNames())
    ADD_FAILURE() << file << " names " << name << ", which nobody offers";
}

}  // namespace
