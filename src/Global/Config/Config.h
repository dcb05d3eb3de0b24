// The static configuration table, the client's identity and the descriptors of save files.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/value.h"

struct SaveFileInfo {
  std::string sFileName, sFilePath, sCrypt, sLocalFilePath;
  bool bAtOnce = false;  // is written without waiting for its turn
};

namespace Config {
/// Only such a build reads debug.conf. Tests may change it.
extern bool isDevelopmentBuild;

/// Asking for a key that the table does not know is a script error; a known key may be nil.
const Value& get(std::string_view key);
/// Raises when the installation lacks one of its keys: it must not come out in the middle of the game.
void checkKeys();
bool getIsDebugMode();
/// Value of the debug override file; nil when the file or the key is absent.
const Value& getTestInfo(std::string_view key);
/// Whether a switch of that file is on.
bool isTestOn(std::string_view key);
/// "version", "channel", "language", "area" or "serverType".
std::string getServerData(std::string_view name);
bool getPrintTextrueInfo();
bool getTestSceneMode();
/// None for a type without a row, and when an argument is not a single file-name part.
std::optional<SaveFileInfo> getSaveFileInfo(std::string_view type, const std::vector<std::string>& names = {},
                                            const std::vector<std::string>& paths = {});
Ref<Table> getIpdServList();
Ref<Table> getUpdateServList();
Ref<Table> getAcctServList();
/// Null for an unlisted channel.
Ref<Table> getChannelInfo();
}  // namespace Config

/// The build configuration "project.conf".
namespace ProjectCfg {
/// Nil when the key is absent.
const Value& getValue(std::string_view key);
/// Whether a switch of the build says "1".
bool isOn(std::string_view key);
}  // namespace ProjectCfg
