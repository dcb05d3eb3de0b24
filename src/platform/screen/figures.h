// Simple figures in place of armatures whose pictures are missing. They show the kind, the facing and the
// animation.
#pragma once

#include "platform/screen/canvas.h"

class HXArmature;

void drawFigure(Canvas& canvas, const HXArmature& armature);
