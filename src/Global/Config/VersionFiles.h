// The version files that lie beside the program: "InstallVersion.xml" of the installation,
// "UpdateVersion.xml" of the last resource update and "ExtendVersion.xml" of the extra resource package.
#pragma once

#include <string>
#include <string_view>

namespace InstallVersionInfo {
/// Finds a version file in the external storage, the writable directory or the package. Gives its full path,
/// or "" when there is none.
std::string findFilePath(std::string_view name);
/// Gives the channel of the installation, or "0" when no file names one.
std::string getChannelId();
/// These give versions: three numbers joined by dots, or "" when it is not known.
std::string getInstallVersion();
std::string getUpdateXmlUpdateVersion();

struct ExtVersions {
  std::string install, update;
};
ExtVersions getExtVersions();
}  // namespace InstallVersionInfo
