#include "platform/device/audio.h"

#include "core/sharedtext.h"

namespace {
constexpr size_t remembered = 1000;

struct Channel {
  bool isOpen = true, isPaused = false;
  double volume = 1;
  bool isHeard() const { return isOpen && !isPaused; }
};
Channel music, effects;
std::string musicFile;
std::map<int, std::string> loops;
SharedText played[remembered];  // a ring
size_t playedCount = 0;
int lastEffect = 0;
}  // namespace

void KScpAudio::setMusicOpen(bool open) { music.isOpen = open; }
void KScpAudio::setEffectOpen(bool open) { effects.isOpen = open; }
void KScpAudio::setBackgroundMusicVolume(double volume) { music.volume = volume; }
double KScpAudio::getBackgroundMusicVolume() { return music.volume; }
void KScpAudio::setEffectsVolume(double volume) { effects.volume = volume; }
double KScpAudio::getEffectsVolume() { return effects.volume; }
void KScpAudio::preloadEffect(std::string_view) {}
void KScpAudio::unloadEffect(std::string_view) {}
void KScpAudio::preloadBackgroundMusic(std::string_view) {}

void KScpAudio::playBackgroundMusic(std::string_view path, bool) {
  musicFile = path;
  music.isPaused = false;
}
void KScpAudio::stopBackgroundMusic() { musicFile.clear(); }
void KScpAudio::pauseBackgroundMusic() { music.isPaused = true; }
void KScpAudio::resumeBackgroundMusic() { music.isPaused = false; }

int KScpAudio::playEffect(std::string_view path, bool loop) {
  ++lastEffect;
  if (!effects.isOpen) return lastEffect;
  played[playedCount++ % remembered] = path;
  if (loop) loops.emplace(lastEffect, path);
  return lastEffect;
}
void KScpAudio::stopEffect(int id) { loops.erase(id); }
void KScpAudio::stopAllEffects() { loops.clear(); }
void KScpAudio::pauseAllEffects() { effects.isPaused = true; }
void KScpAudio::resumeAllEffects() { effects.isPaused = false; }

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
