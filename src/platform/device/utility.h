// Ciphers, byte texts and what the device says of itself.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace PoktaCmUtil {
/// Authenticated: a wrong key or damaged bytes give none. Keys may have any length.
std::optional<std::string> EnCrypt(std::string_view text, std::string_view key);
std::optional<std::string> DeCrypt(std::string_view bytes, std::string_view key);
std::optional<std::string> EnCryptQuick(std::string_view text, std::string_view key);
std::optional<std::string> DeCryptQuick(std::string_view bytes, std::string_view key);
/// Lower-case hexadecimal.
std::string transformBytesToString(std::string_view bytes);
std::string transformStringToBytes(std::string_view text);

/// Key of packets and of byte-array texts.
void setEncryptKey(std::string_view key);
const std::string& getEncryptKey();
void setEncryptProtocol(bool on);
bool getEncryptProtocol();

std::string GetUDID();
std::string GetOldUDID();
std::string getMacAddr();
std::string getDeviceInfo();
std::string getAppVersion();
std::string getBuildVersion();
std::string GetDeviceModel();
std::string GetBundleIdentifier();

/// Shows a web page with what the program has set for it. http and https only.
bool openURL(std::string_view address);
using UrlOpener = bool (*)(const std::string& address);
void setUrlOpener(UrlOpener opener);
/// The desktop's own browser, for the program to set.
bool openInBrowser(const std::string& address);
}  // namespace PoktaCmUtil

/// A complete http or https address without blanks or control characters.
bool isWebAddress(std::string_view address);

namespace HXDeviceInfo {
std::string systemName();
/// None when the device does not say.
std::optional<double> getTotalMemory();
}  // namespace HXDeviceInfo
