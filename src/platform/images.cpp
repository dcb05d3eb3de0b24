#include "platform/images.h"

#include <fstream>
#include <map>

#include "platform/files.h"

namespace {
std::string failImage;

int bigEndian(const unsigned char* bytes, int count) {
  int value = 0;
  for (int i = 0; i < count; ++i) value = value << 8 | bytes[i];
  return value;
}

std::optional<Size> checkedSize(int width, int height) {
  constexpr int largest = 32767;
  if (width <= 0 || height <= 0 || width > largest || height > largest) return std::nullopt;
  return Size{static_cast<double>(width), static_cast<double>(height)};
}

/// The picture's size stands in the frame segment; each segment before it gives its own length.
std::optional<Size> jpgSize(std::istream& in) {
  unsigned char bytes[5];
  in.seekg(2);
  while (in.read(reinterpret_cast<char*>(bytes), 4) && bytes[0] == 0xff) {
    int kind = bytes[1], length = bigEndian(bytes + 2, 2);
    bool isFrame = kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc;
    if (isFrame && in.read(reinterpret_cast<char*>(bytes), 5))
      return checkedSize(bigEndian(bytes + 3, 2), bigEndian(bytes + 1, 2));
    if (length < 2) break;
    in.seekg(length - 2, std::ios::cur);
  }
  return std::nullopt;
}

std::optional<Size> readSize(const std::string& file) {
  std::ifstream in(file, std::ios::binary);
  unsigned char head[24] = {};
  in.read(reinterpret_cast<char*>(head), sizeof head);
  if (std::string_view(reinterpret_cast<char*>(head), 8) == "\x89PNG\r\n\x1a\n")
    return checkedSize(bigEndian(head + 16, 4), bigEndian(head + 20, 4));
  in.clear();
  return head[0] == 0xff && head[1] == 0xd8 ? jpgSize(in) : std::nullopt;
}
}  // namespace

std::optional<Size> imageSize(std::string_view path) {
  static std::map<std::string, std::optional<Size>, std::less<>> known;
  path = path.substr(0, path.find(','));
  auto found = known.find(path);
  if (found != known.end()) return found->second;
  std::string file = path.empty() ? std::string() : HXFileUtil::fullPath(path);
  std::optional<Size> size = file.empty() ? std::nullopt : readSize(file);
  if (!size) return std::nullopt;  // it may still be downloaded
  return known.emplace(path, size).first->second;
}

Size shownImageSize(std::string_view path) {
  constexpr Size withoutAny{64, 64};
  if (auto size = imageSize(path)) return *size;
  return imageSize(failImage).value_or(withoutAny);
}

void setFailImage(std::string_view path) { failImage = path; }
const std::string& getFailImage() { return failImage; }
