/*
 * Each function reads its member of PlayerInfoBase afresh through number, so no value is kept here
 * between calls, and integerOr supplies 0 where the record has no number.
 */
#include "Global/State/ThePlayer.h"

#include "Global/State/GlobalData.h"

namespace {
int number(std::string_view member) { return playerRecord("PlayerInfoBase").get(member).integerOr(0); }
}  // namespace

int ThePlayer::id() { return number("PlayerId"); }
int ThePlayer::level() { return number("PlayerLevel"); }
int ThePlayer::vipLevel() { return number("PlayerVipLevel"); }
int ThePlayer::combat() { return number("PlayerCombat"); }
int ThePlayer::gold() { return number("PlayerGold"); }
int ThePlayer::diamonds() { return number("PlayerTickets"); }
int ThePlayer::stamina() { return number("PlayerMobility"); }
