// Players as windows show them.
#pragma once

#include "Protocol/Player/PlayerDress.h"

class HXUIElement;

/// A player's figure that stands in a window, not on a map: dressed, with gun, wings and the glow of his
/// hand.
namespace UIRole {
enum class Facing { Front, Left, Right };
/// Makes a figure whose feet are at the element's origin.
Ref<HXUIElement> createElement(PlayerLook look, Facing facing);
}  // namespace UIRole

/// Puts the figure in place of what the element holds.
void showFigure(HXUIElement& place, const PlayerLook& look, UIRole::Facing facing = UIRole::Facing::Front);
