/*
 * Does the common element work of windows and scenes: remembered lookup of children, veils that
 * catch touches, delayed steps, conversion of places and the standard buttons. Places go through
 * world space first, and from there into fractions of the screen or the space of another element.
 * Work that has to wait is tied to its element, either as an action on it or as a timer job that
 * it owns. The last functions load layouts while the game runs.
 */
#include "Global/View/UiHelper.h"

#include <algorithm>

#include "Global/Config/VersionFiles.h"
#include "Global/Debug/ByHand.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Scene/ResourcesManager.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Timer.h"
#include "Global/View/Positions.h"
#include "Global/View/WinAction.h"
#include "core/error.h"
#include "platform/io/files.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/touch.h"
#include "platform/ui/uisystem.h"
#include "platform/ui/widgets.h"

// ---- children by name

namespace {
// Climbs from the child towards the root. A null child, or one that was taken out of the parent's
// tree, ends at null and counts as not below.
bool isBelow(const HXUIElement* child, const HXUIElement& parent) {
  while (child && child != &parent) child = child->getParentElement();
  return child != nullptr;
}
}  // namespace

HXUIElement* ChildCache::find(const HXUIElement& parent, std::string_view name) {
  // The stored parent serves only for comparing addresses. It may be dead, so never read through
  // it.
  auto known = std::find_if(entries_.begin(), entries_.end(),
                            [&](const Entry& e) { return e.parent == &parent && e.name == name; });
  if (known != entries_.end()) {
    // A removed child, or another parent at the address of a dead one, must not be taken for the right one.
    if (HXUIElement* child = known->child.get(); isBelow(child, parent)) return child;
    // The stale entry goes before the new lookup, which keeps at most one entry for each parent
    // and name.
    entries_.erase(known);
  }
  HXUIElement* found = parent.getChildElement(std::string(name) + "_" + parent.getName());
  if (!found) found = parent.getChildElement(name);
  // A miss is not remembered, so a child that is added later is found by the next call.
  if (found) entries_.push_back({&parent, std::string(name), found});
  return found;
}

void ChildCache::missing(const HXUIElement& parent, std::string_view name, const HXUIElement* found) {
  // ChildCache::get has no return after its call of this function, so fail must raise and never
  // come back.
  fail(parent.getName() + ": element '" + std::string(name) +
       (found ? "' is a " + std::string(found->className()) : "' is missing"));
}

// ---- masks

Ref<HXUIElement> Util::createMaskLayer(double opacity, const MaskHoles& holes, Callback onTouch) {
  auto mask = HXUITouchLayer::create();
  mask->setSingleTouchHandler(
      callback([passes = holes.touch, onTouch](std::string_view event, double x, double y) {
        // False leaves the touch to what lies below, true keeps it. As only the beginning of a
        // touch gets further, onTouch runs once for each touch and not again while the finger
        // moves.
        if (event != "began") return false;
        if (passes && passes->contains({x, y})) return false;
        onTouch();
        return true;
      }));

  auto veil = HXUIColorLayer::create({0, 0, 0}, {960, 720}, opacity);
  if (!holes.touch) {
    mask->addChild(veil);
    return mask;
  }
  auto stencil = HXUIElement::create();
  for (const auto& hole : {holes.touch, holes.shown})
    if (hole) stencil->addChild(HXUI9Image::create("bg.png", {hole->w, hole->h}, {hole->x, hole->y}));
  // The stencil is made of the holes, so the veil is drawn only outside it.
  auto clipped = HXUIClippingNode::create(stencil, 0.5, true);
  clipped->addChild(veil);
  mask->addChild(clipped);
  return mask;
}

// ---- actions and places

void Util::CreateActionFunc(HXUIElement* element, const std::vector<ActionStep>& steps) {
  if (!element) return;
  // Without this, waiting steps of an earlier call would still run among the new ones.
  element->stopAllActions();
  // The sequences run side by side, not one after another: delays of 1 and 3 seconds end 1 and 3
  // seconds after the call, not 1 and 4.
  for (const ActionStep& step : steps)
    element->runUIAction(HXUIActionSequence::create(HXUIActionDelayTime::create(step.delay),
                                                    HXUIActionCall::create(step.work)));
}

namespace {
// Gives the world place of the anchor point, not of a corner. With a size of 200 by 100 and the
// anchor {0.5, 0.5}, the point {100, 50} of the element's own space is converted.
Point worldPlace(const HXUIElement& element) {
  const Size size = element.getContentSize();
  const Point anchor = element.getAnchorPoint();
  return element.convertToWorldSpace({anchor.x * size.w, anchor.y * size.h});
}
}  // namespace

Value Util::getElementPos(const HXUIElement* element) {
  if (!element) return nil;
  Point place = worldPlace(*element);
  Size screen = Director::windowSize();
  return list({place.x / screen.w, place.y / screen.h});
}

Rect Util::getmoveContainerShowRect(const HXUIScrollContainer& container) {
  const HXUIElement& content = *container.getMoveElement();
  const Size whole = content.getContentSize(), shown = container.getContentSize();
  const Point anchor = content.getAnchorPoint(), place = content.getPosition();
  // The content's anchor, measured in its own space, less its position gives the container's
  // corner as the content sees it. With anchor 0, a position of -300 and a shown height of 400,
  // the part from 300 to 700 shows. Scaling of the content is not taken into account.
  return {anchor.x * whole.w - place.x, anchor.y * whole.h - place.y, shown.w, shown.h};
}

Point Util::translateNodeSpaceToOtherNodeSpace(const HXUIElement& element, const HXUIElement& other) {
  return other.convertToNodeSpaceAuto(worldPlace(element));
}

// ---- windows and cells

void GlobalFunc::setWndButtonStatus(const HXUIElement& root, const StandardButtons& buttons) {
  // A StandardButtons made without arguments has a value for all three, so each button must exist
  // in the layout. Pass an empty value for one that the layout lacks.
  auto set = [&](std::string_view name, std::optional<bool> visible) {
    if (!visible) return;
    HXUIElement* button = root.getChildElement(name);
    check(button, root.getName() + ": standard button '" + std::string(name) + "' is missing");
    button->setVisible(*visible);
  };
  set("conCloseBtn", buttons.close);
  set("conBackBtn", buttons.back);
  set("conInfoBtn", buttons.info);
}

// One frame later, so that the cell is first laid out at its full size.
void GlobalFunc::doCellScaleEffect(HXUIElement& element, double seconds) {
  if (GlobalData.m_tTeach.m_bTeach) return;
  element.setVisible(false);
  auto popUp = [&element, seconds] {
    // The element may live on but have left the scene by now. It then stays hidden, and whoever
    // puts it back must show it.
    if (!element.isRunning()) return;
    element.setVisible(true);
    // Begin and end are both full size, so the cell doesn't grow from nothing: it swells to 1.18
    // and settles back.
    WinAction::scaleEffectInWithSprite(element, {1, 1}, {1, 1}, seconds);
  };
  // The lambda holds only a reference, so the element must be passed as the owner: that keeps the
  // job from running once it is gone.
  after(&element, 0, popUp);
}

// ---- testers and developers

bool GlobalFunc::chkQuickGm() { return GlobalData.m_bQuickGm; }

void GlobalFunc::reloadFile(std::string_view name, bool exact, bool rebuildMenu) {
  ResourcesManager::loadXmlByName(name, exact);
  ResourcesManager::doStartLoadingListQuick(true);
  if (rebuildMenu) Modules::tell("CellMainMenu:reCreateMenu");
}

void GlobalFunc::loadLocalFile(std::string_view name) {
  std::string path = InstallVersionInfo::findFilePath(name), shared = KEngine::getExternalPath();
  // The file must be found, and lie outside the external path. The test for an empty external path
  // is needed because every path starts with an empty text, which would rule out all files.
  bool isOwn = !path.empty() && (shared.empty() || !path.starts_with(shared));
  // Layouts only: code is compiled in.
  if (!isOwn || !path.ends_with(".xml") || !HXUISystem::loadUIFile(path))
    klog("loadLocalFile: nothing loaded for", name);
}
