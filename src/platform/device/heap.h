// How much memory the program uses.
#pragma once

#include <cstdint>

/// Gives how much is allocated on the heap now.
int64_t heapKilobytes();
