// Waiting for threads that work beside the test. They take real time, and much of it on a crowded machine.
#pragma once

#include <chrono>
#include <thread>

#include "core/error.h"

/// Runs frames until the condition is met. Ends the test when minutes don't bring it about.
template <class Condition, class Frame>
void await(Condition met, Frame frame) {
  constexpr int longest = 100'000;
  for (int frames = 0; !met(); ++frames) {
    check(frames < longest, "the test has waited in vain");
    frame();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}
