#include <SDL.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalDefine.h"
#include "platform/device/audio.h"
#include "platform/device/speaker.h"
#include "platform/io/files.h"
#include "platform/io/patterntable.h"
#include "platform/ui/uisystem.h"
#include "server/DataFiles.h"
#include "tests/support/files.h"

namespace {
using namespace GlobalDefine::tAudioDefine;

float peakOf(const Samples& samples) {
  float peak = 0;
  for (float sample : samples) peak = std::max(peak, std::abs(sample));
  return peak;
}

/// 1 for the same sound at any loudness, 0 for two that have nothing in common.
double likeness(const Samples& a, const Samples& b) {
  auto product = [](const Samples& x, const Samples& y) {
    return std::inner_product(x.begin(), x.begin() + std::min(x.size(), y.size()), y.begin(), 0.0);
  };
  return std::abs(product(a, b)) / std::sqrt(product(a, a) * product(b, b));
}

/// A WAV file of 8 bits and half the mixer's rate: a tenth of a second at half the greatest level.
Bytes steadyWave() {
  constexpr char head[] =
      "RIFF\xc1\x08\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x22\x56\0\0\x22\x56\0\0\1\0\x08\0data\x9d\x08\0\0";
  return Bytes(head, sizeof head - 1) + Bytes(2205, '\xc0');
}

class Heard : public testing::Test {
 protected:
  Heard() {
    HXUISystem::setPlatformInfo(GlobalDefine::Platform::PLATFORM_WIN32);
    KScpAudio::setOutput(&mixer);
    AudioMgr::init();
  }
  ~Heard() override { KScpAudio::setOutput(nullptr); }
  /// The peak of the next seconds.
  float listen(double seconds = 0.1) {
    Samples buffer(static_cast<size_t>(seconds * Sounds::samplesPerSecond));
    mixer.mix(buffer);
    return peakOf(buffer);
  }
  Mixer mixer;
};
}  // namespace

TEST(Sounds, EachKindIsShortSoftAndUnlikeTheOthers) {
  std::map<std::string_view, Samples> sounds;
  for (std::string_view kind : Sounds::kinds()) sounds[kind] = Sounds::sketch(kind);
  for (const auto& [kind, sound] : sounds) {
    SCOPED_TRACE(kind);
    EXPECT_LT(sound.size(), 2u * Sounds::samplesPerSecond);
    EXPECT_GT(peakOf(sound), 0.1);
    EXPECT_LT(peakOf(sound), 0.75);
    EXPECT_LT(std::abs(sound.front()) + std::abs(sound.back()), 0.001) << "it cracks";
    for (const auto& [otherKind, other] : sounds)
      EXPECT_TRUE(otherKind <= kind || likeness(sound, other) < 0.6) << otherKind;
  }
}

TEST(Sounds, EveryLineOfTheTableAndEveryGunIsHeard) {
  eachLine(HXFileUtil::getFileContent("sounds.txt").value(), [](const std::string& line, int) {
    EXPECT_FALSE(Sounds::named(line.substr(0, line.find_first_of(" *")) + ".mp3").empty()) << line;
  });
  const Ref<Table> guns = DataFiles::read("tables/guns.json");
  for (const Value& gun : guns->get("rows").table().items())
    EXPECT_FALSE(Sounds::named("music/" + gun["shootSe"].textOr("shoot001.mp3")).empty())
        << gun["id"].toText();
}

TEST_F(Heard, EffectsFollowSwitchVolumeAndPause) {
  AudioMgr::playClick();
  const float usual = listen();
  EXPECT_GT(usual, 0.05);
  EXPECT_EQ(listen(), 0);

  AudioMgr::setEffectsVolume(AudioMgr::getEffectsVolume() / 2);
  AudioMgr::playClick();
  EXPECT_NEAR(listen(), usual / 2, 0.005);

  const int alarm = AudioMgr::playEffectMusic(FIGHT_BOSS_WARNNING, true).value();
  KScpAudio::pauseAllEffects();
  EXPECT_EQ(listen(3), 0);
  AudioMgr::playClick();  // in the pause window
  EXPECT_GT(listen(), 0);
  AudioMgr::resumeAll();
  listen(3);
  EXPECT_GT(listen(0.5), 0) << "it loops";
  AudioMgr::setEffectOpen(false);
  EXPECT_EQ(listen(0.5), 0);
  AudioMgr::setEffectOpen(true);
  AudioMgr::stopEffectMusicById(alarm);
  EXPECT_EQ(listen(0.5), 0);
}

TEST_F(Heard, MusicNeedsAFileAndAFileTakesASketchsPlace) {
  HXFileUtil::makeDirectory(KEngine::getWritablePath() + "music");
  for (auto name : {"music/bg_town.wav", "music/fight_ko.wav"}) putFile(name, steadyWave());
  putFile("music/bg_fight.wav", steadyWave().substr(0, 30));
  EXPECT_NEAR(Sounds::named(FIGHT_KO).size(), 4410, 50);

  AudioMgr::playBackGroudMusic(BG_TOWN, true);
  listen(1);
  EXPECT_NEAR(listen(), 0.5 * AudioMgr::getBackgroundMusicVolume(), 0.05);
  AudioMgr::setMusicOpen(false);
  EXPECT_EQ(listen(), 0);
  AudioMgr::setMusicOpen(true);
  EXPECT_GT(listen(), 0);
  for (std::string_view damagedOrMissing : {BG_FIGHT, BG_FIGHT_BOSS}) {
    AudioMgr::playBackGroudMusic(damagedOrMissing, true);
    EXPECT_EQ(listen(), 0);
  }
}

TEST_F(Heard, ACrowdIsNoLouderThanOneAndNothingClips) {
  AudioMgr::playEffectMusic(FIGHT_GET_GOLD, false);
  const float one = listen(1);
  for (int i = 0; i < 100; ++i) AudioMgr::playEffectMusic(FIGHT_GET_GOLD, false);
  EXPECT_EQ(listen(1), one);

  AudioMgr::setEffectsVolume(1);
  for (int i = 0; i < 100; ++i)
    AudioMgr::playEffectMusic("effect_newteaching_" + std::to_string(i / 20), false);
  for (auto name : {FIGHT_KO, FIGHT_BOSS_WARNNING, EFFECT_FIGHT_WIN}) AudioMgr::playEffectMusic(name, false);
  const float all = listen(1);
  EXPECT_GT(all, 0.9);
  EXPECT_LT(all, 1);
}

TEST(Speaker, ComesBackAfterTheSoundServerHasGone) {
  SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
  const Speaker speaker;
  EXPECT_TRUE(KScpAudio::hasOutput());
  SDL_AudioQuit();
  for (int tries = 0; tries < 500 && !SDL_GetCurrentAudioDriver(); ++tries) SDL_Delay(20);
  EXPECT_STREQ(SDL_GetCurrentAudioDriver(), "dummy");
}
