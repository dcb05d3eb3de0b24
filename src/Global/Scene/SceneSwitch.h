// The running scene: switching to another one, its layers, and what open windows hide of it.
#pragma once

#include <string_view>

#include "platform/ui/element.h"

class HXUIFrame;

/// Gives the root of the running scene's layout, or null.
HXUIFrame* getRunningFrame();

/// What an open window hides: nothing, the sprites and the main menu (a large pop-up), or the whole scene
/// with its controls (a full-screen window).
enum class Cover { Nothing, Sprites, Scene };

namespace GlobalFunc {
/// These switch to another scene over three frames: a mask at the call, the transit scene in the next frame,
/// then a full cleanup and the new scene. Its root is a frame that the caller has built, or is built from a
/// layout after the cleanup.
void replaceScene(const Ref<HXUIElement>& frame);
void replaceSceneByName(std::string_view layout);

/// Frees what no scene uses any more. Quick: textures only, and not before the player has left the first
/// town.
void cleanup(bool quick = false);
/// Gives freed memory back to the device.
void gcMemory();

// ---- layers of the running frame; the frame itself stands in for one that it lacks. A script error while
// none runs
HXUIElement& getWndParentNode();
HXUIElement& getPauseWndNode();
HXUIElement& getControlParentNode();
HXUIElement& getMapNode();
HXUIElement& getTeachControlParentNode();
void addInWndParentNode(const Ref<HXUIElement>& element, bool showAll = true, int order = 0);
void clearAllWnd();
/// Tells whether the running frame was built from that layout and stays.
bool isSceneRunning(std::string_view layout);
/// Tells whether a switch to another scene has begun. What opens now goes with the old one.
bool isSceneLeaving();

/// Tells whether a battle runs, not a town and nothing in between.
bool isInBattle();

/// Hides what an opening window covers, and shows it when the last such window closes. Windows state their
/// cover in their style and never call this.
void setOpenWndOptimize(bool open, Cover cover);
/// Tells whether any open window covers the scene. The town then ignores the move stick.
bool isSceneCovered();
/// Counts closed windows from the start again, since a scene is left. After some of them a quick cleanup
/// runs.
void resetCloseCount();
}  // namespace GlobalFunc
