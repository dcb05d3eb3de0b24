/*
 * Finds the sizes of pictures and reads queued ones ahead. imageSize takes a size from the header
 * of the file, or else from the line in "pictures.txt" that pictureSketch parses, and keeps the
 * answer in a cache that shownImageSize and the preloader share. The preloader holds paths in
 * named groups, and each call of getIsAllImageLoadFinish works off a part of them. The groups, the
 * placeholder and the sketches are plain globals, so calls are expected from one thread at a time.
 */
#include "platform/ui/images.h"

#include <fstream>
#include <map>
#include <ranges>
#include <sstream>

#include "platform/io/filecache.h"
#include "platform/io/files.h"
#include "platform/io/patterntable.h"

namespace {
std::string failImage;
FileCache<std::optional<Size>> sizes;

// With four bytes, a set top bit makes the value negative, and checkedSize turns that away.
int bigEndian(const unsigned char* bytes, int count) {
  int value = 0;
  for (int i = 0; i < count; ++i) value = value << 8 | bytes[i];
  return value;
}

std::optional<Size> checkedSize(int width, int height) {
  // The sides are checked before the product, which then is at most 32767 * 32767 and fits an int.
  // 8192 x 4096 is exactly the 33554432 pixels allowed.
  constexpr int longest = 32767, mostPixels = 32 << 20;
  if (width <= 0 || height <= 0 || width > longest || height > longest || width * height > mostPixels)
    return std::nullopt;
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
    // The length counts its own two bytes, which are read by now: with 16, another 14 are skipped.
    // Below 2 the step would go backwards.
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
  // A file shorter than 24 bytes leaves the stream failed, and seekg in jpgSize would then do
  // nothing.
  in.clear();
  return head[0] == 0xff && head[1] == 0xd8 ? jpgSize(in) : std::nullopt;
}
}  // namespace

std::optional<Size> imageSize(std::string_view path) {
  path = path.substr(0, path.find(','));
  if (path.empty()) return std::nullopt;
  // What has a sketch belongs to the game and won't be downloaded, so that answer is kept too.
  return sizes.get(path, [](std::string_view name) {
    const std::string file = HXFileUtil::fullPath(name);
    if (auto size = file.empty() ? std::nullopt : readSize(file)) return size;
    const PictureSketch* sketch = pictureSketch(name);
    return sketch ? std::optional(sketch->size) : std::nullopt;
  });
}

std::string dumpKeepCachedTextureInfo() {
  std::ostringstream text;
  sizes.visit([&](const std::string& file, const std::optional<Size>& size) {
    text << file << ' ' << size->w << 'x' << size->h << '\n';
  });
  return text.str();
}

Size shownImageSize(std::string_view path) {
  constexpr Size withoutAny{64, 64};
  if (auto size = imageSize(path)) return *size;
  return imageSize(failImage).value_or(withoutAny);
}

void setFailImage(std::string_view path) { failImage = path; }

const PictureSketch* pictureSketch(std::string_view path) {
  static const PatternTable table("pictures.txt", "pictures");
  // Map nodes don't move, so the pointers handed out stay valid as more sketches are added.
  static std::map<const std::string*, PictureSketch> known;  // by the line that describes it
  path.remove_prefix(path.rfind('/') + 1);
  // For "ui/hero.jpg,hero.png" this looks up "hero": the last dot at or before the comma ends the
  // name.
  const std::string& line = table.find(path.substr(0, path.rfind('.', path.find(','))));
  auto [sketch, isNew] = known.try_emplace(&line);
  if (isNew) {
    std::istringstream words(line);
    words >> sketch->second.size.w >> sketch->second.size.h >> sketch->second.look >> sketch->second.words;
  }
  return sketch->second.look.empty() ? nullptr : &sketch->second;
}

namespace {
struct Group {
  std::vector<std::string> waiting;
  // Read and unread paths since all groups last ran empty: with 200 queued and 150 waiting, loaded
  // is 0.25.
  size_t queued = 0;
};
std::map<std::string, Group, std::less<>> groups;
bool (*painter)(std::string_view) = nullptr;
}  // namespace

void ImagePreLoader::setPainter(bool (*paint)(std::string_view)) { painter = paint; }

void ImagePreLoader::addAllImageFile(std::string_view name, const std::vector<std::string>& paths) {
  Group& group = groups[std::string(name)];
  group.waiting.insert(group.waiting.end(), paths.begin(), paths.end());
  group.queued += paths.size();
}

ImagePreLoader::Progress ImagePreLoader::getIsAllImageLoadFinish() {
  int room = 50;
  size_t queued = 0, waiting = 0;
  for (auto& [name, group] : groups | std::views::reverse) {  // skills first: they are few and large
    for (; room > 0 && !group.waiting.empty(); --room) {
      const std::string path = std::move(group.waiting.back());
      group.waiting.pop_back();
      imageSize(path);
      // The loop still takes one off and leaves -1, hence the test for room > 0; later groups are
      // then only counted.
      if (painter && painter(path)) room = 0;  // the next frame goes on
    }
    queued += group.queued;
    waiting += group.waiting.size();
  }
  if (!waiting)
    for (auto& [name, group] : groups) group.queued = 0;  // what comes next counts from the start
  return {waiting == 0, queued ? 1 - static_cast<double>(waiting) / static_cast<double>(queued) : 1};
}

void ImagePreLoader::releaseAll(std::string_view group) {
  if (auto found = groups.find(group); found != groups.end()) groups.erase(found);
}
