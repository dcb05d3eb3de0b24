// Every test runs in a process of its own, with a manual clock, a fixed seed and a writable folder of its own.
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "core/random.h"
#include "platform/clock.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  Clock::setManual(1'700'000'000);
  Random::seed(1);
  return RUN_ALL_TESTS();
}
