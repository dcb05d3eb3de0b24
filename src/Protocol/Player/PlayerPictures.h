// The pictures that stand for a player: head, VIP badge and figure.
#pragma once

#include <optional>
#include <string>

#include "core/value.h"

class HXUIImage;

namespace PlayerProcess {
/// Shows the head picture of {nLoginType, nPlayerSex, sPlayerIco, nPlayerId}. Who has signed in through a
/// channel (type 2) has a picture there, which shows once it is loaded; `self`: it is the player's own.
void setPlayerIcon(HXUIImage& image, const Table& head, bool self = false);
/// Shows the head picture of a player whose type isn't told: an empty sPlayerIco means the usual one. Only
/// tests call this so far.
void setPlayerIconOther(HXUIImage& image, const Table& head);
void setPlayerIconSelf(HXUIImage& image);
/// Shows the usual picture of the player's sex.
void setArenaIconSelf(HXUIImage& image);

/// Gives the badge of a VIP level, with its number or without; grey for level 0.
std::string getVipImg(int level, bool showLevel = false);
enum class Figure { Half, Whole };
/// Gives the figure of a sex, or without one that of the player's.
std::string getHalfBodyImg(std::optional<int> sex = {}, Figure figure = Figure::Half);
}  // namespace PlayerProcess
