#include "platform/device/audio.h"

#include "core/sharedtext.h"
#include "platform/device/mixer.h"

namespace {
constexpr size_t remembered = 1000;

struct Channel {
  Mixer::Channel mixed;
  bool isOpen = true, isPaused = false;
  double volume = 1;
  bool isHeard() const { return isOpen && !isPaused; }
};
Channel music{Mixer::Music}, effects{Mixer::Effects};
Mixer* output = nullptr;
std::string musicFile;
std::map<int, std::string> loops;
SharedText played[remembered];  // a ring
size_t playedCount = 0;
int lastEffect = 0;

void applyVolumes() {
  if (!output) return;
  for (const Channel& channel : {music, effects})
    output->setVolume(channel.mixed, channel.isOpen ? channel.volume : 0);
}

void setPaused(Channel& channel, bool paused) {
  channel.isPaused = paused;
  if (output) output->setPaused(channel.mixed, paused);
}
}  // namespace

void KScpAudio::setOutput(Mixer* mixer) {
  output = mixer;
  applyVolumes();
}
bool KScpAudio::hasOutput() { return output != nullptr; }

void KScpAudio::setMusicOpen(bool open) {
  music.isOpen = open;
  applyVolumes();
}
void KScpAudio::setEffectOpen(bool open) {
  effects.isOpen = open;
  applyVolumes();
}
void KScpAudio::setBackgroundMusicVolume(double volume) {
  music.volume = volume;
  applyVolumes();
}
void KScpAudio::setEffectsVolume(double volume) {
  effects.volume = volume;
  applyVolumes();
}
double KScpAudio::getBackgroundMusicVolume() { return music.volume; }
double KScpAudio::getEffectsVolume() { return effects.volume; }

void KScpAudio::preloadEffect(std::string_view path) {
  if (output) Sounds::named(path);
}
void KScpAudio::unloadEffect(std::string_view) {}
void KScpAudio::preloadBackgroundMusic(std::string_view path) { preloadEffect(path); }

void KScpAudio::playBackgroundMusic(std::string_view path, bool loop) {
  stopBackgroundMusic();
  musicFile = path;
  music.isPaused = false;
  if (output) output->play(Mixer::Music, 0, Sounds::named(path), loop);
}
void KScpAudio::stopBackgroundMusic() {
  musicFile.clear();
  if (output) output->stopAll(Mixer::Music);
}
void KScpAudio::pauseBackgroundMusic() { setPaused(music, true); }
void KScpAudio::resumeBackgroundMusic() { setPaused(music, false); }

int KScpAudio::playEffect(std::string_view path, bool loop) {
  ++lastEffect;
  if (!effects.isOpen) return lastEffect;
  played[playedCount++ % remembered] = path;
  if (loop) loops.emplace(lastEffect, path);
  if (output) output->play(Mixer::Effects, lastEffect, Sounds::named(path), loop);
  return lastEffect;
}
void KScpAudio::stopEffect(int id) {
  loops.erase(id);
  if (output) output->stop(id);
}
void KScpAudio::stopAllEffects() {
  loops.clear();
  if (output) output->stopAll(Mixer::Effects);
}
void KScpAudio::pauseAllEffects() { setPaused(effects, true); }
void KScpAudio::resumeAllEffects() { setPaused(effects, false); }

std::string KScpAudio::currentMusic() { return music.isHeard() ? musicFile : std::string(); }
std::map<int, std::string> KScpAudio::loopingEffects() {
  return effects.isHeard() ? loops : std::map<int, std::string>();
}
std::vector<std::string> KScpAudio::playedEffects() {
  std::vector<std::string> latest;
  for (size_t i = playedCount - std::min(playedCount, remembered); i < playedCount; ++i)
    latest.push_back(played[i % remembered].text());
  return latest;
}
