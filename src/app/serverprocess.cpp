/*
 * Runs the practice server as a child process and learns its port from what it prints. The
 * constructor forks, starts the program that lies beside the game's own executable and reads its
 * output through a pipe until the port appears. The destructor ends the child, waits for it so
 * that no zombie stays, and then closes the pipe.
 */
#include "app/serverprocess.h"

#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "core/error.h"

ServerProcess::ServerProcess(const Options& options) {
  const std::string program =
      std::filesystem::read_symlink("/proc/self/exe").parent_path() / "practice_server";
  const std::string level = std::to_string(options.level), stage = std::to_string(options.stage);
  int ends[2];
  check(pipe(ends) == 0, "no pipe to the practice server");
  process_ = fork();
  check(process_ >= 0, "the practice server can't be started");
  if (process_ == 0) {
    prctl(PR_SET_PDEATHSIG, SIGTERM);  // it ends with the game, however that ends
    dup2(ends[1], STDOUT_FILENO);
    close(ends[0]);
    close(ends[1]);
    execl(program.c_str(), program.c_str(), "--data", options.saveFolder.c_str(), "--level", level.c_str(),
          "--stage", stage.c_str(), nullptr);
    // Reached only when execl fails; _exit leaves the exit handlers and buffers copied from the
    // game alone.
    _exit(127);
  }
  // While the parent held a writing end, read would not see the end of output, and a child that
  // died early would block the loop.
  close(ends[1]);
  output_ = ends[0];
  std::string line;
  for (char c; httpPort_ == 0 && read(output_, &c, 1) == 1;) {
    line += c;
    if (c != '\n') continue;
    std::sscanf(line.c_str(), "listening on HTTP %d", &httpPort_);
    line.clear();
  }
  check(httpPort_ != 0, "the practice server did not start: " + program);
}

ServerProcess::~ServerProcess() {
  kill(process_, SIGTERM);
  waitpid(process_, nullptr, 0);
  close(output_);
}
