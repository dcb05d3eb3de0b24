// The feedback service: it deciphers the funnel events of clients and keeps the latest, for tests.
#pragma once

#include <deque>

#include "core/value.h"

namespace Funnel {
/// False for data that is no event under the event key.
bool take(std::string_view data);
/// Oldest first.
const std::deque<Value>& events();
}  // namespace Funnel
