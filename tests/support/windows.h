// The list of all windows that callers open. Each feature's tests add theirs:
//   ON_LOAD(addWindows({{"WndShop", [] { WndShop::onOpenWnd(0); }}});)
// tests/UI/all_windows_test.cpp then opens, uses and closes them, and takes their pictures.
#pragma once

#include <functional>
#include <vector>

#include "core/registry.h"

struct WindowCase {
  const char* name;  // of its element in the window layer
  std::function<void()> open;
  /// What callers do with the open window, such as bringing the reply that it waits for.
  std::function<void()> use = {};
  /// How the window is closed; none: a pop-up is agreed to, any other window closed by its button.
  std::function<void()> close = {};
};

inline std::vector<WindowCase>& allWindows() {
  static std::vector<WindowCase> windows;
  return windows;
}
inline void addWindows(std::vector<WindowCase> some) {
  for (auto& one : some) allWindows().push_back(std::move(one));
}
