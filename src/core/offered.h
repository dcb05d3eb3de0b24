// What the registry of functions holds, for those who try all of a kind.
#pragma once

#include <string>
#include <vector>

namespace NamedFunctions {
/// The whole names of a module's functions: "Enter:arena", "Enter:devil" ...
std::vector<std::string> offeredBy(std::string_view module);
}  // namespace NamedFunctions
