#include "platform/device/mixer.h"

#include <algorithm>
#include <cmath>

bool Mixer::hasRoomFor(const Samples& effect) const {
  constexpr size_t mostAtOnce = 24, justBegun = Sounds::samplesPerSecond / 16;
  return playing_.size() < mostAtOnce && std::ranges::none_of(playing_, [&](const Playing& sound) {
           return sound.samples == &effect && sound.at < justBegun && !sound.isPaused;
         });
}

void Mixer::play(Channel channel, int id, const Samples& samples, bool loop) {
  const std::lock_guard lock(mutex_);
  if (!samples.empty() && (channel == Music || loop || hasRoomFor(samples)))
    playing_.push_back({channel, id, &samples, loop});
}

void Mixer::stop(int id) {
  const std::lock_guard lock(mutex_);
  std::erase_if(playing_, [=](const Playing& sound) { return sound.channel == Effects && sound.id == id; });
}

void Mixer::stopAll(Channel channel) {
  const std::lock_guard lock(mutex_);
  std::erase_if(playing_, [=](const Playing& sound) { return sound.channel == channel; });
}

void Mixer::setPaused(Channel channel, bool paused) {
  const std::lock_guard lock(mutex_);
  for (Playing& sound : playing_)
    if (sound.channel == channel) sound.isPaused = paused;
}

void Mixer::setVolume(Channel channel, double volume) {
  const std::lock_guard lock(mutex_);
  volumes_[channel] = static_cast<float>(std::clamp(volume, 0.0, 1.0));
}

void Mixer::mix(std::span<float> buffer) {
  std::ranges::fill(buffer, 0.0f);
  const std::lock_guard lock(mutex_);
  for (Playing& sound : playing_) {
    if (sound.isPaused) continue;
    const Samples& samples = *sound.samples;
    for (size_t i = 0; i < buffer.size() && sound.at < samples.size(); ++i) {
      buffer[i] += volumes_[sound.channel] * samples[sound.at++];
      if (sound.loops && sound.at == samples.size()) sound.at = 0;
    }
  }
  std::erase_if(playing_, [](const Playing& sound) { return sound.at == sound.samples->size(); });
  for (float& sample : buffer) sample = std::tanh(sample);  // rounds peaks off instead of cutting them
}
