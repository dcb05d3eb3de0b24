#include "platform/screen/glyphs.h"

#include <SDL_image.h>
#include <SDL_ttf.h>

#include <algorithm>
#include <cstdio>
#include <memory>
#include <string>
#include <vector>

#include "platform/io/filecache.h"
#include "platform/io/files.h"
#include "platform/ui/images.h"

namespace {
/// Fonts with Chinese characters, where the usual distributions put them.
constexpr const char* usualFonts[] = {"/usr/share/fonts/truetype/wqy/wqy-microhei.ttc",
                                      "/usr/share/fonts/wenquanyi/wqy-microhei/wqy-microhei.ttc",
                                      "/usr/share/fonts/wqy-microhei-fonts/wqy-microhei.ttc",
                                      "/usr/share/fonts/truetype/wqy/wqy-zenhei.ttc",
                                      "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc",
                                      "/usr/share/fonts/noto-cjk/NotoSansCJK-Regular.ttc"};

/// Gives the first of them that can be opened. When there is none, it says so and gives null.
const char* findFontFile() {
  if (TTF_Init() == 0)
    for (const char* file : usualFonts)
      if (TTF_Font* font = TTF_OpenFont(file, 12)) {
        TTF_CloseFont(font);
        return file;
      }
  std::fprintf(stderr, "No font was found, so no text is shown. Install fonts-wqy-microhei (%s).\n",
               usualFonts[0]);
  return nullptr;
}

struct FreeSurface {
  void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

std::unique_ptr<Bitmap> toBitmap(Surface surface) {
  if (!surface) return nullptr;
  Surface plain(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_ARGB8888, 0));
  if (!plain) return nullptr;
  auto bitmap = std::make_unique<Bitmap>(Bitmap{plain->w, plain->h, {}});
  for (int y = 0; y < plain->h; ++y) {
    auto* row = reinterpret_cast<const uint32_t*>(static_cast<const char*>(plain->pixels) + y * plain->pitch);
    bitmap->pixels.insert(bitmap->pixels.end(), row, row + plain->w);
  }
  return bitmap;
}

/// The opacity of "a.jpg,a.png" stands in the second file.
std::unique_ptr<Bitmap> loadPicture(std::string_view path) {
  size_t comma = path.find(',');
  auto load = [](std::string_view name) {
    std::string file = imageSize(name) ? HXFileUtil::fullPath(name) : std::string();
    return file.empty() ? nullptr : toBitmap(Surface(IMG_Load(file.c_str())));
  };
  auto bitmap = load(path.substr(0, comma));
  if (!bitmap || comma == std::string_view::npos) return bitmap;
  auto mask = load(path.substr(comma + 1));
  if (mask && mask->pixels.size() == bitmap->pixels.size())
    for (size_t i = 0; i < mask->pixels.size(); ++i)
      bitmap->pixels[i] = (bitmap->pixels[i] & 0xffffff) | (mask->pixels[i] & 0xff) << 24;
  return bitmap;
}

constexpr int smallestText = 4, largestText = 200;

/// Null when there is no font. Its file is read only once, as each new size needs parts from all over it.
TTF_Font* openFont(int pixels) {
  static const char* const file = findFontFile();
  static size_t size = 0;
  static const void* const content = file ? SDL_LoadFile(file, &size) : nullptr;
  return content ? TTF_OpenFontRW(SDL_RWFromConstMem(content, static_cast<int>(size)), 1, pixels) : nullptr;
}

struct CloseFont {
  void operator()(TTF_Font* font) const { TTF_CloseFont(font); }
};

struct SizedFont {
  std::unique_ptr<TTF_Font, CloseFont> font;
  int pixels = 0, outline = 0;
};

/// Gives a font that holds until the next call; each keeps the glyphs of its size and outline. Opening one
/// takes as long as drawing a dozen texts, so all are opened at once, and the one that wasn't used for the
/// longest time changes its size.
TTF_Font* font(int pixels, int outline = 0) {
  static std::vector<SizedFont> fonts = [] {  // the last used comes first
    std::vector<SizedFont> fonts(40);
    for (SizedFont& each : fonts) each.font.reset(openFont(smallestText));
    return fonts;
  }();
  auto at = std::ranges::find_if(
      fonts, [&](const SizedFont& each) { return each.pixels == pixels && each.outline == outline; });
  if (at == fonts.end()) {
    --at;
    if (!at->font) return nullptr;
    TTF_SetFontSize(at->font.get(), at->pixels = pixels);
    TTF_SetFontOutline(at->font.get(), at->outline = outline);
  }
  std::rotate(fonts.begin(), at, at + 1);
  return fonts.front().font.get();
}
}  // namespace

/// Each frame asks for all that it shows, so what is on the screen stays.
const Bitmap* pictureFile(std::string_view path) {
  constexpr size_t room = 8 << 20;
  static FileCache<std::unique_ptr<Bitmap>> loaded;
  static size_t pixelsRead = 0;  // since the last time that pictures were dropped
  if (pixelsRead > room) {
    loaded.dropUnused(10);
    pixelsRead = 0;
  }
  auto read = [](std::string_view name) {
    auto picture = loadPicture(name);
    if (picture) pixelsRead += picture->pixels.size();
    return picture;
  };
  return loaded.get(path, read).get();
}

std::unique_ptr<Bitmap> textBitmap(std::string_view line, int pixels, int outline) {
  TTF_Font* with = font(std::clamp(pixels, smallestText, largestText), outline);
  return toBitmap(Surface(with ? TTF_RenderUTF8_Blended(with, std::string(line).c_str(), {255, 255, 255, 255})
                               : nullptr));
}

Size measureWithFont(std::string_view line, double fontSize) {
  int pixels = std::clamp(static_cast<int>(std::min(fontSize, 1e6) + 0.5), smallestText, largestText),
      width = 0;
  if (TTF_Font* with = font(pixels)) TTF_SizeUTF8(with, std::string(line).c_str(), &width, nullptr);
  return {width * fontSize / pixels, fontSize * 1.2};
}

bool isFontInstalled() { return font(24) != nullptr; }

bool savePng(const Bitmap& bitmap, const char* path) {
  auto* pixels = const_cast<uint32_t*>(bitmap.pixels.data());
  Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(pixels, bitmap.width, bitmap.height, 32,
                                                     bitmap.width * 4, SDL_PIXELFORMAT_ARGB8888));
  return surface && IMG_SavePNG(surface.get(), path) == 0;
}
