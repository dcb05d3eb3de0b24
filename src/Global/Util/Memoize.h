// Caches the results of a costly function. Only tests use it so far.
#pragma once

#include "core/value.h"

namespace Util {
/// Gives a function that calls `compute` once for each argument and keeps the result. That for nil isn't
/// kept.
template <class Compute>
auto memoize(Compute compute) {
  return [compute = std::move(compute), cache = make<Table>()](const Value& argument) -> Value {
    if (argument.isNil()) return compute(argument);  // no table has it as a key
    if (!cache->has(argument)) cache->set(argument, compute(argument));
    return cache->get(argument);
  };
}
}  // namespace Util
