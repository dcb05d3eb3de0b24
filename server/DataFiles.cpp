#include "server/DataFiles.h"

#include <sys/stat.h>

#include <ctime>

#include "core/error.h"
#include "platform/files.h"
#include "platform/json.h"

Ref<Table> DataFiles::read(std::string_view name) {
  auto text = HXFileUtil::getFileContent(name);
  check(text.has_value(), "the server has no file " + std::string(name));
  return Ref(&parseJson(*text).table());
}

std::string DataFiles::updateTimeOf(std::string_view name) {
  struct stat state {};
  ::stat(HXFileUtil::fullPath(name).c_str(), &state);
  char text[32];
  std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", std::localtime(&state.st_mtime));
  return text;
}
