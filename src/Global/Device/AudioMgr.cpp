/*
 * Keeps the player's two sound switches and two volumes and passes every change of them on to the
 * sound engine at once. init reads the saved switches, and until then both are off. Effects are
 * held back here while their switch is off; for music that is left to the engine, which has been
 * told the switch. Changing a switch doesn't save it: that takes a call of writeAudioConf.
 */
#include "Global/Device/AudioMgr.h"

#include "Global/Debug/DebugUnit.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Timer.h"
#include "core/error.h"
#include "platform/device/audio.h"

namespace {
bool musicOpen = false, effectOpen = false;
double musicVolume = 0.5, effectsVolume = 0.55;

// The platform is asked first, so a phone never gets as far as the question for an output device.
bool isMute() { return GlobalFunc::isWin32() && !KScpAudio::hasOutput(); }
}  // namespace

void AudioMgr::init() { GlobalFunc::readAudioConf(); }

void AudioMgr::setAudioStatus() {
  KScpAudio::setMusicOpen(musicOpen);
  KScpAudio::setEffectOpen(effectOpen);
  KScpAudio::setBackgroundMusicVolume(musicVolume);
  KScpAudio::setEffectsVolume(effectsVolume);
}

// Only the engine is told. The getters still give the player's choice, and setAudioStatus brings
// it back.
void AudioMgr::setAudioStatusClose() {
  KScpAudio::setMusicOpen(false);
  KScpAudio::setEffectOpen(false);
}

void AudioMgr::preloadEffect(std::string_view file) {
  if (!isMute()) KScpAudio::preloadEffect(file);
}

void AudioMgr::unloadEffect(std::string_view file) { KScpAudio::unloadEffect(file); }
void AudioMgr::preloadBackgroudMusic(std::string_view file) { KScpAudio::preloadBackgroundMusic(file); }

void AudioMgr::playBackGroudMusic(std::string_view file, bool loop) {
  if (!isMute()) KScpAudio::playBackgroundMusic(file, loop);
}

std::optional<int> AudioMgr::playEffectMusic(std::string_view file, bool loop) {
  if (!effectOpen || isMute()) return std::nullopt;
  return KScpAudio::playEffect(file, loop);
}

std::optional<int> AudioMgr::playEffectMusicExcludePrice(std::string_view file, bool loop, bool blocked) {
  return blocked ? std::nullopt : playEffectMusic(file, loop);
}

void AudioMgr::playClick() { playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_OTHER_CLICK, false); }

// Needs at least two plays and an interval above 0. With times 3 and interval 0.5 the plays start
// after 0, 0.5 and 1 seconds. Each looks at the effect switch when its turn comes, so switching
// effects off silences the rest. No ids are given back.
void AudioMgr::playEffectMusicEx(std::string_view file, int times, double interval) {
  check(times > 1, "AudioMgr:playEffectMusicEx nTimes[" + std::to_string(times) + "] need number");
  check(interval > 0, "AudioMgr:playEffectMusicEx nInterval[" + std::to_string(interval) + "] need number");
  // The name is copied into a string because the view may be gone when a later play starts.
  for (int i = 0; i < times; ++i)
    after(i * interval, [file = std::string(file)] { playEffectMusic(file, false); });
}

double AudioMgr::getEffectsVolume() { return effectsVolume; }
double AudioMgr::getBackgroundMusicVolume() { return musicVolume; }

void AudioMgr::setEffectsVolume(double volume) {
  effectsVolume = volume;
  KScpAudio::setEffectsVolume(volume);
}

void AudioMgr::setBackgroundMusicVolume(double volume) {
  musicVolume = volume;
  KScpAudio::setBackgroundMusicVolume(volume);
}

void AudioMgr::setEffectOpen(bool open) {
  effectOpen = open;
  KScpAudio::setEffectOpen(open);
}

void AudioMgr::setMusicOpen(bool open) {
  musicOpen = open;
  KScpAudio::setMusicOpen(open);
}

bool AudioMgr::getIsEffectOpened() { return effectOpen; }
bool AudioMgr::getIsMusicOpened() { return musicOpen; }

void AudioMgr::stopEffectMusicById(int id) { KScpAudio::stopEffect(id); }
void AudioMgr::stopAllEffects() { KScpAudio::stopAllEffects(); }
void AudioMgr::stopBackgroundMusic() { KScpAudio::stopBackgroundMusic(); }

void AudioMgr::stopAll() {
  stopAllEffects();
  stopBackgroundMusic();
}

void AudioMgr::pauseAll() {
  KScpAudio::pauseAllEffects();
  KScpAudio::pauseBackgroundMusic();
}

void AudioMgr::resumeAll() {
  KScpAudio::resumeAllEffects();
  KScpAudio::resumeBackgroundMusic();
}

// Only the switches are stored; the volumes are not part of this file.
void GlobalFunc::writeAudioConf() {
  writeFile(table({{"bMusicOpen", musicOpen}, {"bEffectOpen", effectOpen}}), "AudioConf");
}

void GlobalFunc::readAudioConf() {
  Value saved = readFile("AudioConf");
  // Without a saved table both switches are on, as for a new player. With one, a member that is
  // absent counts as off.
  musicOpen = !saved.isTable() || saved["bMusicOpen"].truthy();
  effectOpen = !saved.isTable() || saved["bEffectOpen"].truthy();
  AudioMgr::setAudioStatus();
}
