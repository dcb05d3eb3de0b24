// The one-line talks of a new player's first minutes.
#pragma once

#include <functional>
#include <optional>
#include <string_view>

enum class Speaker { Soldier, Pet, Genie };

/// Opens the talk. `text` is the key of the line. With a talk time it ends by itself.
void _talking(Speaker speaker, std::string_view text, std::function<void()> ended,
              std::optional<double> talkTime = {});
