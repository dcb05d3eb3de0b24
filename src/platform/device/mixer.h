// Adds up the sounds that are playing. The logic starts and stops them; the device's thread takes the sum.
#pragma once

#include <mutex>
#include <span>

#include "platform/device/sounds.h"

class Mixer {
 public:
  enum Channel { Music, Effects };

  /// Plays samples, which must stay in memory meanwhile. An effect is left out when the same one has only
  /// just begun, or when too many are playing: a crowd is no louder than a few.
  void play(Channel channel, int id, const Samples& samples, bool loop);
  void stop(int id);
  void stopAll(Channel channel);
  /// Holds or continues what the channel is playing now; what it starts later is heard.
  void setPaused(Channel channel, bool paused);
  void setVolume(Channel channel, double volume);

  /// Fills the buffer with the next samples, which stay between -1 and 1 however many sounds play.
  void mix(std::span<float> buffer);

 private:
  struct Playing {
    Channel channel;
    int id;
    const Samples* samples;
    bool loops, isPaused = false;
    size_t at = 0;
  };
  bool hasRoomFor(const Samples& effect) const;

  std::mutex mutex_;
  std::vector<Playing> playing_;
  float volumes_[2] = {1, 1};
};
