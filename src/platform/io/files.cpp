#include "platform/io/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <system_error>
#include <vector>

#include "platform/device/utility.h"
#include "platform/io/settings.h"
#include "platform/io/xml.h"

namespace fs = std::filesystem;

namespace {
constexpr size_t maxInflated = 64 << 20;

std::string writable, package, built, external;  // real paths with a "/" at the end
bool animating = true;

/// Nothing that comes from a name may climb out of the directories: no "..", no drive letter, no zero byte.
bool isSafe(std::string_view name) {
  if (name.empty() || name.find('\0') != name.npos || name.substr(1).starts_with(':')) return false;
  while (!name.empty()) {
    size_t end = name.find_first_of("/\\");
    if (name.substr(0, end) == "..") return false;
    name.remove_prefix(end == name.npos ? name.size() : end + 1);
  }
  return true;
}

std::string refuse(std::string_view name) {
  KEngine::print("refused file name: " + std::string(name) + "\n");
  return {};
}

bool isBelow(const std::string& root, std::string_view path) {
  return !root.empty() && path.starts_with(root);
}

/// Links may lead elsewhere: what counts is where the path really ends.
bool staysInside(const std::string& path) {
  std::error_code error;
  std::string real = fs::weakly_canonical(path, error).string() + '/';
  return !error && (isBelow(writable, real) || isBelow(external, real) || isBelow(package, real) ||
                    isBelow(built, real));
}

/// The first existing path that a name leads to below the roots; empty when there is none.
std::string find(std::string_view name, std::initializer_list<const std::string*> roots) {
  if (!isSafe(name)) return name.empty() ? std::string() : refuse(name);
  std::error_code error;
  auto accept = [&](const std::string& path) { return staysInside(path) ? path : refuse(name); };
  for (const std::string* root : {&writable, &external, &package, &built})
    if (isBelow(*root, name)) return fs::exists(name, error) ? accept(std::string(name)) : std::string();
  for (const std::string* root : roots) {
    if (root->empty()) continue;
    std::string path = *root + std::string(name);
    if (fs::exists(path, error)) return accept(path);
  }
  return {};
}

std::string find(std::string_view name) { return find(name, {&writable, &package, &built}); }

/// The path that a name stands for when something is written or removed; empty when it is refused.
std::string target(std::string_view name) {
  if (!isSafe(name)) return refuse(name);
  bool isFull = isBelow(writable, name) || isBelow(external, name);
  std::string path = isFull ? std::string(name) : writable + std::string(name);
  return writable.empty() || isBelow(package, name) || !staysInside(path) ? refuse(name) : path;
}

/// The same for directories, whose full paths are given.
std::string directory(std::string_view path) {
  std::string full = std::string(path) + '/';
  bool isOurs = isBelow(writable, full) || isBelow(external, full) || !path.starts_with('/');
  return isOurs ? target(full) : refuse(path);
}

std::optional<std::string> read(const std::string& path) {
  std::error_code error;
  if (path.empty() || !fs::is_regular_file(path, error)) return std::nullopt;
  std::ifstream file(path, std::ios::binary);
  std::string content(fs::file_size(path, error), 0);
  if (error || !file.read(content.data(), static_cast<std::streamsize>(content.size()))) return std::nullopt;
  return content;
}

bool writeAll(int file, std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t written = ::write(file, bytes.data(), bytes.size());
    if (written < 0 && errno != EINTR) return false;
    if (written > 0) bytes.remove_prefix(static_cast<size_t>(written));
  }
  return true;
}

/// A reader never sees half a file, not even after a loss of power: it is written beside the old one, reaches
/// the disk, and then takes its place. Files hold sessions, so they are for their owner only.
bool write(const std::string& path, std::string_view bytes) {
  if (path.empty()) return false;
  const std::string fresh = path + ".new";
  ::unlink(fresh.c_str());
  const int file = ::open(fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
  if (file < 0) return false;
  const bool isWhole = writeAll(file, bytes) && ::fdatasync(file) == 0;
  if (::close(file) == 0 && isWhole && std::rename(fresh.c_str(), path.c_str()) == 0) return true;
  ::unlink(fresh.c_str());
  return false;
}

std::string root(std::string_view path) {
  return path.empty() ? std::string() : (fs::weakly_canonical(path) / "").string();
}
}  // namespace

// ---- Files

bool HXFileUtil::isFileExist(std::string_view name) {
  std::error_code error;
  return fs::is_regular_file(find(name), error);
}

std::string HXFileUtil::fullPath(std::string_view name) {
  return find(name, {&external, &writable, &package, &built});
}

std::optional<std::string> HXFileUtil::getFileContent(std::string_view name) { return read(find(name)); }

std::optional<std::string> HXFileUtil::getStringFromFile(std::string_view name, bool cipher) {
  auto content = getFileContent(name);
  return content && cipher ? PoktaCmUtil::DeCrypt(*content, Settings::secret("m_sFileKey")) : content;
}

bool HXFileUtil::writeStringToFile(std::string_view name, std::string_view text, bool cipher) {
  if (!cipher) return writeBytesToFile(name, text);
  auto bytes = PoktaCmUtil::EnCrypt(text, Settings::secret("m_sFileKey"));
  return bytes && writeBytesToFile(name, *bytes);
}

Bytes HXFileUtil::getBytesFromFile(std::string_view name) { return getFileContent(name).value_or(Bytes()); }

bool HXFileUtil::writeBytesToFile(std::string_view name, std::string_view bytes) {
  return write(target(name), bytes);
}

bool HXFileUtil::removeFile(std::string_view name) {
  std::string path = target(name);
  std::error_code error;
  return fs::is_regular_file(path, error) && fs::remove(path, error);
}

bool HXFileUtil::isDirectoryExist(std::string_view path) {
  std::error_code error;
  return fs::is_directory(directory(path), error);
}

bool HXFileUtil::makeDirectory(std::string_view path) {
  std::error_code error;
  return fs::create_directory(directory(path), error);
}

bool HXFileUtil::removeDirectory(std::string_view path) {
  std::string full = directory(path);
  std::error_code error;
  if (!fs::is_directory(full, error)) return false;
  for (const std::string& kept : {writable, external})
    if (!kept.empty() && fs::equivalent(full, kept, error)) return false;
  fs::remove_all(full, error);
  return !error;
}

double HXFileUtil::getFreeSpace() {
  std::error_code error;
  auto space = fs::space(writable, error);
  return error ? 0 : static_cast<double>(space.available);
}

// ---- Data blocks

Bytes HXFileUtil::deflateStringEx(std::string_view bytes) {
  uLongf size = compressBound(bytes.size());
  Bytes result(size, 0);
  auto* out = reinterpret_cast<Bytef*>(result.data());
  if (compress(out, &size, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()) != Z_OK) return {};
  result.resize(size);
  return result;
}

std::optional<std::string> HXFileUtil::inflateString(std::string_view bytes) {
  z_stream stream{};
  if (inflateInit(&stream) != Z_OK) return std::nullopt;
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
  stream.avail_in = static_cast<uInt>(bytes.size());
  std::string result;
  int state = Z_OK;
  while (state == Z_OK && result.size() < maxInflated) {
    size_t done = result.size();
    result.resize(std::max<size_t>(done * 2, bytes.size() * 4 + 64));
    stream.next_out = reinterpret_cast<Bytef*>(result.data() + done);
    stream.avail_out = static_cast<uInt>(result.size() - done);
    state = inflate(&stream, Z_NO_FLUSH);
    result.resize(result.size() - stream.avail_out);
  }
  inflateEnd(&stream);
  if (state != Z_STREAM_END || result.size() > maxInflated) return std::nullopt;
  return result;
}

Bytes HXFileUtil::inflateStringEx(std::string_view bytes) { return inflateString(bytes).value_or(Bytes()); }

std::optional<std::string> HXFileUtil::inflateAndDeCryptString(std::string_view bytes) {
  auto inflated = inflateString(bytes);
  return inflated ? PoktaCmUtil::DeCrypt(*inflated, Settings::secret("m_sBlobKey")) : std::nullopt;
}

Bytes HXFileUtil::enCryptAndDeflateString(std::string_view text) {
  return deflateStringEx(PoktaCmUtil::EnCrypt(text, Settings::secret("m_sBlobKey")).value_or(Bytes()));
}

std::optional<std::string> HXFileUtil::getNodeValueFromXml(std::string_view key) {
  auto configuration = parseXml(getFileContent("project.conf").value_or(""));
  const XmlNode* node = configuration ? configuration->child(key) : nullptr;
  return node ? std::optional(node->text) : std::nullopt;
}

// ---- Engine

void KEngine::print(std::string_view text) { std::fwrite(text.data(), 1, text.size(), stderr); }
std::string KEngine::getWritablePath() { return writable; }
std::string KEngine::getExternalPath() { return external; }
std::string KEngine::getPackagePath() { return package; }

void KEngine::setPaths(std::string_view writablePath, std::string_view packagePath,
                       std::string_view externalPath) {
  writable = root(writablePath);
  package = root(packagePath);
  external = root(externalPath);
}

std::string KEngine::getBuiltPath() { return built; }
void KEngine::setBuiltPath(std::string_view path) { built = root(path); }

void KEngine::stopAnimation() { animating = false; }
void KEngine::startAnimation() { animating = true; }
bool KEngine::isAnimating() { return animating; }

std::vector<std::string> HXFileUtil::filesOf(std::string_view folder) {
  std::vector<std::string> names;
  std::error_code missing;
  for (const auto& entry :
       std::filesystem::directory_iterator(KEngine::getPackagePath() + "/" + std::string(folder), missing))
    names.push_back(std::string(folder) + "/" + entry.path().filename().string());
  std::ranges::sort(names);
  return names;
}
