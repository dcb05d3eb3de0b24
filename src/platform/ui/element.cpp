/*
 * Keeps the tree of elements, their placement on the screen, and the schedules, actions and
 * handlers that run on them. Children are sorted by drawing order, and searches rely on that.
 * Entering the running scene puts an element on the director's lists for whatever work it has, and
 * leaving takes it off and drops its schedule and actions. Handlers may change the tree in the
 * middle of most operations here, so loops go over copies, references are held across calls, and
 * state is set before a handler runs.
 */
#include "platform/ui/element.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/error.h"
#include "core/registry.h"
#include "platform/ui/action.h"
#include "platform/ui/director.h"

SCP_METHODS(HXUIElement)

namespace {
std::string nameOf(const Object& object, std::string_view method) {
  return std::string(object.className()) + "." + std::string(method);
}

bool isNamedFunction(std::string_view name) { return name.find_first_of(":.") != name.npos; }

/// The name is a copy, since the call may free what holds it.
void callNamedFunction(std::string name, Args args) {
  if (Callback function = NamedFunctions::find(name))
    guarded([&] { return name; }, [&] { function.invoke(args); });
  else
    reportError(name + " missing");
}
}  // namespace

HXUIElement::HXUIElement() = default;

HXUIElement::~HXUIElement() {
  // A child may outlive its parent through a reference held elsewhere, and must not point back to
  // freed memory.
  for (auto& child : children_) child->parent_ = nullptr;
}

// ---- tree

namespace {
constexpr auto orderOf = [](const Ref<HXUIElement>& element) { return element->getZOrder(); };

/// Moves a child to another's place; those between close up. A Ref is only a pointer, so they go as one block
/// of bytes: one by one, that was half the work of a very large battle.
void shift(Ref<HXUIElement>& child, Ref<HXUIElement>& place) {
  static_assert(sizeof child == sizeof(void*));
  Ref<HXUIElement> moved = std::move(child), *from = &child, *to = &place;
  if (from < to)
    std::memmove(static_cast<void*>(from), from + 1, (to - from) * sizeof child);
  else
    std::memmove(static_cast<void*>(to + 1), to, (from - to) * sizeof child);
  // The bytes in this slot now belong to the neighbour they were copied to, so the reference is
  // built in place. An assignment would first release the one that the neighbour owns.
  new (to) Ref<HXUIElement>(std::move(moved));
}
}  // namespace

HXUIElement::Children::iterator HXUIElement::placeOf(const HXUIElement& child) {
  // Jumps to the first sibling of the same order and searches on from there, so the child's z_
  // must still be the one it was sorted by.
  return std::find(std::ranges::lower_bound(children_, child.z_, {}, orderOf), children_.end(), &child);
}

/// Only the siblings that it passes move: of a crowd on a map these are few.
void HXUIElement::setZOrder(int z) {
  if (z_ == z) return;
  if (parent_) {
    Children& siblings = parent_->children_;
    // Going up, the element's own slot closes, so it lands one before the bound: with orders 0, 1,
    // 2, 3, raising the 1 to 2 gives from = 1 and to = 3, and it goes to index 2. Going down, it
    // takes the bound itself.
    const auto from = parent_->placeOf(*this), to = std::ranges::upper_bound(siblings, z, {}, orderOf);
    if (from != siblings.end()) shift(*from, from < to ? to[-1] : *to);
  }
  // Written last, because both searches above need the list sorted by the old value.
  z_ = z;
}

void HXUIElement::addChild(const Ref<HXUIElement>& child, int z) {
  check(bool(child), "addChild: no element");
  if (child->parent_) fail("addChild: '" + child->getName() + "' already has a parent");
  for (HXUIElement* up = this; up; up = up->parent_)
    check(up != child.get(), "addChild: an element can't hold itself");
  child->z_ = z;
  child->parent_ = this;
  // Kept as an index, since push_back may move the list and leave an iterator dangling. The upper
  // bound puts the child after those of equal order.
  const auto place = std::ranges::upper_bound(children_, z, {}, orderOf) - children_.begin();
  children_.push_back(child);
  shift(children_.back(), children_[place]);
  if (running_) child->enter();
}

void HXUIElement::addChild(const Ref<HXUIElement>& child, int z, int tag) {
  // The tag is set first, so that handlers which run on entering can already see it.
  if (child) child->tag_ = tag;
  addChild(child, z);
}

void HXUIElement::removeFromParentAndCleanup(bool) {
  if (!parent_) return;
  // The parent's reference may be the last one; this one keeps the element alive through exit().
  Ref<HXUIElement> self = this;
  // Cleared before anything else, so a handler that removes the element again returns at the first
  // line.
  HXUIElement* parent = std::exchange(parent_, nullptr);
  // No place is found when removeAllChildrenWithCleanup has already taken the list away.
  if (auto place = parent->placeOf(*this); place != parent->children_.end()) {
    shift(*place, parent->children_.back());
    parent->children_.pop_back();
  }
  exit();
  Director::keepUntilFrameEnd(self);
}

// A handler may remove or move a sibling that is still to come, hence the test of the parent for
// each child.
void HXUIElement::removeAllChildrenWithCleanup(bool cleanup) {
  // What their handlers add meanwhile stays.
  for (const auto& child : std::exchange(children_, {}))
    if (child->parent_ == this) child->removeFromParentAndCleanup(cleanup);
}

// Depth first: everything below one child is searched before the next sibling, so a deep match can
// win over a direct child further on.
HXUIElement* HXUIElement::getChildElement(std::string_view name) const {
  for (const auto& child : children_) {
    if (child->name_ == name) return child.get();
    if (HXUIElement* found = child->getChildElement(name)) return found;
  }
  return nullptr;
}

HXUIElement* HXUIElement::getChildByTag(int tag) const {
  for (const auto& child : children_)
    if (child->tag_ == tag) return child.get();
  return nullptr;
}

/// Parent first, then the children in drawing order. Handlers may change the tree meanwhile.
void HXUIElement::enter() {
  if (running_) return;
  // Set before the handlers run: a child they add then enters through addChild, and the loop below
  // finds it already running.
  running_ = true;
  paused_ = paused_ || (parent_ && parent_->paused_);
  // The time of what was started before counts from here.
  schedule_.born = Scheduler::frame();
  for (auto& action : actions_) action->begin(Scheduler::frame());
  if (!scheduleCall_.method.empty()) Director::scheduled().add(this);
  if (!actions_.empty()) Director::acting().add(this);
  if (animated_) Director::animated().add(this);
  entered();
  // The local reference keeps the object alive if its handler binds another one.
  if (Ref<Bindable> bound = bound_)
    guarded([&] { return nameOf(*bound, "onEnter"); }, [&] { bound->onEnter(*this); });
  if (children_.empty()) return;
  // Goes over a copy, since handlers may add or remove children. The test stops the rest from
  // entering once this element has left, and skips those that were moved away.
  for (const auto& child : Children(children_))
    if (running_ && child->parent_ == this) child->enter();
}

void HXUIElement::exit() {
  if (!running_) return;
  // Cleared first, so that nothing started by a handler from here on is put on the director's
  // lists.
  running_ = paused_ = false;
  // Whether the element is listed is told by its schedule and actions, so these are cleared only
  // at the end.
  if (!scheduleCall_.method.empty()) Director::scheduled().remove(this);
  if (!actions_.empty()) Director::acting().remove(this);
  if (animated_) Director::animated().remove(this);
  exited();
  if (Ref<Bindable> bound = bound_)
    guarded([&] { return nameOf(*bound, "onExit"); }, [&] { bound->onExit(*this); });
  if (!children_.empty())
    for (const auto& child : Children(children_))
      if (child->parent_ == this) child->exit();
  scheduleCall_ = {};
  actions_.clear();
  // Tells a stepActions() that is still going through the list to stop.
  ++stops_;
}

// ---- place

void HXUIElement::setRelativePosition(Point fraction) {
  Size size = parent_ ? parent_->getContentSize() : Director::windowSize();
  position_ = {fraction.x * size.w, fraction.y * size.h};
}

Point HXUIElement::getRelativePosition() const {
  Size size = parent_ ? parent_->getContentSize() : Director::windowSize();
  // A side of zero length gives 0 instead of a division by zero.
  return {size.w ? position_.x / size.w : 0, size.h ? position_.y / size.h : 0};
}

void HXUIElement::setRelativeContentSize(Size fraction) {
  Size size = parent_ ? parent_->getContentSize() : Director::windowSize();
  setContentSize({fraction.w * size.w, fraction.h * size.h});
}

namespace {
enum Edge { left = 1, right = 2, bottom = 4, top = 8 };

/// Moves each side of the box that keeps to an edge outwards, by what the screen has to spare there.
Transform toEdges(int edges, const Transform& place, Size size) {
  const Size spare = Director::margin();
  const Point low = place.apply({0, 0}), high = place.apply({size.w, size.h});
  auto along = [](bool toLow, bool toHigh, double from, double to, double by) -> std::pair<double, double> {
    // With one edge the box only shifts; with none, or with both and no extent to stretch, the
    // shift is 0.
    if (!toLow || !toHigh || from == to) return {1, (toHigh - toLow) * by};
    // Stretches about the middle and moves it back. A box from 100 to 300 with 50 to spare gets 1
    // + 100 / 200 = 1.5 and an offset of 200 * -0.5 = -100, so it reaches from 50 to 350.
    const double stretch = 1 + 2 * by / std::abs(to - from);
    return {stretch, (from + to) / 2 * (1 - stretch)};
  };
  const auto [scaleX, x] = along(edges & left, edges & right, low.x, high.x, spare.w);
  const auto [scaleY, y] = along(edges & bottom, edges & top, low.y, high.y, spare.h);
  return Transform{scaleX, 0, 0, scaleY, x, y}.after(place);
}
}  // namespace

void HXUIElement::setEdge(std::string_view edges) {
  constexpr std::pair<std::string_view, Edge> words[] = {
      {"left", left}, {"right", right}, {"bottom", bottom}, {"top", top}};
  edges_ = 0;
  // Counts the characters that are accounted for: "top left" has 1 space, 4 and 3 letters, which
  // makes its full length of 8. Anything else is reported, but the edges that were recognised
  // still apply.
  size_t understood = std::ranges::count(edges, ' ');
  for (auto [word, edge] : words) {
    if (edges.find(word) == edges.npos) continue;
    edges_ |= edge;
    understood += word.size();
  }
  if (understood != edges.size()) reportError("edge=\"" + std::string(edges) + "\" is malformed");
}

Transform HXUIElement::toParent() const {
  Size size = getContentSize();
  double ax = anchor_.x * size.w, ay = anchor_.y * size.h;
  // Rotation is given clockwise, while a positive angle in this matrix turns counterclockwise.
  double radians = -rotation_ * M_PI / 180;
  double c = rotation_ ? std::cos(radians) : 1, s = rotation_ ? std::sin(radians) : 0;
  Transform t{c * scaleX_, s * scaleX_, -s * scaleY_, c * scaleY_, 0, 0};
  // Chosen so that the anchor point lands exactly on the position, whatever the scale and
  // rotation.
  t.tx = position_.x - t.a * ax - t.c * ay;
  t.ty = position_.y - t.b * ax - t.d * ay;
  if (edges_) t = toEdges(edges_, t, size);
  if (!showAll_) return t;
  double fit = Director::fitScale(true);
  if (fit == 1) return t;
  Point centre = t.apply({size.w / 2, size.h / 2});
  // Scales about the centre of the box, which stays where it is: centre * fit + centre * (1 -
  // fit).
  return Transform{fit, 0, 0, fit, centre.x * (1 - fit), centre.y * (1 - fit)}.after(t);
}

Transform HXUIElement::toWorld() const {
  Transform t = toParent();
  for (HXUIElement* up = parent_; up; up = up->parent_) t = up->toParent().after(t);
  return t;
}

bool HXUIElement::containsWorldPoint(Point world) const {
  Size size = getContentSize();
  Transform t = toWorld();
  // A determinant of zero means there is no inverse to take the point back with.
  bool shrunkToNothing = t.a * t.d == t.b * t.c;
  return !shrunkToNothing && Rect{0, 0, size.w, size.h}.contains(t.inverse().apply(world));
}

// ---- bound object and named calls

void HXUIElement::setScpObjectIndex(const Ref<Bindable>& object) {
  // The former object may be the one whose method is running now, so it lives until the frame
  // ends.
  Director::keepUntilFrameEnd(bound_);
  bound_ = object;
}

Bindable* HXUIElement::receiver() const {
  for (const HXUIElement* at = this; at; at = at->parent_)
    if (at->bound_) return at->bound_.get();
  return nullptr;
}

void HXUIElement::callNamed(const NamedCall& call, Args args) {
  // An owner that has died gives null and doesn't fall back to the receiver; that is why owned is
  // stored apart from the weak reference.
  Ref<Object> target = call.owned ? call.owner.get() : receiver();
  // The looked-up method holds for one class only, so a receiver of another class causes a new
  // lookup. Named functions never fill this cache and are found anew each time.
  if (!target || call.knownFor != &target->classInfo()) {
    if (isNamedFunction(call.method.text())) return callNamedFunction(call.method.text(), args);
    if (!target || !guarded([&] { call.known = &target->method(call.method.text()); })) return;
    call.knownFor = &target->classInfo();
  }
  // Taken out before the call, which may replace or free the NamedCall itself.
  const Method& method = *call.known;
  guarded([&] { return nameOf(*target, method.name); }, [&] { method.function(target.get(), args); });
}

void HXUIElement::enableSchedule(std::string_view method, double interval) {
  check(!method.empty(), "enableSchedule: no method");
  // A misspelt name shows now, not when the interval is over.
  if (const Bindable* to = receiver(); running_ && to && !isNamedFunction(method)) to->method(method);
  // Only the first schedule joins the list; replacing one must not list the element twice. The
  // test needs the former name, so it comes before the assignment.
  if (running_ && scheduleCall_.method.empty()) Director::scheduled().add(this);
  scheduleCall_ = {method, nullptr};
  schedule_ = {interval, 0, 0, Scheduler::frame()};
}

void HXUIElement::disableSchedule() {
  if (running_ && !scheduleCall_.method.empty()) Director::scheduled().remove(this);
  scheduleCall_ = {};
}

void HXUIElement::stepSchedule(double dt) {
  if (paused_ || schedule_.born == Scheduler::frame()) return;
  double passed = schedule_.step(dt);
  // A negative result means that the interval isn't over yet.
  if (passed < 0) return;
  const Value args[] = {Value(this), Value(passed)};
  callNamed(scheduleCall_, args);
}

// ---- actions

void HXUIElement::runUIAction(const Ref<HXUIAction>& action) {
  check(bool(action), "runUIAction: no action");
  // An empty list of actions means that the element isn't listed yet, so this test comes before
  // push_back.
  if (running_ && actions_.empty()) Director::acting().add(this);
  actions_.push_back(action);
  action->begin(Scheduler::frame());
}

void HXUIElement::stopAllActions() {
  if (running_ && !actions_.empty()) Director::acting().remove(this);
  actions_.clear();
  ++stops_;
}

void HXUIElement::stepActions(double dt) {
  if (paused_) return;
  const unsigned stops = stops_;
  for (size_t at = 0; at < actions_.size();) {
    // Holds the action while it advances, since its handler may clear the list.
    Ref<HXUIAction> action = actions_[at];
    bool ended = false;
    if (action->born() != Scheduler::frame()) {
      // Stays true if advance() raises an error, so a failing action is dropped instead of failing
      // again in each frame.
      ended = true;
      guarded([&] { ended = action->advance(*this, dt) >= 0; });
    }
    if (stops_ != stops) return;  // all that stood here is gone, what stands here now is new
    // Erased only after advance() has returned: an action that its end handler starts finds the
    // list filled and doesn't enlist the element again. The next action moves into this index, so
    // it doesn't advance.
    if (ended)
      actions_.erase(actions_.begin() + static_cast<std::ptrdiff_t>(at));
    else
      ++at;
  }
  if (actions_.empty()) Director::acting().remove(this);
}

void HXUIElement::setPausedAll(bool paused) {
  paused_ = paused;
  // Children that join later take over the pause in enter().
  for (const auto& child : children_) child->setPausedAll(paused);
}

void HXUIElement::setAnimated(bool animated) {
  if (animated_ == animated) return;
  animated_ = animated;
  // Outside the running scene only the flag changes; enter() does the listing.
  if (!running_) return;
  if (animated)
    Director::animated().add(this);
  else
    Director::animated().remove(this);
}

// ---- handlers

void HXUIElement::setTouchHandler(Touch kind, std::string_view method, Object* owner) {
  handlers_[static_cast<int>(kind)] = {method, owner};
}

void HXUIElement::callTouchHandler(Touch kind) {
  const NamedCall& handler = handlers_[static_cast<int>(kind)];
  if (handler.method.empty()) return;
  const Value args[] = {Value(this)};
  callNamed(handler, args);
}
