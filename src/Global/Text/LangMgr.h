// The texts that players see, by key.
#pragma once

#include <string>
#include <string_view>

#include "core/callback.h"

namespace LangMgr {
/// Gives the text of a key. A missing key gives itself and is logged once.
const std::string& get(std::string_view key);
/// Fills %s and %d in order; surplus values and stray signs do no harm.
std::string formatValues(std::string_view format, Args args);
template <class... A>
std::string format(std::string_view key, const A&... args) {
  const Value values[] = {Value(args)..., nil};
  return formatValues(get(key), Args(values, sizeof...(A)));
}
/// Gives the name that players see for a feature, by its key in the main menu.
const std::string& wndName(std::string_view menuKey);
}  // namespace LangMgr
