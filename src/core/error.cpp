/*
 * Raises script errors, and passes reports to one hook for the program, or to stderr while none is
 * set.
 */
#include "core/error.h"

#include <cstdio>

namespace {
ErrorHook errorHook = nullptr;
}

void fail(std::string text) { throw ScriptError(std::move(text)); }

void setErrorHook(ErrorHook hook) { errorHook = hook; }

void reportError(const std::string& text) {
  if (errorHook)
    errorHook(text);
  else
    std::fprintf(stderr, "script error: %s\n", text.c_str());
}
