// Ciphers, byte texts and what the device says of itself.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace PoktaCmUtil {
/// These encipher and decipher. A wrong key or damaged bytes give none; keys may have any length. The "Quick"
/// ones do the same.
std::optional<std::string> EnCrypt(std::string_view text, std::string_view key);
std::optional<std::string> DeCrypt(std::string_view bytes, std::string_view key);
std::optional<std::string> EnCryptQuick(std::string_view text, std::string_view key);
std::optional<std::string> DeCryptQuick(std::string_view bytes, std::string_view key);
/// These write bytes as lower-case hexadecimal digits, and read them.
std::string transformBytesToString(std::string_view bytes);
std::string transformStringToBytes(std::string_view text);

/// Sets the key of packets and of byte-array texts.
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

/// Shows a web page through the opener that the program has set. Only http and https are allowed.
bool openURL(std::string_view address);
using UrlOpener = bool (*)(const std::string& address);
void setUrlOpener(UrlOpener opener);
/// Shows a page in the desktop's browser. The program sets this as its opener.
bool openInBrowser(const std::string& address);
}  // namespace PoktaCmUtil

/// Tells whether a text is a complete http or https address without blanks or control characters.
bool isWebAddress(std::string_view address);

namespace HXDeviceInfo {
std::string systemName();
/// Gives the device's memory, or none when the device does not say.
std::optional<double> getTotalMemory();
}  // namespace HXDeviceInfo
