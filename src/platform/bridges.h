// Outside SDKs. One recording stand-in serves them all: it notes each call and gives what a test's script says, else
// nil.
#pragma once

#include <string>
#include <vector>

#include "core/callback.h"

namespace Bridge {
struct Call {
  std::string bridge, method;
  Ref<Table> args;
};
/// Bridge::call("JuxQinJiaIMInterface", "login", json). Callbacks among the arguments are kept in the record.
Value callValues(std::string_view bridge, std::string_view method, Args args);
template <class... A>
Value call(std::string_view bridge, std::string_view method, const A&... args) {
  const Value values[] = {Value(args)..., nil};
  return callValues(bridge, method, Args(values, sizeof...(A)));
}
/// What a test or the program's development mode answers for a method.
void answer(std::string_view bridge, std::string_view method, Callback script);
const std::vector<Call>& calls();
/// The last call of that method, or null.
const Call* lastCall(std::string_view bridge, std::string_view method);
void reset();
}  // namespace Bridge
