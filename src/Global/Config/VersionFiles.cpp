/*
 * Reads channel and version numbers from the attributes of the version files' root elements. Each
 * query names its files in order of preference, and attribute() goes through them until one has a
 * value that isn't empty. Nothing is kept, so every call parses the files again and sees an update
 * at once.
 */
#include "Global/Config/VersionFiles.h"

#include <initializer_list>
#include <optional>

#include "platform/io/files.h"
#include "platform/io/xml.h"

namespace {

/// The attribute of the first file that gives it a value; none when no file has it at all.
std::optional<std::string> attribute(std::initializer_list<std::string_view> files, std::string_view name) {
  std::optional<std::string> value;
  for (std::string_view file : files) {
    auto root = parseXml(HXFileUtil::getFileContent(InstallVersionInfo::findFilePath(file)).value_or(""));
    // A file that is missing or can't be parsed is passed over like one without the attribute.
    if (!root || !root->attributes.contains(name)) continue;
    // An empty value is remembered while the search goes on. threeNumbers() needs the difference:
    // present but empty gives "0.0.0", absent gives "".
    value = root->get(name);
    if (!value->empty()) break;
  }
  return value;
}

/// Builds count four numbers, servers compare three: "1.2.3.4" gives "1.2.3", an empty text "0.0.0".
std::string threeNumbers(const std::optional<std::string>& version) {
  if (!version) return {};
  if (version->empty()) return "0.0.0";
  size_t end = version->find('.');
  for (int i = 1; i < 3 && end != version->npos; ++i) end = version->find('.', end + 1);
  return version->substr(0, end);
}

}  // namespace

std::string InstallVersionInfo::findFilePath(std::string_view name) { return HXFileUtil::fullPath(name); }

std::string InstallVersionInfo::getChannelId() {
  std::string channel = attribute({"InstallVersion.xml", "UpdateVersion.xml"}, "channelid").value_or("");
  return channel.empty() ? "0" : channel;
}

std::string InstallVersionInfo::getInstallVersion() {
  return threeNumbers(attribute({"InstallVersion.xml"}, "installversion"));
}

std::string InstallVersionInfo::getUpdateXmlUpdateVersion() {
  // The last resource update goes before the installation, the reverse of the order for the
  // channel.
  return threeNumbers(attribute({"UpdateVersion.xml", "InstallVersion.xml"}, "updateversion"));
}

InstallVersionInfo::ExtVersions InstallVersionInfo::getExtVersions() {
  return {threeNumbers(attribute({"ExtendVersion.xml"}, "installversion")),
          threeNumbers(attribute({"ExtendVersion.xml"}, "updateversion"))};
}
