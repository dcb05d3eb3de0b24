// Words that rise over a sprite, some of them with a number.
#pragma once

#include <optional>

class GameSprite;

namespace JumpFont {
enum Kind {
  TEXT_HP = 1,
  TEXT_REBOUND,
  TEXT_GOLD,
  TEXT_BULLET_RECOVERY,
  TEXT_BULLET_ATT_UOP,  // stronger bullets
  TEXT_FAN_TAN_DUN,     // the shield that gives damage back
  TEXT_WU_DI_DUN,       // the shield that lets nothing through
  TEXT_RONG_YU,         // honour
  TEXT_HU_ZHAO,         // what a shield absorbs
  TEXT_DI_DANG,         // what it has absorbed of a hit
  TEXT_ATT,
  TEXT_CHANGE_GUN,
  TEXT_MISS,
  TEXT_CONFUSION,
  TEXT_BLINDNESS,
  TEXT_IMPRISON,
  TEXT_SILENT,
  TEXT_BLIND,
  TEXT_DRUG,
  TEXT_FIRING,
  TEXT_DIKANG  // a power shield resists a hit
};
/// Shows a word over a sprite, with a value or without. The kind gives the value's sign. Nothing shows when a
/// kind without digits gets a value.
void showGeneralTetEffByImg(const GameSprite& sprite, Kind kind, std::optional<double> value = {});
}  // namespace JumpFont
