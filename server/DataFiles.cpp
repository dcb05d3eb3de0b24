#include "server/DataFiles.h"

#include <ctime>
#include <map>

#include "core/error.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/JsonMistake.h"

Ref<Table> DataFiles::read(std::string_view name) {
  auto text = HXFileUtil::getFileContent(name);
  check(text.has_value(), "the server has no file " + std::string(name));
  const Value content = tryParseJson(*text);
  if (!content.isTable())
    fail("data/" + std::string(name) + ": " + findJsonMistake(*text).value_or("it holds no list or object"));
  return &content.table();
}

const Table& DataFiles::kept(std::string_view name) {
  static std::map<std::string, Ref<Table>, std::less<>> files;
  auto found = files.find(name);
  return *(found != files.end() ? found : files.emplace(name, read(name)).first)->second;
}

Table* rowWhere(const Table& rows, std::string_view member, const Value& value) {
  for (const Value& row : rows.items())
    if (row[member] == value) return &row.table();
  return nullptr;
}

std::string DataFiles::timeFrom(std::string_view content) {
  constexpr std::time_t start = 1'700'000'000;
  constexpr std::time_t twoYears = 2 * 365 * 86'400;
  const std::time_t moment = start + hashText(content) % twoYears;
  char time[32];
  std::strftime(time, sizeof time, "%Y-%m-%d %H:%M:%S", std::gmtime(&moment));
  return time;
}
