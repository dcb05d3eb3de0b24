// What the logic needs of picture files: their sizes.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/units.h"

/// Size in pixels of a PNG or JPG, read from its header; of a picture that is not drawn yet as "pictures.txt"
/// gives it. None when there is no such picture. One text may name two files, "a.jpg,a.png": colours and
/// their opacity.
std::optional<Size> imageSize(std::string_view path);
/// The same, or the size of the picture that stands for missing ones.
Size shownImageSize(std::string_view path);
/// Name and size of every picture file that was read, a line each.
std::string dumpKeepCachedTextureInfo();
/// The picture shown in place of missing ones.
void setFailImage(std::string_view path);
const std::string& getFailImage();

/// What is shown for a picture that is not drawn yet.
struct PictureSketch {
  Size size;
  std::string look, words;
};
/// Null when "pictures.txt" knows nothing of it.
const PictureSketch* pictureSketch(std::string_view path);

/// Reads pictures before a scene shows them, some with every question for the progress.
namespace ImagePreLoader {
struct Progress {
  bool finished;
  double loaded;  // fraction of all that was queued
};
/// Groups: "normal", "scene" and "skillimage".
void addAllImageFile(std::string_view group, const std::vector<std::string>& paths);
/// What draws pictures ahead, where there is a screen: it is called with each queued path, and tells whether
/// that took its time.
void setPainter(bool (*paint)(std::string_view path));
/// For all groups. Missing pictures count as loaded; with nothing queued it is finished.
Progress getIsAllImageLoadFinish();
void releaseAll(std::string_view group);
}  // namespace ImagePreLoader
