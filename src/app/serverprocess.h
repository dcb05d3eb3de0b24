// The practice server that runs beside the game, as long as this object lives.
#pragma once

#include "app/options.h"

class ServerProcess {
 public:
  /// Starts the server and waits until it listens. Raises when it can't be started.
  explicit ServerProcess(const Options& options);
  ~ServerProcess();
  ServerProcess(const ServerProcess&) = delete;
  int httpPort() const { return httpPort_; }

 private:
  int process_ = 0;
  int output_ = -1;
  int httpPort_ = 0;
};
