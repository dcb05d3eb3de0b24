#include "platform/device/speaker.h"

#include <SDL.h>

#include "platform/device/audio.h"

Speaker::Speaker() {
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return;
  SDL_AudioSpec format{};
  format.freq = Sounds::samplesPerSecond;
  format.format = AUDIO_F32SYS;
  format.channels = 1;
  format.samples = 1024;  // less than a frame
  format.userdata = &mixer_;
  format.callback = [](void* mixer, Uint8* buffer, int bytes) {
    static_cast<Mixer*>(mixer)->mix({reinterpret_cast<float*>(buffer), bytes / sizeof(float)});
  };
  device_ = SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0);
  if (!device_) return;
  KScpAudio::setOutput(&mixer_);
  SDL_PauseAudioDevice(device_, 0);
}

Speaker::~Speaker() {
  KScpAudio::setOutput(nullptr);
  if (device_) SDL_CloseAudioDevice(device_);
  if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}
