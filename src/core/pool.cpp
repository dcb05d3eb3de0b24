#include "core/pool.h"

#include <sys/mman.h>

#include <memory>

namespace {
constexpr size_t smallChunk = 64 << 10, hugePage = 2 << 20;
thread_local constinit char *next = nullptr, *end = nullptr;
thread_local constinit size_t taken = 0;

/// A thread that needs much gets huge pages, where the system has them: the objects of a large battle lie on
/// more small pages than the processor keeps the addresses of.
void takeChunk() {
  const bool huge = taken >= hugePage / 4;
  const size_t size = huge ? hugePage : smallChunk;
  size_t room = huge ? 2 * size : size;  // what aligning leaves over is never touched
  void* chunk = ::operator new(room);
  if (huge) {
    std::align(hugePage, size, chunk, room);
#ifdef MADV_HUGEPAGE
    madvise(chunk, size, MADV_HUGEPAGE);
#endif
  }
  next = static_cast<char*>(chunk);
  end = next + size;
  taken += size;
}
}  // namespace

void* Pool::carve(size_t size) {
  if (static_cast<size_t>(end - next) < size) takeChunk();
  void* block = next;
  next += size;
  return block;
}
