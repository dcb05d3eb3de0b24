// The feedback service: it deciphers the funnel events of clients and keeps the latest, for tests.
#pragma once

#include <deque>

#include "core/value.h"

namespace Funnel {
/// Takes an enciphered event. Gives false for data that is none.
bool take(std::string_view data);
/// Gives the latest events, oldest first.
const std::deque<Value>& events();
}  // namespace Funnel
