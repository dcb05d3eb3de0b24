// The machine's sound device. While this object lives the sound engine is heard on it, also on one that only
// comes later, or comes back after its sound server has restarted.
#pragma once

#include <atomic>
#include <string>
#include <thread>

#include "platform/device/mixer.h"

class Speaker {
 public:
  Speaker();
  ~Speaker();

 private:
  /// Opens the device anew; by a driver of SDL's, or whichever has one.
  void open(const char* driver);
  void close();
  void keepOpen(const std::stop_token& ending);

  Mixer mixer_;
  unsigned device_ = 0;                // 0: there is none
  std::atomic<bool> plays_ = false;    // it has asked for sound since the last look
  std::string driver_ = "pulseaudio";  // has the device; until there was one: that of sound servers
  std::jthread keeper_;                // has the device after the start; no frame waits for a server
};
