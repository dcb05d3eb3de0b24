// Music and effects under the player's switches, and the settings that the player keeps.
#pragma once

#include <optional>
#include <string_view>

#include "core/value.h"

/// Sounds are the files of GlobalDefine::tAudioDefine or any other. The development build (Win32) plays
/// nothing, unless it has a sound device.
namespace AudioMgr {
/// Once, at the start: takes up the saved switches.
void init();
/// Hands switches and volumes to the sound engine.
void setAudioStatus();
/// Silences the engine; the player's switches stay.
void setAudioStatusClose();

void preloadEffect(std::string_view file);
void unloadEffect(std::string_view file);
void preloadBackgroudMusic(std::string_view file);
void playBackGroudMusic(std::string_view file, bool loop);
/// Gives the id with which the effect can be stopped; none when it isn't played.
std::optional<int> playEffectMusic(std::string_view file, bool loop);
/// The sound of a button.
void playClick();
/// Stays silent while something more important (the boss warning) is heard.
std::optional<int> playEffectMusicExcludePrice(std::string_view file, bool loop, bool blocked);
/// Plays the effect several times, interval seconds apart.
void playEffectMusicEx(std::string_view file, int times, double interval);

double getEffectsVolume();
void setEffectsVolume(double volume);
double getBackgroundMusicVolume();
void setBackgroundMusicVolume(double volume);
void setEffectOpen(bool open);
void setMusicOpen(bool open);
bool getIsEffectOpened();
bool getIsMusicOpened();

void stopEffectMusicById(int id);
void stopAllEffects();
void stopBackgroundMusic();
void stopAll();
void pauseAll();
void resumeAll();
}  // namespace AudioMgr

namespace GlobalFunc {
void writeAudioConf();
void readAudioConf();
void writePlayerSysConf();
/// After each role login. Without a file the device and the build choose.
void readPlayerSysConf();
/// The account server's answer: the mail address bound to the player's own account.
void getAccountInfoCallBack(bool success, const Value& message, const Value& reply);
}  // namespace GlobalFunc
