// Where resource packages would be downloaded. There is no source whose packages could be checked, so none
// are accepted: whoever asks for one goes on with what is installed.
#pragma once

#include "core/value.h"

namespace SceneAutoUpPanel {
/// Asks for the extra package with the flag "DOWNLOADFLAG_EXTENDUPDATEQUICK", without one for the whole game.
/// Gives true when it takes the screen.
bool openSceneAutoUpPanel(const Value& flag);
}  // namespace SceneAutoUpPanel
