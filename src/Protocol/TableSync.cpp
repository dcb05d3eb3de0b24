#include "Protocol/TableSync.h"

#include <bitset>

namespace {
std::bitset<32> ready;
}

bool TableSync::isReady(Flag flag) { return ready[flag]; }
void TableSync::setReady(Flag flag) { ready[flag] = true; }
