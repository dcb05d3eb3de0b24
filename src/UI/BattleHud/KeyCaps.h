// The small signs on the controls that name their keys: elements named "keyCap".
#pragma once

class HXUIElement;

/// Shows all key signs below an element, if the device has keys.
void showKeyCaps(HXUIElement& controls);
