// How much memory the program uses.
#pragma once

#include <cstdint>

/// What is allocated on the heap now.
int64_t heapKilobytes();
