// Shows the player firing a gun, beside its details.
#pragma once

class HXUIElement;
class Record;

/// Puts the preview to the right of a window's panel and centres the two. Nothing happens for other items
/// than guns, outside a town, and when the panel has one already.
void addGunPreview(HXUIElement& panel, const Record& item);
