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
/// Whether this is a developer's build. Only such a one reads debug.conf. Tests may change it.
extern bool isDevelopmentBuild;

/// Gives a value of the configuration table. A key that the table does not know is a script error; a known
/// one may be nil.
const Value& get(std::string_view key);
/// Raises when the installation lacks one of its secret keys. The start calls it, so that this doesn't come
/// out in the middle of the game.
void checkKeys();
bool getIsDebugMode();
/// Gives a value of the developers' file debug.conf, or nil when the file or the key is absent.
const Value& getTestInfo(std::string_view key);
/// Tells whether a switch in debug.conf is on.
bool isTestOn(std::string_view key);
/// Tells what the client says of itself to servers: its "version", "channel", "language", "area" or
/// "serverType".
std::string getServerData(std::string_view name);
bool getPrintTextrueInfo();
bool getTestSceneMode();
/// Describes a save file. Gives none for a type without a row, and when an argument is not a single part of a
/// path.
std::optional<SaveFileInfo> getSaveFileInfo(std::string_view type, const std::vector<std::string>& names = {},
                                            const std::vector<std::string>& paths = {});
Ref<Table> getIpdServList();
Ref<Table> getUpdateServList();
Ref<Table> getAcctServList();
/// Gives the settings of the client's channel, or null when it is not listed.
Ref<Table> getChannelInfo();
}  // namespace Config

/// The build configuration "project.conf".
namespace ProjectCfg {
/// Gives a value, or nil when the key is absent.
const Value& getValue(std::string_view key);
/// Tells whether a switch of the build says "1".
bool isOn(std::string_view key);
}  // namespace ProjectCfg
