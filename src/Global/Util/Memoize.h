// Caches the results of a costly function.
#pragma once

#include "core/value.h"

namespace Util {
/// A function that calls `compute` once for each argument and keeps the result. Nil isn't kept.
template <class Compute>
auto memoize(Compute compute) {
  return [compute = std::move(compute), cache = make<Table>()](const Value& argument) -> Value {
    if (argument.isNil()) return compute(argument);  // no table has it as a key
    if (!cache->has(argument)) cache->set(argument, compute(argument));
    return cache->get(argument);
  };
}
}  // namespace Util
