#include "core/pool.h"

namespace {
constexpr size_t chunkSize = 64 << 10;
thread_local constinit char *next = nullptr, *end = nullptr;
}  // namespace

void* Pool::carve(size_t size) {
  if (static_cast<size_t>(end - next) < size) {
    next = static_cast<char*>(::operator new(chunkSize));
    end = next + chunkSize;
  }
  void* block = next;
  next += size;
  return block;
}
