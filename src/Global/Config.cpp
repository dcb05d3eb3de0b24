/*
 * Answers each configuration query with nothing, whatever the key: nil, false, an empty text, no
 * descriptor or a null table. It reads no files and raises no error, so callers have to cope with
 * a missing server list or channel.
 */
#include "Global/Config.h"

const Value& Config::get(std::string_view) { return nil; }
bool Config::getIsDebugMode() { return false; }
const Value& Config::getTestInfo(std::string_view) { return nil; }
std::string Config::getServerData(std::string_view) { return {}; }
bool Config::getPrintTextrueInfo() { return false; }
bool Config::getTestSceneMode() { return false; }
std::optional<SaveFileInfo> Config::getSaveFileInfo(std::string_view, const std::vector<std::string>&,
                                                    const std::vector<std::string>&) {
  return {};
}
Ref<Table> Config::getIpdServList() { return {}; }
Ref<Table> Config::getUpdateServList() { return {}; }
Ref<Table> Config::getAcctServList() { return {}; }
Ref<Table> Config::getChannelInfo() { return {}; }
const Value& ProjectCfg::getValue(std::string_view) { return nil; }
