#include "platform/device/heap.h"

#include <malloc.h>

int64_t heapKilobytes() {
  const struct mallinfo2 heap = mallinfo2();
  return static_cast<int64_t>((heap.uordblks + heap.hblkhd) / 1024);
}
