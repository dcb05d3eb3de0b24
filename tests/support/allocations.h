// Counts how often this thread takes memory from the system.
#pragma once

#include <cstddef>

/// Gives the number of calls of operator new so far. It stays 0 under the address sanitizer, which has an
/// operator of its own.
size_t allocationCount();
