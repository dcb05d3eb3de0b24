// What the logic needs of picture files: their sizes.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/units.h"

/// Gives the size in pixels of a PNG or JPG, read from its header; for a picture that is not drawn yet, the
/// one in "pictures.txt". Gives none when there is no such picture. One text may name two files,
/// "a.jpg,a.png": colours and their opacity.
std::optional<Size> imageSize(std::string_view path);
/// Gives the size of a picture, or that of the placeholder when it is missing.
Size shownImageSize(std::string_view path);
/// Lists the name and size of every picture file that was read, a line each.
std::string dumpKeepCachedTextureInfo();
/// Sets the placeholder, which is shown in place of missing pictures.
void setFailImage(std::string_view path);

/// What is shown for a picture that is not drawn yet.
struct PictureSketch {
  Size size;
  std::string look, words;
};
/// Finds what to show for a picture. Gives null when "pictures.txt" doesn't mention it.
const PictureSketch* pictureSketch(std::string_view path);

/// Reads pictures before a scene shows them: some with every call of getIsAllImageLoadFinish.
namespace ImagePreLoader {
struct Progress {
  bool finished;
  double loaded;  // fraction of all that was queued
};
/// Groups: "normal", "scene" and "skillimage".
void addAllImageFile(std::string_view group, const std::vector<std::string>& paths);
/// Sets what draws pictures ahead, where there is a screen. It is called with each queued path, and tells
/// whether the drawing took time.
void setPainter(bool (*paint)(std::string_view path));
/// Reads some of the queued pictures, and gives the progress of all groups. Missing pictures count as loaded;
/// with nothing queued it is finished.
Progress getIsAllImageLoadFinish();
void releaseAll(std::string_view group);
}  // namespace ImagePreLoader
