/*
 * Keeps callbacks in one sorted map under their names. Adding, replacing and finding first turn
 * dots into colons, so both spellings reach the same entry.
 */
#include "core/registry.h"

#include <algorithm>

namespace {
// Made at first use, because ON_LOAD adds entries before main from several source files, whose
// order of initialisation is not fixed.
std::map<std::string, Callback, std::less<>>& functions() {
  static std::map<std::string, Callback, std::less<>> entries;
  return entries;
}

std::string normal(std::string_view name) {
  std::string result(name);
  std::replace(result.begin(), result.end(), '.', ':');
  return result;
}
}  // namespace

void NamedFunctions::add(std::string_view name, Callback function) {
  if (!functions().emplace(normal(name), std::move(function)).second)
    fail(std::string(name) + " is offered twice");
}

void NamedFunctions::replace(std::string_view name, Callback function) {
  functions().insert_or_assign(normal(name), std::move(function));
}

Callback NamedFunctions::find(std::string_view name) {
  auto found = functions().find(normal(name));
  return found == functions().end() ? Callback() : found->second;
}

// Compares the whole part before the first colon, so "Enter" finds "Enter:arena" but not
// "EnterX:arena". Names come out sorted.
std::vector<std::string> NamedFunctions::offeredBy(std::string_view module) {
  std::vector<std::string> names;
  for (const auto& [name, function] : functions())
    if (name.substr(0, name.find(':')) == module) names.push_back(name);
  return names;
}
