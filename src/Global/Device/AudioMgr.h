// Music and effects under the player's switches, and the settings that the player keeps.
#pragma once

#include <optional>
#include <string_view>

#include "core/value.h"

/// Sounds are the files of GlobalDefine::tAudioDefine or any other. The development build (Win32) plays
/// nothing, unless it has a sound device.
namespace AudioMgr {
/// Takes up the saved switches. It is called once, at the start.
void init();
/// Hands switches and volumes to the sound engine.
void setAudioStatus();
/// Silences the engine; the player's switches stay.
void setAudioStatusClose();

void preloadEffect(std::string_view file);
void unloadEffect(std::string_view file);
void preloadBackgroudMusic(std::string_view file);
void playBackGroudMusic(std::string_view file, bool loop);
/// Plays an effect. Gives the id with which it can be stopped, or none when it isn't played.
std::optional<int> playEffectMusic(std::string_view file, bool loop);
/// Plays the sound of a button.
void playClick();
/// Plays an effect unless it is blocked by a more important sound, such as the boss warning.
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

/// Stops an effect by the id that playing it gave. Only tests call this so far.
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
/// Reads the player's settings, after each role login. Without a file the device and the build choose them.
void readPlayerSysConf();
/// Takes the account server's answer: the mail address bound to the player's own account.
void getAccountInfoCallBack(bool success, const Value& message, const Value& reply);
}  // namespace GlobalFunc
