// The distortions of the whole screen that go with the soldier's big skills. They run only with the effect
// setting "SPEC", on a device that has an effect sprite; otherwise all of this does nothing. Places are the
// map's.
#pragma once

#include "platform/ui/units.h"

class HXUIShaderContainer;

namespace ShaderManager {
/// Prepares the shaders once the world stands. They end when the container leaves the screen.
void initShader(HXUIShaderContainer& container);

void createRippleShader(Point centre);
/// Ends the ripples, at once or after so many seconds.
void closeRippleShader(double delay = 0);
void openBlackHoleShader(Point centre);
void closeBlackHoleShader();
/// Makes room for new trails, of which two can show.
void resetTrailShader();
void createTrailShader(Point from, Point to);
/// Lets the trails fade.
void closeTrailShader();
}  // namespace ShaderManager
