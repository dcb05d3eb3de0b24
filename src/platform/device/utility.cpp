#include "platform/device/utility.h"

#include <sodium.h>
#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <array>

#include "core/error.h"
#include "platform/io/settings.h"

namespace {
std::string packetKey;
bool packetsAreEnciphered = false;
PoktaCmUtil::UrlOpener urlOpener = nullptr;

using Key = std::array<unsigned char, crypto_secretbox_KEYBYTES>;

Key cipherKey(std::string_view text) {
  static const bool ready = sodium_init() >= 0;
  check(ready, "the crypto library does not start");
  Key key;
  crypto_generichash(key.data(), key.size(), reinterpret_cast<const unsigned char*>(text.data()), text.size(),
                     nullptr, 0);
  return key;
}

unsigned char* bytesOf(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* bytesOf(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

std::string setting(std::string_view key) { return Settings::get(key).textOr(""); }
}  // namespace

// ---- Ciphers: a random number used once, then the enciphered text with its authentication code

std::optional<std::string> PoktaCmUtil::EnCrypt(std::string_view text, std::string_view key) {
  Key cipher = cipherKey(key);
  std::string result(crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES + text.size(), 0);
  unsigned char* nonce = bytesOf(result);
  randombytes_buf(nonce, crypto_secretbox_NONCEBYTES);
  crypto_secretbox_easy(nonce + crypto_secretbox_NONCEBYTES, bytesOf(text), text.size(), nonce,
                        cipher.data());
  return result;
}

std::optional<std::string> PoktaCmUtil::DeCrypt(std::string_view bytes, std::string_view key) {
  constexpr size_t overhead = crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES;
  if (bytes.size() < overhead) return std::nullopt;
  Key cipher = cipherKey(key);
  std::string result(bytes.size() - overhead, 0);
  const unsigned char* nonce = bytesOf(bytes);
  if (crypto_secretbox_open_easy(bytesOf(result), nonce + crypto_secretbox_NONCEBYTES,
                                 bytes.size() - crypto_secretbox_NONCEBYTES, nonce, cipher.data()) != 0)
    return std::nullopt;
  return result;
}

std::optional<std::string> PoktaCmUtil::EnCryptQuick(std::string_view text, std::string_view key) {
  return EnCrypt(text, key);
}
std::optional<std::string> PoktaCmUtil::DeCryptQuick(std::string_view bytes, std::string_view key) {
  return DeCrypt(bytes, key);
}

std::string PoktaCmUtil::transformBytesToString(std::string_view bytes) {
  std::string text(bytes.size() * 2 + 1, 0);
  sodium_bin2hex(text.data(), text.size(), bytesOf(bytes), bytes.size());
  text.pop_back();
  return text;
}

std::string PoktaCmUtil::transformStringToBytes(std::string_view text) {
  std::string bytes(text.size() / 2, 0);
  size_t size = 0;
  int result =
      sodium_hex2bin(bytesOf(bytes), bytes.size(), text.data(), text.size(), nullptr, &size, nullptr);
  return result == 0 && size * 2 == text.size() ? bytes : std::string();
}

void PoktaCmUtil::setEncryptKey(std::string_view key) { packetKey = key; }
const std::string& PoktaCmUtil::getEncryptKey() { return packetKey; }
void PoktaCmUtil::setEncryptProtocol(bool on) { packetsAreEnciphered = on; }
bool PoktaCmUtil::getEncryptProtocol() { return packetsAreEnciphered; }

// ---- Device

std::string PoktaCmUtil::GetUDID() { return setting("deviceId"); }
std::string PoktaCmUtil::GetOldUDID() { return setting("deviceId"); }
std::string PoktaCmUtil::getMacAddr() { return setting("deviceMacAddress"); }
std::string PoktaCmUtil::getAppVersion() { return setting("appVersion"); }
std::string PoktaCmUtil::getBuildVersion() { return setting("buildVersion"); }
std::string PoktaCmUtil::GetDeviceModel() { return setting("deviceModel"); }
std::string PoktaCmUtil::GetBundleIdentifier() { return setting("m_sPackageId"); }

std::string PoktaCmUtil::getDeviceInfo() {
  return "&systemName=" + setting("deviceSystemName") + "&systemVersion=" + setting("deviceSystemVersion") +
         "&model=" + setting("deviceModel") + "&netType=" + setting("deviceNetType");
}

std::string HXDeviceInfo::systemName() { return setting("deviceModel"); }

std::optional<double> HXDeviceInfo::getTotalMemory() {
  Value memory = Settings::get("deviceMemory").toNumber();
  return memory.isNil() ? std::nullopt : std::optional(memory.number());
}

// ---- Web pages

bool isWebAddress(std::string_view address) {
  auto startsWith = [&](std::string_view scheme) {
    return address.size() > scheme.size() && std::equal(scheme.begin(), scheme.end(), address.begin(),
                                                        [](char a, char b) { return a == (b | 0x20); });
  };
  bool isPlain =
      std::all_of(address.begin(), address.end(), [](unsigned char c) { return c > ' ' && c != 0x7f; });
  return isPlain && (startsWith("http://") || startsWith("https://"));
}

void PoktaCmUtil::setUrlOpener(UrlOpener opener) { urlOpener = opener; }

bool PoktaCmUtil::openURL(std::string_view address) {
  return urlOpener && isWebAddress(address) && urlOpener(std::string(address));
}

bool PoktaCmUtil::openInBrowser(const std::string& address) {
  // "setsid --fork" returns at once, whatever the browser does.
  std::string words[] = {"setsid", "--fork", "xdg-open", address};
  char* arguments[] = {words[0].data(), words[1].data(), words[2].data(), words[3].data(), nullptr};
  pid_t process = 0;
  if (posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments, environ) != 0) return false;
  int state = 0;
  return waitpid(process, &state, 0) == process && WIFEXITED(state) && WEXITSTATUS(state) == 0;
}
