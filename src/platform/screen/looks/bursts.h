// Light, sparks and smoke. Each runs its course in one pass of the figure's animation.
#pragma once

#include "platform/screen/posing.h"

namespace Light {
constexpr Color fire{255, 140, 44}, gold{255, 214, 96}, ice{130, 214, 255}, thunder{176, 150, 255},
    venom{150, 226, 70}, blood{255, 70, 70};
/// The soldier's own fire burns blue, unlike any that hurts him.
constexpr Color ownFire{60, 150, 255};
}  // namespace Light

void drawSparks(Figure& f, Point centre, double radius, Color light);
void drawShockwave(Figure& f, Point centre, double radius, Color light);
void drawExplosion(Figure& f, Point centre, double radius, Color light);
/// Draws specks that rise around somebody. They go on as long as the animation loops.
void drawMotes(Figure& f, Color light, double opacity = 1);
/// Draws flames that stand on the ground. They go on as long as the animation loops.
void drawFlames(Figure& f, Point foot, Size size, Color light);
/// Draws lightning, which is bent anew in each picture.
void drawLightning(Figure& f, Point from, Point to, Color light);
