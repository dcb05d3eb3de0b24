// The shaders that an armature can be given, by the name of their fragment file.
#pragma once

#include <string_view>

namespace Shaders {
/// Nearly white: the flash of a hit.
constexpr std::string_view shine = "kshader_shine.fsh";
/// All colours turn crimson.
constexpr std::string_view hostile = "kshader_hostile.fsh";
}  // namespace Shaders
