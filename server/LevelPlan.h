// Makes the scene file that clients read from the drawn plan of a level. See docs/formats.md.
#pragma once

#include <string_view>

#include "core/value.h"

namespace LevelPlan {
/// The signs that every plan may use.
constexpr std::string_view signsFile = "levels/signs.json";
/// Makes the scene file of a plan. The stage gives its "level" to the waves, and "monsters" to those that
/// name none. A plan that makes no sense is a script error.
Ref<Table> expand(const Table& level, const Table& stage);
}  // namespace LevelPlan
