#include "platform/device/speaker.h"

#include <SDL.h>

#include <condition_variable>
#include <utility>

#include "platform/device/audio.h"

Speaker::Speaker() {
  open(nullptr);
  KScpAudio::setOutput(&mixer_);
  keeper_ = std::jthread([this](const std::stop_token& ending) { keepOpen(ending); });
}

Speaker::~Speaker() {
  KScpAudio::setOutput(nullptr);
  keeper_ = {};
  close();
}

void Speaker::open(const char* driver) {
  if (SDL_AudioInit(driver) != 0) return;
  SDL_AudioSpec format{};
  format.freq = Sounds::samplesPerSecond;
  format.format = AUDIO_F32SYS;
  format.channels = 1;
  format.samples = 1024;  // less than a frame
  format.userdata = this;
  format.callback = [](void* self, Uint8* buffer, int bytes) {
    auto& speaker = *static_cast<Speaker*>(self);
    speaker.plays_ = true;
    speaker.mixer_.mix({reinterpret_cast<float*>(buffer), bytes / sizeof(float)});
  };
  device_ = SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0);
  if (!device_) return;
  driver_ = SDL_GetCurrentAudioDriver();
  SDL_PauseAudioDevice(device_, 0);
}

void Speaker::close() {
  if (device_) SDL_CloseAudioDevice(std::exchange(device_, 0));
  SDL_AudioQuit();
}

/// When a sound server has gone, some drivers stop the device, and others ask for no more sound.
void Speaker::keepOpen(const std::stop_token& ending) {
  constexpr int pause = 2;  // seconds
  Samples unheard(size_t{pause} * Sounds::samplesPerSecond);
  std::mutex mutex;
  std::unique_lock lock(mutex);
  std::condition_variable_any wake;
  while (!ending.stop_requested()) {
    wake.wait_for(lock, ending, std::chrono::seconds(pause), [] { return false; });
    const bool plays = plays_.exchange(false) && SDL_GetAudioDeviceStatus(device_) != SDL_AUDIO_STOPPED;
    if (plays || ending.stop_requested()) continue;
    close();
    mixer_.mix(unheard);  // or all that has begun since would be heard at once
    open(driver_.c_str());
  }
  SDL_TLSCleanup();  // of the errors that SDL keeps for this thread
}
