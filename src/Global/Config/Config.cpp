/*
 * Answers questions about the configuration by choosing the source for each key: installation
 * settings, the static table in config.json, the build's project.conf or a developer's debug.conf.
 * Files and identity values are read at first use and then kept, so later changes to them go
 * unnoticed until the next run. Unknown keys, missing secrets and empty server lists raise instead
 * of giving a default.
 */
#include "Global/Config/Config.h"

#include <algorithm>
#include <map>

#include "Global/Config/VersionFiles.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/State/GlobalData.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/io/settings.h"

// Asked anew at each call of getTestInfo(), so a change works at once, although debug.conf itself
// is parsed only once.
bool Config::isDevelopmentBuild = DEVELOPMENT_BUILD;

namespace {

/// Keys and addresses of the installation. Without the first ones nothing can run.
constexpr std::string_view secrets[] = {"m_sSecretKey1", "m_sSecretKey2", "m_sProtocolKey",
                                        "m_sEventKey",   "m_sFileKey",    "m_sBlobKey"};
// Unlike the secrets, these may be absent without get() raising by itself.
constexpr std::string_view settings[] = {"m_sEventUrl", "m_sEventUrlDebug", "m_sPackageId",
                                         "m_sTestThirdUuid"};

template <class Range>
bool contains(const Range& range, std::string_view key) {
  return std::find(std::begin(range), std::end(range), key) != std::end(range);
}

// The table lives until the program ends, so references into it that get() hands out stay valid.
const Table& staticTable() {
  static const Value table = parseJson(HXFileUtil::getFileContent("config.json").value_or(""));
  return table.table();
}

// "0" stands for an unknown value, and channelOfBuild() relies on that to move on to its next
// source.
std::string textOf(const Value& value) { return value.isNil() ? "0" : value.toText(); }

/// The first source that knows the channel: version files, build, SDK.
std::string channelOfBuild() {
  std::string channel = InstallVersionInfo::getChannelId();
  if (channel == "0") channel = textOf(ProjectCfg::getValue("ChannelId"));
  if (channel == "0") channel = textOf(NamedFunctions::find("SDKManager:getChannelId")());
  return channel;
}

// Works a value out afresh; getServerData() keeps the result. Only a developer's chgServerType can
// override the server type of the build.
std::string serverData(std::string_view name) {
  if (name == "version") return InstallVersionInfo::getUpdateXmlUpdateVersion();
  if (name == "channel") return channelOfBuild();
  if (name == "language") return "zh-cn";
  if (name == "area") return "CN";
  check(name == "serverType", "Config:getServerData: no value is called '" + std::string(name) + "'");
  const Value& changed = Config::getTestInfo("chgServerType");
  return textOf(changed.isNil() ? ProjectCfg::getValue("ServerType") : changed);
}

Ref<Table> addresses(std::string_view key) {
  const Value& list = Settings::get(key);
  // An empty list raises just as a missing one does, so callers can count on at least one entry.
  check(list.isTable() && list.table().length() > 0,
        "the setting '" + std::string(key) + "' lists no server");
  return &list.table();
}

}  // namespace

const Value& Config::get(std::string_view key) {
  static const Value on(true), off(false);
  if (key == "m_bDebug") return getIsDebugMode() ? on : off;
  // Called only for its error: a missing secret raises here instead of reaching the caller as nil.
  if (contains(secrets, key)) Settings::secret(key);
  if (contains(secrets, key) || contains(settings, key)) return Settings::get(key);
  const Value& value = staticTable()[key];
  check(!value.isNil(), "Config:get: no value is called '" + std::string(key) + "'");
  return value;
}

void Config::checkKeys() {
  for (std::string_view key : secrets) Settings::secret(key);
}

bool Config::getIsDebugMode() {
  static const bool debug = ProjectCfg::isOn("Debug");
  return debug;
}

const Value& Config::getTestInfo(std::string_view key) {
  if (!isDevelopmentBuild) return nil;
  // A file that is absent reads as an empty table, and one that doesn't parse to a table gives nil
  // for every key, so a broken debug.conf never stops the game.
  static const Value overrides = tryParseJson(HXFileUtil::getFileContent("debug.conf").value_or("{}"));
  return overrides.isTable() ? overrides[key] : nil;
}

bool Config::isTestOn(std::string_view key) { return getTestInfo(key).toText() == "true"; }

std::string Config::getServerData(std::string_view name) {
  static std::map<std::string, std::string, std::less<>> known;
  auto found = known.find(name);
  // The value is found before anything is inserted, so a name that raises isn't remembered.
  if (found == known.end()) found = known.emplace(name, serverData(name)).first;
  return found->second;
}

bool Config::getPrintTextrueInfo() { return get("m_bPrintTextureInfo").boolean(); }
bool Config::getTestSceneMode() { return get("m_bUseTestScene").boolean(); }

Ref<Table> Config::getIpdServList() { return addresses("m_tIpdServList"); }

Ref<Table> Config::getUpdateServList() {
  const Value& changed = getTestInfo("UPDATE");
  // A developer's list is taken as it is, without the check for emptiness in addresses().
  return changed.isTable() ? Ref<Table>(&changed.table()) : addresses("m_tUpdateServList");
}

Ref<Table> Config::getAcctServList() { return addresses("m_tAcctServList"); }

/// On iOS a channel has one row, elsewhere one for each telephone operator.
Ref<Table> Config::getChannelInfo() {
  // Channel "12" with card type 1 is looked up as "12_1", on iOS as plain "12".
  std::string key = getServerData("channel");
  if (!GlobalFunc::isIOS()) key += "_" + std::to_string(GlobalData.getCardType());
  return get("m_tChannelInfo")[key].tableOrNull();
}
