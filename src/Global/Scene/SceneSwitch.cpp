/*
 * Switches scenes by way of a transit scene, frees memory between them, finds the layers of the
 * running frame and hides what open windows cover. A switch marks the old scene as leaving, shows
 * the transit scene, cleans up and only then shows the new root. The layer getters work on the
 * frame that runs at the moment of the call. Windows report opening and closing to
 * setOpenWndOptimize, whose counters decide what is visible and when a quick cleanup is due.
 */
#include "Global/Scene/SceneSwitch.h"

#include <malloc.h>

#include <functional>
#include <string>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Scene/ArmatureManager.h"
#include "Global/Scene/Playing.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Timer.h"
#include "Global/View/UiHelper.h"
#include "core/error.h"
#include "platform/device/bridges.h"
#include "platform/io/files.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/images.h"
#include "platform/ui/uisystem.h"

HXUIFrame* getRunningFrame() {
  HXUIElement* scene = Director::runningScene();
  if (!scene) return nullptr;
  for (const auto& child : scene->getChildren())
    if (HXUIFrame* frame = HXUIFrame::scpTo(child.get())) return frame;
  return nullptr;
}

// ---- switching

namespace {
using MakeRoot = std::function<Ref<HXUIElement>()>;

// Needs no reset after a switch: isSceneLeaving compares it with the running scene, which is
// another one by then.
Weak<HXUIElement> leaving;

/// Blocks the touches at once and fades the running scene.
void leaveRunningScene() {
  HXUIElement* scene = Director::runningScene();
  leaving = scene;
  if (!scene) return;
  Ref<HXUIElement> mask = Util::createMaskLayer(1);
  scene->addChild(mask, 99999);
  mask->getChildren()[0]->runUIAction(HXUIActionFadeTo::create(Config::get("m_nFadeInTime").number(), 155));
}

void showScene(const Ref<HXUIElement>& root) {
  Ref<HXUIElement> scene = Director::newScene();
  scene->addChild(root);
  Director::runScene(scene);
}

Ref<HXUIElement> buildRoot(const std::string& layout) {
  Ref<HXUIElement> root = HXUISystem::createElement(layout);
  check(bool(root), "no layout for the scene '" + layout + "'");
  return root;
}

/// The transit scene holds nothing of the old one, so that all of it can be freed before the new one comes.
void switchThroughTransit(const MakeRoot& makeRoot) {
  leaveRunningScene();
  // The order matters: the cleanup runs while only the transit scene shows, and a root made by
  // name is built after it, so old and new resources need not fit in memory together. The flag is
  // cleared just before the new scene is shown.
  auto enterNewScene = [makeRoot] {
    debuglog("the old scene is left");
    GlobalFunc::cleanup();
    Ref<HXUIElement> root = makeRoot();
    GlobalData.m_bInToReleaseScene = false;
    showScene(root);
    debuglog("the scene is built", root->getName());
  };
  after(0, [enterNewScene] {
    GlobalData.m_bInToReleaseScene = true;
    showScene(buildRoot("SceneLoading"));
    after(0, enterNewScene);
  });
}
}  // namespace

void GlobalFunc::replaceScene(const Ref<HXUIElement>& frame) {
  check(bool(frame), "replaceScene: no frame");
  // The frame exists already, and the lambda's reference keeps it alive through the transit.
  switchThroughTransit([frame] { return frame; });
}

void GlobalFunc::replaceSceneByName(std::string_view layout) {
  // Checked now, so that a wrong name fails in the caller while the old scene still stands. The
  // name is copied below because the view may be gone when the lambda runs.
  check(HXUISystem::hasLayout(layout), "replaceSceneByName: no layout '" + std::string(layout) + "'");
  switchThroughTransit([name = std::string(layout)] { return buildRoot(name); });
}

// ---- memory

void GlobalFunc::cleanup(bool quick) {
  static int sinceCollection = 0;
  if (quick && !GlobalData.m_bNotFirstIntoGame) return;
  // A quick cleanup happens within a scene that goes on, so the scene's pictures and animations
  // stay.
  if (!quick) {
    ImagePreLoader::releaseAll("scene");
    ImagePreLoader::releaseAll("normal");
    ArmatureManager::unloadSceneArmature();
  }
  Bridge::call("HXDataFile", "removeAllUnusePlist");
  if (Config::getPrintTextrueInfo()) KEngine::print(dumpKeepCachedTextureInfo());
  ++sinceCollection;
  // Full cleanups trim memory on the third call and then on every second one, as the count
  // restarts at 1: 1, 2, 3 (trim), 2, 3 (trim). A quick cleanup that gets this far trims each time
  // and restarts the count too.
  if (!quick && sinceCollection < 3) return;
  sinceCollection = 1;
  gcMemory();
}

/// Gives memory that was freed back to the device.
void GlobalFunc::gcMemory() {
  // uordblks is the number of bytes in use on the heap, logged here in units of 1024.
  auto logMemory = [](const char* when) { klog(when, mallinfo2().uordblks / 1024, Util::getClockTime()); };
  logMemory("gcMemory before");
  malloc_trim(0);
  logMemory("gcMemory after");
}

// ---- layers

namespace {
/// Looked up once for each frame.
HXUIElement& layer(std::string_view name) {
  static Weak<HXUIElement> knownFrame;
  static ChildCache known;
  HXUIFrame* frame = getRunningFrame();
  check(frame, "no scene with layers runs");
  // The weak reference becomes null when its frame dies, so a new frame at the same address is not
  // mistaken for the old one and the cache is dropped.
  if (knownFrame != frame) known.reset();
  knownFrame = frame;
  HXUIElement* found = known.find(*frame, name);
  // A frame that lacks the layer stands in for it, so callers get a valid element but can't assume
  // that it is a separate one.
  return found ? *found : *frame;
}
}  // namespace

HXUIElement& GlobalFunc::getWndParentNode() { return layer("wndContainer"); }
HXUIElement& GlobalFunc::getPauseWndNode() { return layer("wndPauseContainer"); }
HXUIElement& GlobalFunc::getControlParentNode() { return layer("controlContainer"); }
HXUIElement& GlobalFunc::getMapNode() { return layer("mainContainer"); }
HXUIElement& GlobalFunc::getTeachControlParentNode() { return layer("TeachContainer"); }

void GlobalFunc::addInWndParentNode(const Ref<HXUIElement>& element, bool showAll, int order) {
  check(bool(element), "addInWndParentNode: no element");
  element->setShowAll(showAll);
  getWndParentNode().addChild(element, order);
}

void GlobalFunc::clearAllWnd() {
  getWndParentNode().removeAllChildrenWithCleanup();
  getPauseWndNode().removeAllChildrenWithCleanup();
}

bool GlobalFunc::isInBattle() { return Playing::controller() && Playing::controller()->isBattle(); }

bool GlobalFunc::isSceneRunning(std::string_view layout) {
  HXUIFrame* frame = getRunningFrame();
  return frame && frame->getName() == layout && !isSceneLeaving();
}

bool GlobalFunc::isSceneLeaving() { return leaving && leaving == Director::runningScene(); }

// ---- what open windows hide

namespace {
// The two counters tell how many open windows cover the sprites or the whole scene; closes counts
// from 1 towards the next quick cleanup.
int openOverSprites = 0, openOverScene = 0, closes = 1;

void showMapAndControls(bool visible) {
  HXUIFrame* frame = getRunningFrame();
  if (!frame) return;
  for (HXUIElement* layer : {&GlobalFunc::getMapNode(), &GlobalFunc::getControlParentNode()})
    if (layer != frame)
      layer->setVisible(visible);  // a frame without the layer would hide the window as well
}

void showMenus(bool visible) {
  for (auto menu : {"CellMainMenu", "CellChatMessage", "WndAwardMain", "WndLotteryMain"})
    Modules::tell(std::string(menu) + ":setCanSee", visible);
}

void countClose() {
  // With a setting of 3, closes goes from 1 to 2 and 3, and the third close restarts it and cleans
  // up. The cleanup is put off with after(0), so it does not run inside the closing call.
  if (closes < Config::get("m_nRemoveUnusedTime").number()) {
    ++closes;
    return;
  }
  closes = 1;
  after(0, [] { GlobalFunc::cleanup(true); });
}
}  // namespace

// Has to be called once for opening and once for closing, with the same cover, or the counters no
// longer match the open windows. Windows that cover nothing are ignored and do not count as closes
// either.
void GlobalFunc::setOpenWndOptimize(bool open, Cover cover) {
  if (cover == Cover::Nothing) return;
  int& count = cover == Cover::Scene ? openOverScene : openOverSprites;
  if (open)
    ++count;
  else if (count > 0)
    --count;
  SceneController* running = Playing::controller();
  // Things are hidden at each opening but shown again only when the last window of that cover
  // closes: with two open, the count goes from 2 to 1 and nothing changes, then to 0 and the map
  // returns.
  if (open || count == 0) {
    if (cover == Cover::Scene)
      showMapAndControls(!open);
    else if (running)
      running->setAllSpriteVisible(!open);
  }
  if (open && running) running->setRoleStand();
  // The menus wait for both counters, as a window of the other cover may still be open.
  if (open || !isSceneCovered()) showMenus(!open);
  if (!open) countClose();
}

bool GlobalFunc::isSceneCovered() { return openOverScene > 0 || openOverSprites > 0; }
void GlobalFunc::resetCloseCount() { closes = 1; }
