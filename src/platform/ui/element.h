// The tree of elements that a scene is made of. Widgets, armatures and plain engine nodes are all elements.
#pragma once

#include <string>
#include <vector>

#include "core/callback.h"
#include "core/sharedtext.h"
#include "platform/ui/scheduler.h"
#include "platform/ui/units.h"

class HXUIAction;
class HXUIElement;
namespace Director {
class ActiveList;
}

/// An object that can be bound to an element, which then reaches it with handlers, schedules and action ends.
class Bindable : public Object {
 public:
  /// These are called when the element has joined the running scene, and just before it leaves it. They run
  /// inside addChild and the removal.
  virtual void onEnter(HXUIElement&) {}
  virtual void onExit(HXUIElement&) {}
};

/// A call of a method by name. It goes to its owner if it has one, else to the element's receiver().
struct NamedCall {
  NamedCall() = default;
  NamedCall(std::string_view name, Object* on) : method(name), owner(on), owned(on != nullptr) {}
  SharedText method;
  Weak<Object> owner;
  bool owned = false;
  // What the name meant at the last call, and the class for which that holds.
  mutable const ClassInfo* knownFor = nullptr;
  mutable const Method* known = nullptr;
};

class HXUIElement : public Object {
  SCP_CLASS(HXUIElement, Object)

 public:
  static Ref<HXUIElement> create() { return make<HXUIElement>(); }
  static HXUIElement* scpTo(HXUIElement* element) { return element; }
  HXUIElement();
  ~HXUIElement() override;

  // ---- tree
  const std::string& getName() const { return name_.text(); }
  void setName(std::string_view name) { name_ = name; }
  int getTag() const { return tag_; }
  void setTag(int tag) { tag_ = tag; }
  int getZOrder() const { return z_; }
  /// Sets the drawing order among siblings. Higher is on top; equal ones are drawn in the order of adding.
  void setZOrder(int z);
  HXUIElement* getParentElement() const { return parent_; }
  /// Gives the children in drawing order.
  const Pool::Vector<Ref<HXUIElement>>& getChildren() const { return children_; }
  /// Adds a child at once. Adding an element that already has a parent is an error.
  void addChild(const Ref<HXUIElement>& child, int z = 0);
  void addChild(const Ref<HXUIElement>& child, int z, int tag);
  /// Removes the element at once: onExit is called, then the subtree's schedules, actions and callbacks end.
  /// The element stays allocated until the frame is over.
  void removeFromParentAndCleanup(bool cleanup = true);
  void removeAllChildrenWithCleanup(bool cleanup = true);
  /// Finds the first descendant of that name, hidden or not. Gives null when there is none.
  HXUIElement* getChildElement(std::string_view name) const;
  HXUIElement* getChildByTag(int tag) const;
  /// Tells whether the element is part of the running scene.
  bool isRunning() const { return running_; }

  // ---- look and place
  void setVisible(bool visible) { visible_ = visible; }
  bool getVisible() const { return visible_; }
  /// Sets whether the element and its children take taps.
  void setTouchEnable(bool touchable) { touchable_ = touchable; }
  bool getTouchEnable() const { return touchable_; }
  /// Sets how the element fits the screen. On: it is scaled so that all of it shows. Off: it fills the screen
  /// and its margins are cut.
  void setShowAll(bool showAll) { showAll_ = showAll; }
  /// Pins the element to edges of the screen, such as "top left". Between opposite edges it is stretched.
  /// This works inside an element that has setShowAll on.
  void setEdge(std::string_view edges);
  void setPosition(double x, double y) { position_ = {x, y}; }
  void setPosition(Point p) { position_ = p; }
  void setAbsPosition(double x, double y) { position_ = {x, y}; }
  Point getPosition() const { return position_; }
  double getPositionX() const { return position_.x; }
  double getPositionY() const { return position_.y; }
  /// Sets the position in fractions of the parent's size.
  void setRelativePosition(Point fraction);
  void setRelativePositionScpTo(double x, double y) { setRelativePosition({x, y}); }
  Point getRelativePosition() const;
  virtual Size getContentSize() const { return size_; }
  virtual void setContentSize(Size size) { size_ = size; }
  void setRelativeContentSize(Size fraction);
  Point getAnchorPoint() const { return anchor_; }
  void setAnchorPointScpTo(double x, double y) { anchor_ = {x, y}; }
  void setScale(double scale) { scaleX_ = scaleY_ = scale; }
  void setScaleX(double scale) { scaleX_ = scale; }
  void setScaleY(double scale) { scaleY_ = scale; }
  double getScaleX() const { return scaleX_; }
  double getScaleY() const { return scaleY_; }
  void setScales(Point scales) {
    scaleX_ = scales.x;
    scaleY_ = scales.y;
  }
  Point getScales() const { return {scaleX_, scaleY_}; }
  /// Sets the rotation in degrees, clockwise.
  void setRotation(double degrees) { rotation_ = degrees; }
  double getRotation() const { return rotation_; }
  void setOpacity(double opacity) { opacity_ = opacity; }
  double getOpacity() const { return opacity_; }
  virtual void setColor(Color color) { color_ = color; }
  void setColor(int r, int g, int b) { setColor(Color{r, g, b}); }
  Color getColor() const { return color_; }

  /// These give the transform from the element's space to its parent's, and to the screen's. 0, 0 is the
  /// lower left corner of the content box.
  Transform toParent() const;
  Transform toWorld() const;
  Point convertToWorldSpace(Point own) const { return toWorld().apply(own); }
  Point convertToWorldSpaceAuto(Point own) const { return toWorld().apply(own); }
  Point convertToNodeSpaceAuto(Point world) const { return toWorld().inverse().apply(world); }
  bool containsWorldPoint(Point world) const;

  // ---- the bound object and calls by name
  void setScpObjectIndex(const Ref<Bindable>& object);
  Bindable* getScpObjectIndex() const { return bound_.get(); }
  /// Gives the object that receives this element's handlers, schedules and action ends: the one bound to it
  /// or to its nearest bound ancestor.
  Bindable* receiver() const;
  /// Calls the named method on the call's owner, else on the receiver. Without either it does nothing.
  /// "Module:function" calls a named function. Errors are reported, not raised. The call may replace or free
  /// what names it.
  void callNamed(const NamedCall& call, Args args);

  /// Calls the method of the receiver with (element, seconds since the last call) every interval, 0 or less:
  /// every frame. Replaces the former schedule.
  void enableSchedule(std::string_view method, double interval = 0);
  void disableSchedule();

  // ---- actions
  void runUIAction(const Ref<HXUIAction>& action);
  /// Stops all actions without calling their end handlers.
  void stopAllActions();
  bool hasActions() const { return !actions_.empty(); }
  /// Counts how often the actions were stopped, so that a running action can notice that it must end.
  unsigned stops() const { return stops_; }
  void pauseAllChildSchedulerAndActions() { setPausedAll(true); }
  void resumeAllChildSchedulerAndActions() { setPausedAll(false); }
  bool isPaused() const { return paused_; }

  // ---- touches: handlers are called with this element
  enum class Touch { Tap, Begin };
  void setTouchHandler(Touch kind, std::string_view method, Object* owner = nullptr);
  bool hasTouchHandler(Touch kind) const { return !handlers_[static_cast<int>(kind)].method.empty(); }
  void callTouchHandler(Touch kind);
  /// Tells whether the element consumes touches. Otherwise they reach what lies below.
  virtual bool takesTouches() const { return hasTouchHandler(Touch::Tap) || hasTouchHandler(Touch::Begin); }
  /// Is called when a finger presses or releases the element.
  virtual void setPressed(bool) {}
  virtual void tap() { callTouchHandler(Touch::Tap); }

  /// Is called when the layout has set all attributes and children of the element.
  virtual void built() {}

  // ---- for the director
  void enterScene() { enter(); }
  void leaveScene() { exit(); }
  void stepSchedule(double dt);
  void stepActions(double dt);
  /// Advances the element's own animation. It is called every frame while setAnimated is on.
  virtual void animate(double) {}

 protected:
  void setAnimated(bool animated);
  virtual void entered() {}
  virtual void exited() {}

 private:
  friend class Director::ActiveList;
  using Children = Pool::Vector<Ref<HXUIElement>>;
  /// Finds a child in children_. Gives the end when it isn't there.
  Children::iterator placeOf(const HXUIElement& child);
  void enter();
  void exit();
  void setPausedAll(bool paused);

  // What a frame needs stands first and together: in a crowd, fetching it from memory is most of the work.
  uint32_t listedAt_[3] = {};  // in each of the director's lists, while it is in it
  unsigned stops_ = 0;
  int z_ = 0;
  bool visible_ = true, running_ = false, paused_ = false, animated_ = false;
  Point position_;
  Pool::Vector<Ref<HXUIAction>> actions_;
  double opacity_ = 255, scaleX_ = 1, scaleY_ = 1, rotation_ = 0;

  SharedText name_;
  HXUIElement* parent_ = nullptr;
  Children children_;
  int tag_ = -1;
  Color color_;
  Size size_;
  bool touchable_ = true, showAll_ = false;
  uint8_t edges_ = 0;
  Ref<Bindable> bound_;
  NamedCall scheduleCall_;
  Interval schedule_;
  NamedCall handlers_[2];

 protected:
  Point anchor_;
};

/// Gives the object bound to an element: boundTo<WndShop>(element). It is null when none of that class is
/// bound.
template <class T>
T* boundTo(const HXUIElement* element) {
  return element ? dynamic_cast<T*>(element->getScpObjectIndex()) : nullptr;
}

/// Declares a widget class with its create() and its checked cast scpTo().
#define UI_WIDGET(Self, Base)                                                       \
  SCP_CLASS(Self, Base)                                                             \
 public:                                                                            \
  static Ref<Self> create() { return make<Self>(); }                                \
  static Self* scpTo(HXUIElement* element) { return dynamic_cast<Self*>(element); } \
                                                                                    \
 private:
