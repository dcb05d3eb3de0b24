/*
 * Looks the name up at every call, so a module that registers late is still reached, even after
 * tellValues has reported it. callValues lets errors through, while tellValues runs the function
 * inside guarded.
 */
#include "Global/Util/Modules.h"

#include <set>
#include <string>

#include "Global/Debug/DebugUnit.h"
#include "core/error.h"
#include "core/registry.h"

Value Modules::callValues(std::string_view name, Args args) {
  Callback function = NamedFunctions::find(name);
  check(bool(function), std::string(name) + " missing");
  return function.invoke(args);
}

Value Modules::tellValues(std::string_view name, Args args) {
  static std::set<std::string, std::less<>> reported;
  Value answer;
  if (Callback function = NamedFunctions::find(name))
    guarded([&] { return name; }, [&] { answer = function.invoke(args); });
  else if (reported.emplace(name).second)
    klog("nobody answers to", name);
  return answer;
}
