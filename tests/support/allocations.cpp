/*
 * Replaces the global operator new by one that raises a per-thread counter before it calls malloc,
 * so requests that fail with bad_alloc are counted too.
 */
#include "tests/support/allocations.h"

#include <cstdlib>
#include <new>

namespace {
thread_local constinit size_t count = 0;
}

size_t allocationCount() { return count; }

#ifndef __SANITIZE_ADDRESS__
void* operator new(size_t size) {
  ++count;
  if (void* block = std::malloc(size)) return block;
  throw std::bad_alloc();
}
void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, size_t) noexcept { std::free(block); }
#endif
