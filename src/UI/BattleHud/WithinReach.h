// Keys and gamepad do what a finger could do with the controls of the scene, and no more.
#pragma once

class View;

/// Tells whether a finger could use that control now: it shows, and nothing lies over it.
bool isWithinReach(const View& control);
