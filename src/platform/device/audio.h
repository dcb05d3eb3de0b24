// The sound engine. It keeps a record of what it plays, and is heard once it has an output (speaker.h).
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

class Mixer;

namespace KScpAudio {
/// Sets the mixer that plays the sounds from now on; null: none does.
void setOutput(Mixer* mixer);
bool hasOutput();

/// These switch music and effects on and off. While off, they play on unheard.
void setMusicOpen(bool open);
void setEffectOpen(bool open);
void setBackgroundMusicVolume(double volume);
double getBackgroundMusicVolume();
void setEffectsVolume(double volume);
double getEffectsVolume();
void preloadEffect(std::string_view path);
void unloadEffect(std::string_view path);
void preloadBackgroundMusic(std::string_view path);
void playBackgroundMusic(std::string_view path, bool loop);
void stopBackgroundMusic();
void pauseBackgroundMusic();
void resumeBackgroundMusic();
/// Plays an effect, and gives its id, which is above 0.
int playEffect(std::string_view path, bool loop);
void stopEffect(int id);
void stopAllEffects();
void pauseAllEffects();
void resumeAllEffects();

/// These give the music heard now, the looping effects heard now by id, and the latest effects, oldest first.
/// Only tests call them.
std::string currentMusic();
std::map<int, std::string> loopingEffects();
std::vector<std::string> playedEffects();
}  // namespace KScpAudio
