// Script errors: failed checks and the use of something absent with which a step can't go on.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

/// Ends the current event, timer job, reply handler or queue entry; the program goes on with the next one.
class ScriptError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

[[noreturn]] void fail(std::string text);

inline void check(bool holds, std::string_view text) {
  if (!holds) [[unlikely]]
    fail(std::string(text));
}

/// Receives the text of every caught error. It must not raise.
using ErrorHook = void (*)(const std::string& text);
void setErrorHook(ErrorHook hook);
void reportError(const std::string& text);

/// Runs one entry from the host. An error ends it, is reported and never reaches the host.
/// Returns whether it ran to its end.
template <class F>
bool guarded(F&& work) {
  try {
    work();
    return true;
  } catch (const std::exception& e) {
    reportError(e.what());
    return false;
  }
}
/// Runs one entry from the host, and begins the report of an error with the entry's name. `nameOf` is only
/// called for a report.
template <class Name, class F>
bool guarded(const Name& nameOf, F&& work) {
  try {
    work();
    return true;
  } catch (const std::exception& e) {
    reportError(std::string(nameOf()) + ": " + e.what());
    return false;
  }
}
