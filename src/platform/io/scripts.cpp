#include "platform/io/scripts.h"

#include <map>
#include <string>

#include "platform/io/files.h"

namespace {
std::map<std::string, Callback, std::less<>>& modules() {
  static std::map<std::string, Callback, std::less<>> all;
  return all;
}
}  // namespace

void HXResourceManager::addModule(std::string_view path, Callback load) {
  modules().insert_or_assign(std::string(path), std::move(load));
}

bool HXResourceManager::executeScpFile(std::string_view path) {
  auto found = modules().find(path);
  if (found == modules().end()) {
    KEngine::print("no module " + std::string(path) + "\n");
    return false;
  }
  found->second();
  return true;
}
