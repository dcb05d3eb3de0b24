// Counts how often this thread takes memory from the system.
#pragma once

#include <cstddef>

/// The calls of operator new so far. Stays 0 under the address sanitizer, which has an operator of its own.
size_t allocationCount();
