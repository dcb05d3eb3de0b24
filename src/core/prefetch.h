// Asks for memory that will be needed soon. In a crowd that outgrows the processor's caches, a walk otherwise
// spends most of its time waiting for each next object.
#pragma once

#include <cstddef>
#include <cstdint>

/// So many objects fit into the processor's cache. For a walk over fewer, asking would only cost.
constexpr size_t objectsInCache = 512;

/// Asks for the bytes at this address. It is only a hint, so any address will do, also null.
template <size_t bytes = 1>
[[gnu::always_inline]] inline void prefetch(const void* from) {
  constexpr size_t line = 64;
  const auto first = reinterpret_cast<uintptr_t>(from);
#pragma GCC unroll 16
  for (size_t offset = 0; offset + 1 < bytes; offset += line)
    __builtin_prefetch(reinterpret_cast<const void*>(first + offset));
  __builtin_prefetch(reinterpret_cast<const void*>(first + bytes - 1));
}
