/*
 * Hangs armatures, layouts and images on a parent and ends or delays things by actions that run on
 * the element itself. What is added passes through one helper, which sets the place before the
 * element joins its parent. Armature files are requested only if the scene's list lacks them, so
 * the same name may be asked for again and again.
 */
#include "Battle/Effects/Effects.h"

#include <algorithm>

#include "Global/Debug/Switches.h"
#include "Global/Scene/ArmatureManager.h"
#include "core/error.h"
#include "core/random.h"
#include "platform/ui/images.h"
#include "platform/ui/uisystem.h"

namespace {
/// A delay and a call in one, without a sequence's list: hits start many of them.
class DelayedCall : public HXUIAction {
 public:
  DelayedCall(double seconds, Callback work) : left_(seconds), work_(std::move(work)) {}

 private:
  double step(HXUIElement&, double dt) override {
    left_ -= dt;
    // Gives -1 while time is left, afterwards the part of dt that it did not need: 0.1 s left and
    // a dt of 0.25 give 0.15. The tolerance keeps a rounding error from costing another frame.
    if (left_ > 1e-9) return -1;
    work_();
    return std::max(0.0, -left_);
  }

  double left_;
  Callback work_;
};

bool isLoaded(std::string_view armature) {
  static std::string skeleton;  // kept: monsters ask as they come
  return ArmatureManager::isInSceneList(skeleton.assign(armature).append(".xml"));
}

template <class Element>
Ref<Element> add(HXUIElement& parent, Ref<Element> element, Point place, int z) {
  element->setPosition(place);
  parent.addChild(element, z);
  return element;
}
}  // namespace

void Effects::runAfter(HXUIElement& element, double seconds, Callback work) {
  element.runUIAction(make<DelayedCall>(seconds, std::move(work)));
}

void Effects::removeAfter(HXUIElement& element, double seconds) {
  auto wait = delay(seconds);
  wait->setRemoveTarget(true);
  element.runUIAction(wait);
}

void Effects::shake(HXUIElement& element, double seconds, double distance) {
  // One draw sets both signs: above 50 goes to positive x, an even number to positive y. 51 gives
  // (1, -1), and each of the four diagonals has 25 of the 100 numbers.
  const int draw = Random::whole(1, 100);
  auto away = moveBy(seconds, Point{draw > 50 ? 1.0 : -1.0, draw % 2 ? -1.0 : 1.0} * distance);
  element.runUIAction(sequence(away, away->reverse()));
}

void Effects::loadArmature(std::string_view name, std::string_view pack) {
  if (isLoaded(name)) return;
  ArmatureManager::loadSceneArmature(std::string(name) + ".xml",
                                     std::string(pack.empty() ? name : pack) + ".plist");
}

void Effects::loadMonsterArmature(std::string_view model) {
  // For "mon001_1" this is the underscore, so the pack is "mon001". Without a match it is the end,
  // and the pack has the model's whole name.
  const auto variant =
      std::ranges::adjacent_find(model, [](char a, char b) { return a == '_' && b >= '0' && b <= '9'; });
  if (!isLoaded(model))
    ImagePreLoader::addAllImageFile("scene", {"armatures/" + std::string(model) + ".png"});
  loadArmature(model, {model.begin(), variant});
}

Ref<HXArmature> Effects::addArmature(HXUIElement& parent, std::string_view name, Point place, int z) {
  loadArmature(name);
  auto armature = HXArmature::create();
  armature->setArmatureName(name);
  armature->useBasePoint();
  armature->showBoxBones(!GOLBLE_SWITCH::DEBUG_HIDE_SPRITE_BOX);
  return add(parent, armature, place, z);
}

Ref<HXArmature> Effects::playOnce(HXUIElement& parent, std::string_view name, Point place, int z,
                                  int animation) {
  auto armature = addArmature(parent, name, place, z);
  armature->play(animation);
  // Read after play() has chosen the animation, since the removal must wait for that one to end.
  removeAfter(*armature, armature->getTimeLeft());
  return armature;
}

Ref<HXUIElement> Effects::addLayout(HXUIElement& parent, std::string_view name, Point place, int z) {
  Ref<HXUIElement> element = HXUISystem::createElement(name);
  if (!element) {  // tables name them, too; the hit or the buff that it shows must go on
    reportError(std::string(name) + " element create failed!");
    element = HXUIElement::create();
  }
  return add(parent, element, place, z);
}

Ref<HXUIImage> Effects::addImage(HXUIElement& parent, std::string_view file, Point place, int z) {
  auto image = HXUIImage::create();
  image->setFile(file);
  return add(parent, image, place, z);
}
