#include "platform/device/sounds.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <memory>
#include <numbers>
#include <random>
#include <sstream>

#include "platform/io/files.h"
#include "platform/io/patterntable.h"

namespace {
enum Voice { Tone, Noise };

/// A part of a sketch. It starts softly, glides from one frequency to the other, and dies away. Noise is
/// muffled above its frequency.
struct Note {
  Voice voice;
  double start, seconds, fromHz, toHz, loudness;
};

/// What is heard many times a second is short and quiet.
const std::map<std::string_view, std::vector<Note>> sketches{
    {"click", {{Tone, 0, 0.05, 900, 700, 0.25}}},
    {"open", {{Tone, 0, 0.09, 523, 523, 0.2}, {Tone, 0.06, 0.14, 784, 784, 0.2}}},
    {"close", {{Tone, 0, 0.07, 587, 587, 0.18}, {Tone, 0.05, 0.11, 392, 392, 0.2}}},
    {"shot", {{Noise, 0, 0.08, 2600, 600, 0.2}, {Tone, 0, 0.07, 240, 90, 0.2}}},
    {"zap", {{Tone, 0, 0.13, 1300, 280, 0.15}}},
    {"whoosh", {{Noise, 0, 0.28, 400, 1800, 0.26}}},
    {"hit", {{Tone, 0, 0.06, 380, 160, 0.25}, {Noise, 0, 0.04, 1600, 700, 0.17}}},
    {"clang", {{Tone, 0, 0.16, 620, 610, 0.12}, {Tone, 0, 0.1, 1710, 1690, 0.06}}},
    {"hurt", {{Tone, 0, 0.2, 330, 150, 0.35}, {Noise, 0, 0.06, 1200, 400, 0.12}}},
    {"blast", {{Noise, 0, 0.7, 1100, 90, 0.35}, {Tone, 0, 0.45, 110, 40, 0.35}}},
    {"roar", {{Noise, 0, 0.55, 260, 140, 0.2}, {Tone, 0, 0.5, 96, 70, 0.16}, {Tone, 0, 0.5, 121, 84, 0.16}}},
    {"coin", {{Tone, 0, 0.05, 988, 988, 0.14}, {Tone, 0.04, 0.16, 1319, 1319, 0.14}}},
    {"power", {{Tone, 0, 0.35, 260, 880, 0.22}, {Tone, 0.05, 0.3, 390, 1320, 0.1}}},
    {"alarm",
     {{Tone, 0, 0.45, 370, 494, 0.3}, {Tone, 0.5, 0.45, 370, 494, 0.3}, {Tone, 1, 0.45, 370, 494, 0.3}}},
    {"win",
     {{Tone, 0, 0.2, 523, 523, 0.25},
      {Tone, 0.13, 0.2, 659, 659, 0.25},
      {Tone, 0.26, 0.2, 784, 784, 0.25},
      {Tone, 0.39, 0.7, 1047, 1047, 0.25}}},
    {"lose",
     {{Tone, 0, 0.35, 392, 392, 0.28},
      {Tone, 0.28, 0.35, 311, 311, 0.28},
      {Tone, 0.56, 0.8, 262, 247, 0.28}}},
};

size_t samplesIn(double seconds) { return static_cast<size_t>(seconds * Sounds::samplesPerSecond); }

void addNote(Samples& samples, const Note& note, double pitch) {
  constexpr double attack = 0.004;  // seconds; a sudden start would crack
  const size_t first = samplesIn(note.start), count = samplesIn(note.seconds);
  samples.resize(std::max(samples.size(), first + count));
  std::minstd_rand hiss;  // its own, so that a sound changes none of the game's chances
  std::uniform_real_distribution<double> level(-1, 1);
  double phase = 0, muffled = 0, twiceMuffled = 0;
  for (size_t i = 0; i < count; ++i) {
    const double done = static_cast<double>(i) / static_cast<double>(count);
    const double hertz = pitch * note.fromHz * std::pow(note.toHz / note.fromHz, done);
    const double step = std::min(1.0, 2 * std::numbers::pi * hertz / Sounds::samplesPerSecond);
    phase += step;
    muffled += step * (level(hiss) - muffled);
    twiceMuffled += step * (muffled - twiceMuffled);
    const double wave = note.voice == Tone ? 0.85 * std::sin(phase) + 0.15 * std::sin(2 * phase)
                                           : std::tanh(2 * twiceMuffled / std::sqrt(step));
    const double envelope = std::min(1.0, done * note.seconds / attack) * (1 - done) * (1 - done);
    samples[first + i] += static_cast<float>(note.loudness * envelope * wave);
  }
}

/// Empty when the bytes are no WAV file.
Samples decode(const Bytes& file) {
  SDL_AudioSpec format;
  Uint8* raw = nullptr;
  Uint32 size = 0;
  if (file.empty() ||
      !SDL_LoadWAV_RW(SDL_RWFromConstMem(file.data(), int(file.size())), 1, &format, &raw, &size))
    return {};
  const std::unique_ptr<Uint8, void (*)(Uint8*)> wave(raw, SDL_FreeWAV);
  SDL_AudioCVT conversion;
  if (SDL_BuildAudioCVT(&conversion, format.format, format.channels, format.freq, AUDIO_F32SYS, 1,
                        Sounds::samplesPerSecond) < 0)
    return {};
  Samples samples(size_t(size) * conversion.len_mult / sizeof(float) + 1);  // it converts in place
  conversion.buf = reinterpret_cast<Uint8*>(samples.data());
  conversion.len = int(size);
  std::copy_n(raw, size, conversion.buf);
  if (SDL_ConvertAudio(&conversion) != 0) return {};
  return {samples.begin(), samples.begin() + conversion.len_cvt / sizeof(float)};
}

Samples make(std::filesystem::path path) {
  Samples recorded = decode(HXFileUtil::getBytesFromFile(path.replace_extension(".wav").string()));
  if (!recorded.empty()) return recorded;
  static const PatternTable table("sounds.txt");
  std::istringstream line(table.find(path.stem().string()));
  std::string kind;
  double pitch = 1;
  line >> kind >> pitch;
  return Sounds::sketch(kind, pitch);
}
}  // namespace

const Samples& Sounds::named(std::string_view path) {
  static std::map<std::string, Samples, std::less<>> made;
  const auto known = made.find(path);
  return (known != made.end() ? known : made.emplace(path, make(path)).first)->second;
}

std::vector<std::string_view> Sounds::kinds() {
  std::vector<std::string_view> names;
  for (const auto& [name, notes] : sketches) names.push_back(name);
  return names;
}

Samples Sounds::sketch(std::string_view kind, double pitch) {
  Samples samples;
  if (const auto notes = sketches.find(kind); notes != sketches.end())
    for (const Note& note : notes->second) addNote(samples, note, pitch);
  return samples;
}
