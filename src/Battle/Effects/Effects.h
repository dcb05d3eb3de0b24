// Short words for what the battle does with elements all the time. All of it runs on the time of the screen,
// stands still in a pause, and ends with its element.
#pragma once

#include "platform/ui/armature.h"

namespace Effects {
template <class... A>
Ref<HXUIActionSequence> sequence(Ref<A>... steps) {
  return make<HXUIActionSequence>(steps...);
}
template <class... A>
Ref<HXUIActionSequence> forever(Ref<A>... steps) {
  auto loop = sequence(steps...);
  loop->setIsLoop(true);
  return loop;
}
template <class... A>
Ref<HXUIActionSpawn> together(Ref<A>... actions) {
  return make<HXUIActionSpawn>(actions...);
}
inline auto delay(double seconds) { return HXUIActionDelayTime::create(seconds); }
inline auto call(Callback work) { return HXUIActionCall::create(std::move(work)); }
inline auto moveBy(double seconds, Point way) { return HXUIActionMoveBy::create(seconds, way); }
inline auto scaleTo(double seconds, double scale) { return HXUIActionScaleTo::create(seconds, scale); }
inline auto fadeTo(double seconds, double opacity) { return HXUIActionFadeTo::create(seconds, opacity); }

void runAfter(HXUIElement& element, double seconds, Callback work);
void removeAfter(HXUIElement& element, double seconds);
/// Moves an element that far along a random diagonal, and back.
void shake(HXUIElement& element, double seconds, double distance);
/// Takes an element from its parent and empties the reference, which may be empty already.
template <class Element>
void remove(Ref<Element>& element) {
  if (Ref<Element> gone = std::move(element)) gone->removeFromParentAndCleanup();
}

/// Lets the scene load an armature's files. Its texture pack has its name, unless another is given.
void loadArmature(std::string_view name, std::string_view pack = {});
/// Lets the scene load a monster's files. Its variants ("mon001_1", "mon001_2") share one texture pack, which
/// is named by what precedes the first underscore with a digit after it.
void loadMonsterArmature(std::string_view model);
// Each of these adds something to the parent and gives it.
/// Adds an armature that stands on its base point and plays nothing yet. An unknown one is added, too, and
/// shows nothing.
Ref<HXArmature> addArmature(HXUIElement& parent, std::string_view name, Point place = {}, int z = 0);
/// Adds an armature that plays one animation and goes.
Ref<HXArmature> playOnce(HXUIElement& parent, std::string_view name, Point place = {}, int z = 0,
                         int animation = 0);
/// Adds a layout, which plays by itself. An unknown one is a script error.
Ref<HXUIElement> addLayout(HXUIElement& parent, std::string_view name, Point place = {}, int z = 0);
Ref<HXUIImage> addImage(HXUIElement& parent, std::string_view file, Point place = {}, int z = 0);

/// Converts a point of one element to a point of another.
inline Point convert(const HXUIElement& from, Point point, const HXUIElement& to) {
  return to.convertToNodeSpaceAuto(from.convertToWorldSpace(point));
}
}  // namespace Effects
