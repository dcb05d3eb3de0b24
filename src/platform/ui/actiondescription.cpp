/*
 * Turns XML nodes into trees of actions, in two stages. The constructor finds the node's kind in a
 * constant table, keeps its description and does the same for the child nodes; create() then
 * builds a new tree from what was kept, as often as it is called. A second table ties attribute
 * names to setters.
 */
#include "platform/ui/actiondescription.h"

#include "platform/ui/armature.h"

namespace {
template <class A>
constexpr Kind<HXUIAction> kind(std::string_view name) {
  // The result is widened to the base type, so that makers of different classes fit into one
  // table.
  return {name, [] { return Ref<HXUIAction>(make<A>()); }};
}

constexpr Kind<HXUIAction> kinds[] = {
    kind<HXUIActionDelayTime>("DelayTime"),
    kind<HXUIActionShow>("Show"),
    kind<HXUIActionHide>("Hide"),
    kind<HXUIActionScaleTo>("ScaleTo"),
    kind<HXUIActionMoveTo>("MoveTo"),
    kind<HXUIActionMoveBy>("MoveBy"),
    kind<HXUIActionMoveByRelative>("MoveByRelative"),
    kind<HXUIActionJumpTo>("JumpTo"),
    kind<HXUIActionFadeTo>("FadeTo"),
    kind<HXUIActionTintTo>("TintTo"),
    kind<HXUIActionRotateBy>("RotateBy"),
    kind<HXUIActionRotateTo>("RotateTo"),
    kind<HXUIActionBezierTo>("BezierTo"),
    kind<HXUIArmatureAnimationById>("ArmatureAnimationById"),
    kind<HXUIActionSequence>("Sequence"),
    kind<HXUIActionSpawn>("Spawn"),
};

template <auto setter>
constexpr Attribute<HXUIAction> set(std::string_view name) {
  return attribute<HXUIAction, setter>(name);
}

// A name may stand here once for each class with such a setter: "moveX" has three entries, and
// "duration" has two because HXUIArmatureAnimationById is no Tween.
constexpr Attribute<HXUIAction> attributes[] = {
    set<&Tween::setDuration>("duration"),
    set<&Tween::setRateType>("rateType"),
    set<&Tween::setEase>("ease"),
    set<&HXUIActionScaleTo::setScaleX>("scaleX"),
    set<&HXUIActionScaleTo::setScaleY>("scaleY"),
    set<&HXUIActionMoveTo::setMoveX>("moveX"),
    set<&HXUIActionMoveTo::setMoveY>("moveY"),
    set<&HXUIActionMoveBy::setMoveX>("moveX"),
    set<&HXUIActionMoveBy::setMoveY>("moveY"),
    set<&HXUIActionMoveByRelative::setMoveX>("moveX"),
    set<&HXUIActionMoveByRelative::setMoveY>("moveY"),
    set<&HXUIActionJumpTo::setPosition>("pos"),
    set<&HXUIActionFadeTo::setOpacity>("opacity"),
    set<&HXUIActionTintTo::setColor>("color"),
    set<&HXUIActionRotateBy::setRotation>("rotation"),
    set<&HXUIActionRotateTo::setRotation>("rotation"),
    set<&HXUIActionBezierTo::setControlPoints>("controlPoints"),
    set<&HXUIActionBezierTo::setEndPoint>("endPoint"),
    set<&HXUIArmatureAnimationById::setAnimationId>("animationId"),
    set<&HXUIArmatureAnimationById::setAnimationScale>("animationScale"),
    set<&HXUIArmatureAnimationById::setDuration>("duration"),
    set<&HXUIActionSequence::setIsLoop>("loop"),
    set<&HXUIActionSequence::setRepeat>("repeat"),
    set<&HXUIAction::setFinishScpFunction>("finish"),
    set<&HXUIAction::setFinishScpFunctionData>("finishData"),
    set<&HXUIAction::setRemoveTarget>("removeTarget"),
};
}  // namespace

bool ActionDescription::isAction(const XmlNode& node) {
  return Description<HXUIAction>::kindOf(node, kinds) != nullptr;
}

// The node must have passed isAction(), since kindOf() gives null for others and is dereferenced
// here. The loop checks this for each child; one that is no action is reported and left out, and
// the others are kept.
ActionDescription::ActionDescription(const XmlNode& node)
    : own_(node, *Description<HXUIAction>::kindOf(node, kinds), attributes) {
  for (const XmlNode& step : node.children) {
    if (isAction(step))
      steps_.emplace_back(step);
    else
      reportError(node.name + ": \"" + step.name + "\" is no action");
  }
}

Ref<HXUIAction> ActionDescription::create() const {
  Ref<HXUIAction> action = own_.create();
  own_.set(*action);
  // The base setChildAction() fails, so steps below anything but a sequence or spawn show up here
  // and not when the description is read.
  for (const auto& step : steps_) action->setChildAction(step.create());
  return action;
}
