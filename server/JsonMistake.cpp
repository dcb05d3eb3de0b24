// The game's quick parser can't tell where it failed, so this uses another one.
#include "server/JsonMistake.h"

#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <algorithm>
#include <set>
#include <vector>

namespace {
/// Stops the parser at a name that its object already has.
struct NameWatcher : rapidjson::BaseReaderHandler<rapidjson::UTF8<>, NameWatcher> {
  bool StartObject() {
    open.emplace_back();
    return true;
  }
  bool Key(const char* name, rapidjson::SizeType size, bool) {
    if (open.back().emplace(name, size).second) return true;
    repeated = name;
    return false;
  }
  bool EndObject(rapidjson::SizeType) {
    open.pop_back();
    return true;
  }

  std::vector<std::set<std::string>> open;
  std::optional<std::string> repeated;
};

std::string placeAfter(std::string_view before) {
  const std::string_view line = before.substr(before.rfind('\n') + 1);
  const auto beginsCharacter = [](char byte) { return (byte & 0xc0) != 0x80; };
  return "line " + std::to_string(std::ranges::count(before, '\n') + 1) + ", column " +
         std::to_string(std::ranges::count_if(line, beginsCharacter) + 1);
}
}  // namespace

std::optional<std::string> findJsonMistake(const std::string& text) {
  NameWatcher names;
  rapidjson::StringStream stream(text.c_str());
  const rapidjson::ParseResult result =
      rapidjson::Reader().Parse<rapidjson::kParseValidateEncodingFlag>(stream, names);
  if (!result.IsError()) return {};
  return placeAfter(std::string_view(text).substr(0, result.Offset())) + ": " +
         (names.repeated ? *names.repeated + " is given twice" : rapidjson::GetParseError_En(result.Code()));
}
