/*
 * Looks up keys of the build configuration and keeps each answer, absent ones as nil, so that the
 * file is searched once for each key.
 */
#include <map>

#include "Global/Config/Config.h"
#include "platform/io/files.h"

const Value& ProjectCfg::getValue(std::string_view key) {
  // A std::map never moves its entries, so the references given out stay valid while it grows.
  static std::map<std::string, Value, std::less<>> known;
  auto found = known.find(key);
  if (found == known.end()) {
    auto text = HXFileUtil::getNodeValueFromXml(key);
    found = known.emplace(key, text ? Value(*text) : nil).first;
  }
  return found->second;
}

bool ProjectCfg::isOn(std::string_view key) { return getValue(key) == "1"; }
