// Every test runs in a process of its own, with a manual clock, a fixed seed and a writable folder of its
// own. A script error fails it, unless it calls expectErrors() (tests/support/errors.h).
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <map>
#include <optional>
#include <thread>

#include "Global/Config/Config.h"
#include "core/error.h"
#include "core/random.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"
#include "platform/io/scratchfolder.h"

namespace {
std::vector<std::string> selectedTests(const testing::UnitTest& all) {
  std::vector<std::string> names;
  for (int i = 0; i < all.total_test_suite_count(); ++i) {
    const testing::TestSuite& suite = *all.GetTestSuite(i);
    for (int j = 0; j < suite.total_test_count(); ++j)
      if (const testing::TestInfo& test = *suite.GetTestInfo(j); test.should_run())
        names.push_back(std::string(suite.name()) + "." + test.name());
  }
  return names;
}

/// Starts this program anew for one test. What it prints goes to `output`.
pid_t startAlone(const std::string& test, std::FILE* output) {
  const std::string filter = "--gtest_filter=" + test;
  const pid_t process = fork();
  if (process != 0) return process;
  for (int stream : {STDOUT_FILENO, STDERR_FILENO}) dup2(fileno(output), stream);
  execl("/proc/self/exe", "tests", filter.c_str(), nullptr);
  _exit(EXIT_FAILURE);
}

/// Runs the tests side by side, prints the output of those that fail, and gives their number.
size_t runEachAlone(const std::vector<std::string>& tests) {
  std::map<pid_t, std::pair<std::string, std::FILE*>> running;
  size_t passed = 0;
  auto awaitOne = [&] {
    int status = 0;
    const auto [test, output] = running.extract(wait(&status)).mapped();
    std::rewind(output);
    for (int c; status != 0 && (c = std::fgetc(output)) != EOF;) std::putchar(c);
    std::printf("%s %s\n", status == 0 ? "passed" : "FAILED", test.c_str());
    std::fflush(stdout);
    std::fclose(output);
    passed += status == 0;
  };
  for (const std::string& test : tests) {
    if (running.size() >= std::max(1u, std::thread::hardware_concurrency())) awaitOne();
    std::FILE* output = std::tmpfile();
    const pid_t process = output ? startAlone(test, output) : -1;
    check(process > 0, "can't start a process for " + test);
    running[process] = {test, output};
  }
  while (!running.empty()) awaitOne();
  std::printf("%zu of %zu tests passed\n", passed, tests.size());
  return tests.size() - passed;
}

/// Prepares the process for its one test. When several are selected, it hands them to other processes.
class Process : public testing::Environment {
  void SetUp() override {
    if (const auto tests = selectedTests(*testing::UnitTest::GetInstance()); tests.size() > 1) {
      std::fflush(stdout);
      std::exit(runEachAlone(tests) == 0 ? EXIT_SUCCESS : EXIT_FAILURE);
    }
    folder_.emplace();
    KEngine::setPaths(folder_->path, SOURCE_DIR "/data");
  }
  void TearDown() override { folder_.reset(); }

  std::optional<ScratchFolder> folder_;
};
}  // namespace

int main(int argc, char** argv) {
  KEngine::setPaths("", SOURCE_DIR "/data");  // some lists of test cases are read from the data
  KEngine::setBuiltPath(BUILT_DATA);
  testing::InitGoogleTest(&argc, argv);
  testing::AddGlobalTestEnvironment(new Process);
  std::filesystem::current_path(SOURCE_DIR);
  setenv("TZ", "UTC", 1);  // the server's days and meal hours are local
  Clock::setManual(1'700'000'000);
  Random::seed(1);
  setErrorHook([](const std::string& text) { ADD_FAILURE() << "script error: " << text; });
  Config::isDevelopmentBuild = true;
  return RUN_ALL_TESTS();
}
