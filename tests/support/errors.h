// For a test that expects script errors: they are collected and don't fail it.
#pragma once

#include <string>
#include <vector>

#include "core/error.h"

/// Collects all script errors from now on, in the list that it gives.
inline std::vector<std::string>& expectErrors() {
  static std::vector<std::string> errors;
  setErrorHook([](const std::string& text) { errors.push_back(text); });
  return errors;
}
