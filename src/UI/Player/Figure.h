// Players as windows show them.
#pragma once

#include "Protocol/Player/PlayerDress.h"

class HXUIElement;

/// Puts the figure, standing and seen from the front, in place of what the element holds.
void showFigure(HXUIElement& place, const PlayerLook& look);
