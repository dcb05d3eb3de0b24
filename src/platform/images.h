// What the logic needs of picture files: their sizes.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/geometry.h"

/// Size in pixels of a PNG or JPG, read from its header once. None when the file is missing or no picture.
/// One text may name two files, "a.jpg,a.png": colours and their opacity.
std::optional<Size> imageSize(std::string_view path);
/// The same, or the size of the picture that stands for missing ones.
Size shownImageSize(std::string_view path);
/// The picture shown in place of missing ones.
void setFailImage(std::string_view path);
const std::string& getFailImage();
