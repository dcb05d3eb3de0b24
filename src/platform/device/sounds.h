// The sound of a name: a file if there is one, else a short sound sketched from the name.
#pragma once

#include <string_view>
#include <vector>

/// One channel of samples between -1 and 1.
using Samples = std::vector<float>;

namespace Sounds {
constexpr int samplesPerSecond = 44100;

/// Gives the WAV file of that name, whatever ending the name has; else the sketch that sounds.txt gives for
/// it; else nothing. Each is made once and lasts as long as the program.
const Samples& named(std::string_view path);

/// Lists the kinds of sketches: "shot", "coin" ...
std::vector<std::string_view> kinds();
/// Sketches a sound of that kind; an unknown kind gives an empty one. A pitch of 2 is an octave higher.
Samples sketch(std::string_view kind, double pitch = 1);
}  // namespace Sounds
