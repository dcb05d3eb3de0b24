// The running scene: switching to another one, its layers, and what open windows hide of it.
#pragma once

#include <string_view>

#include "platform/ui/element.h"

class HXUIFrame;

/// Root of the running scene's layout, or null.
HXUIFrame* getRunningFrame();

/// What an open window hides: nothing, the sprites and the main menu (a large pop-up), or the whole scene
/// with its controls (a full-screen window).
enum class Cover { Nothing, Sprites, Scene };

namespace GlobalFunc {
/// Both switch over three frames: a mask at the call, the transit scene in the next frame, then a full
/// cleanup and the new scene. Its root is a frame that the caller has built, or is built from a layout after
/// the cleanup.
void replaceScene(const Ref<HXUIElement>& frame);
void replaceSceneByName(std::string_view layout);

/// Frees what no scene uses any more. Quick: textures only, and not before the player has left the first
/// town.
void cleanup(bool quick = false);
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
/// Whether the running frame was built from that layout and stays.
bool isSceneRunning(std::string_view layout);
/// A switch to another scene has begun: what opens now goes with this one.
bool isSceneLeaving();

/// Whether a battle runs, not a town and nothing in between.
bool isInBattle();

/// A window that covers the scene opens or closes. Windows state their cover in their style and never call
/// this.
void setOpenWndOptimize(bool open, Cover cover);
/// Whether any open window covers the scene; the town then ignores the move stick.
bool isSceneCovered();
/// A town or battle scene is left: closed windows are counted anew until the next quick cleanup.
void resetCloseCount();
}  // namespace GlobalFunc
