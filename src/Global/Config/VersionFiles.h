// The version files that lie beside the program: "InstallVersion.xml" of the installation,
// "UpdateVersion.xml" of the last resource update and "ExtendVersion.xml" of the extra resource package.
#pragma once

#include <string>
#include <string_view>

namespace InstallVersionInfo {
/// Full path in the external storage, the writable directory or the package; empty when there is none.
std::string findFilePath(std::string_view name);
/// "0" when no file names a channel.
std::string getChannelId();
/// Three numbers joined by dots. Versions are empty when they are not known.
std::string getInstallVersion();
std::string getUpdateXmlUpdateVersion();

struct ExtVersions {
  std::string install, update;
};
ExtVersions getExtVersions();
}  // namespace InstallVersionInfo
