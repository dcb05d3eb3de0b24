#include "platform/io/settings.h"

#include "core/error.h"
#include "platform/io/files.h"
#include "platform/io/json.h"

namespace {
Ref<Table> entries;

void addFile(const std::string& path) {
  auto text = HXFileUtil::getFileContent(path);
  if (!text) return;
  Value file = tryParseJson(*text);
  check(file.isTable(), path + " is not a JSON object");
  for (auto [key, value] : file.table()) entries->set(key, value);
}
}  // namespace

void Settings::load() {
  entries = make<Table>();
  for (const std::string& folder : {KEngine::getPackagePath(), KEngine::getWritablePath()})
    addFile(folder + "settings.json");
}

const Value& Settings::get(std::string_view key) {
  if (!entries) load();
  return entries->get(key);
}

std::string Settings::secret(std::string_view key) {
  std::string value = get(key).textOr("");
  check(!value.empty(), "the setting '" + std::string(key) + "' is missing");
  return value;
}

void Settings::set(std::string_view key, Value value) {
  if (!entries) load();
  entries->set(key, std::move(value));
}
