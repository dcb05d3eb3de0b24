// The player's guild as the client knows it: his membership, its records and its red dots.
#pragma once

#include <string_view>

class Record;

namespace OwnGuild {
/// The states of a guild boss. A war boss has the same but the first.
namespace BossType {
constexpr int NotSummoned = 0, Killed = 1, Fled = 2, Fighting = 3;
}

bool isMember();
/// Gives the record "PlayerConsortia". It is made when there is none.
Record& data();
/// Gives the "ConsortiaInfo" of the player's guild. It is made when there is none.
Record& info();
/// Gives the contribution points that the player can spend.
int contribution();

/// Sets the red dot of one of the guild's pages. The guild has one while any of its pages has.
void setRedDot(std::string_view page, bool isNew);
/// Asks the server for the guild's red dots.
void checkRedDots();
}  // namespace OwnGuild
