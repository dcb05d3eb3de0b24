// The machine's sound device. While this object lives the sound engine is heard on it, if there is one.
#pragma once

#include "platform/device/mixer.h"

class Speaker {
 public:
  Speaker();
  ~Speaker();

 private:
  Mixer mixer_;
  unsigned device_ = 0;  // 0: there is none
};
