// Calls to modules that stand above the foundation. They go by name, so that the foundation needs none of
// them to be built; each module registers its own with
//   OFFER(CellMainMenu, setCanSee, reCreateMenu)
// An owner and its function are handed over as one Callback. tests/project/module_names_test.cpp lists the
// modules that are called and still to be built.
#pragma once

#include <string_view>

#include "core/callback.h"

namespace Modules {
Value callValues(std::string_view name, Args args);
Value tellValues(std::string_view name, Args args);

/// Asks a module without which the step can't go on: a missing one is a script error that names it.
template <class... A>
Value call(std::string_view name, const A&... args) {
  const Value values[] = {Value(args)..., nil};
  return callValues(name, Args(values, sizeof...(A)));
}
/// Tells a module that may have something to show or refresh. A missing one is logged once and gives nil; an
/// error in it is reported and stops nobody else.
template <class... A>
Value tell(std::string_view name, const A&... args) {
  const Value values[] = {Value(args)..., nil};
  return tellValues(name, Args(values, sizeof...(A)));
}
}  // namespace Modules
