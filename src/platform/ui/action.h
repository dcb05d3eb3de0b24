// What elements do over time. Window code and battle code use the same actions.
#pragma once

#include "platform/ui/element.h"

class HXUIAction : public Shared {
 public:
  /// Sets the method called once at the end with (element[, data]): on the given owner, else on the receiver
  /// of the running element. A stopped action calls nothing.
  void setFinishScpFunction(std::string_view method) { finish_.method = method; }
  void setFinishScpTable(Object* owner) {
    finish_.owner = owner;
    finish_.owned = true;
  }
  void setFinishScpFunctionData(int data) { data_ = data; }
  /// Sets whether the element is removed after the end call.
  void setRemoveTarget(bool remove) { removeTarget_ = remove; }
  /// Makes the action work on this element instead of the one that runs it.
  void setActionObjectElement(HXUIElement* element) {
    object_ = element;
    hasObject_ = true;
  }

  /// Appends a step of a sequence or a part of a spawn; other actions have none.
  virtual void setChildAction(const Ref<HXUIAction>& child);

  /// Starts afresh; time counts from the next frame on.
  void begin(uint64_t frame);
  uint64_t born() const { return born_; }
  /// Steps the action. Gives the time left over when it has ended, else a negative number.
  double advance(HXUIElement& runner, double dt);

 protected:
  virtual void start(HXUIElement&) {}
  virtual double step(HXUIElement& target, double dt) = 0;

 private:
  void end(HXUIElement& runner);

  uint64_t born_ = 0;
  bool hasObject_ = false, removeTarget_ = false, started_ = false;
  Weak<HXUIElement> object_;
  NamedCall finish_;
  Value data_;
};

/// An action with a duration that carries something from one state to another.
class Tween : public HXUIAction {
 public:
  void setDuration(double seconds) { duration_ = seconds; }
  double getDuration() const { return duration_; }
  /// Sets how the speed changes: "EasyIn", "EasyOut" or "SineOut"; anything else is even.
  void setRateType(std::string_view type);
  void setEase(double exponent) { ease_ = exponent; }

 protected:
  void start(HXUIElement& target) final;
  double step(HXUIElement& target, double dt) final;
  virtual void from(HXUIElement&) {}
  /// Puts the element into the state at t, which runs from 0 to 1.
  virtual void apply(HXUIElement& target, double t) = 0;

 private:
  double duration_ = 0, passed_ = 0, ease_ = 1;
  bool sineOut_ = false;
};

#define UI_ACTION(Self)                \
 public:                               \
  template <class... A>                \
  static Ref<Self> create(A... args) { \
    return make<Self>(args...);        \
  }                                    \
                                       \
 private:

class HXUIActionDelayTime : public Tween {
  UI_ACTION(HXUIActionDelayTime)
 public:
  explicit HXUIActionDelayTime(double seconds = 0) { setDuration(seconds); }

 private:
  void apply(HXUIElement&, double) override {}
};

/// Shows or hides at once.
class HXUIActionShow : public HXUIAction {
  UI_ACTION(HXUIActionShow)
 protected:
  double step(HXUIElement& target, double dt) override;
};
class HXUIActionHide : public HXUIAction {
  UI_ACTION(HXUIActionHide)
 protected:
  double step(HXUIElement& target, double dt) override;
};

/// Carries a property of the element to a value.
template <class V, V (HXUIElement::*get)() const, void (HXUIElement::*set)(V)>
class TweenTo : public Tween {
 protected:
  TweenTo(double seconds, V to) : to_(to) { setDuration(seconds); }
  V to_;

 private:
  void from(HXUIElement& target) override { from_ = (target.*get)(); }
  void apply(HXUIElement& target, double t) override { (target.*set)(blend(from_, to_, t)); }
  V from_{};
};

/// Adds to a property of the element; several on one element add up.
template <class V, V (HXUIElement::*get)() const, void (HXUIElement::*set)(V)>
class TweenBy : public Tween {
 protected:
  TweenBy(double seconds, V by) : by_(by) { setDuration(seconds); }
  V by_;

 private:
  void from(HXUIElement&) override { done_ = {}; }
  void apply(HXUIElement& target, double t) override {
    V now = by_ * t;
    (target.*set)((target.*get)() + (now - std::exchange(done_, now)));
  }
  V done_{};
};

class HXUIActionScaleTo : public TweenTo<Point, &HXUIElement::getScales, &HXUIElement::setScales> {
  UI_ACTION(HXUIActionScaleTo)
 public:
  explicit HXUIActionScaleTo(double seconds = 0, double scale = 1) : TweenTo(seconds, {scale, scale}) {}
  void setScaleX(double x) { to_.x = x; }
  void setScaleY(double y) { to_.y = y; }
};

/// Multiplies the scale.
class HXUIActionScaleBy : public Tween {
  UI_ACTION(HXUIActionScaleBy)
 public:
  explicit HXUIActionScaleBy(double seconds = 0, double factor = 1) : factor_(factor) {
    setDuration(seconds);
  }
  Ref<HXUIActionScaleBy> reverse() const { return create(getDuration(), 1 / factor_); }

 private:
  void from(HXUIElement& target) override;
  void apply(HXUIElement& target, double t) override;
  Point from_;
  double factor_;
};

/// Moves an element to a place given in fractions of the parent.
class HXUIActionMoveTo
    : public TweenTo<Point, &HXUIElement::getRelativePosition, &HXUIElement::setRelativePosition> {
  UI_ACTION(HXUIActionMoveTo)
 public:
  explicit HXUIActionMoveTo(double seconds = 0, Point fraction = {}) : TweenTo(seconds, fraction) {}
  void setMoveX(double x) { to_.x = x; }
  void setMoveY(double y) { to_.y = y; }
};

/// Moves an element by a distance in design units.
class HXUIActionMoveBy : public TweenBy<Point, &HXUIElement::getPosition, &HXUIElement::setPosition> {
  UI_ACTION(HXUIActionMoveBy)
 public:
  explicit HXUIActionMoveBy(double seconds = 0, Point distance = {}) : TweenBy(seconds, distance) {}
  void setMoveX(double x) { by_.x = x; }
  void setMoveY(double y) { by_.y = y; }
  Ref<HXUIActionMoveBy> reverse() const { return create(getDuration(), by_ * -1); }
};

/// Moves an element by a distance in fractions of the parent.
class HXUIActionMoveByRelative
    : public TweenBy<Point, &HXUIElement::getRelativePosition, &HXUIElement::setRelativePosition> {
  UI_ACTION(HXUIActionMoveByRelative)
 public:
  explicit HXUIActionMoveByRelative(double seconds = 0, Point fraction = {}) : TweenBy(seconds, fraction) {}
  void setMoveX(double x) { by_.x = x; }
  void setMoveY(double y) { by_.y = y; }
};

/// Moves an element at once to a place in design units.
class HXUIActionJumpTo : public HXUIAction {
  UI_ACTION(HXUIActionJumpTo)
 public:
  explicit HXUIActionJumpTo(Point to = {}) : to_(to) {}
  void setPosition(Point to) { to_ = to; }

 protected:
  double step(HXUIElement& target, double dt) override;

 private:
  Point to_;
};

class HXUIActionFadeTo : public TweenTo<double, &HXUIElement::getOpacity, &HXUIElement::setOpacity> {
  UI_ACTION(HXUIActionFadeTo)
 public:
  explicit HXUIActionFadeTo(double seconds = 0, double opacity = 255) : TweenTo(seconds, opacity) {}
  void setOpacity(double opacity) { to_ = opacity; }
};

class HXUIActionTintTo : public TweenTo<Color, &HXUIElement::getColor, &HXUIElement::setColor> {
  UI_ACTION(HXUIActionTintTo)
 public:
  explicit HXUIActionTintTo(double seconds = 0, Color color = {}) : TweenTo(seconds, color) {}
  void setColor(Color color) { to_ = color; }
};

/// Turns an element by so many degrees, clockwise.
class HXUIActionRotateBy : public TweenBy<double, &HXUIElement::getRotation, &HXUIElement::setRotation> {
  UI_ACTION(HXUIActionRotateBy)
 public:
  explicit HXUIActionRotateBy(double seconds = 0, double degrees = 0) : TweenBy(seconds, degrees) {}
  void setRotation(double degrees) { by_ = degrees; }
};
class HXUIActionRotateTo : public TweenTo<double, &HXUIElement::getRotation, &HXUIElement::setRotation> {
  UI_ACTION(HXUIActionRotateTo)
 public:
  explicit HXUIActionRotateTo(double seconds = 0, double degrees = 0) : TweenTo(seconds, degrees) {}
  void setRotation(double degrees) { to_ = degrees; }
};

/// Moves an element along a curve, whose points are fractions of the screen.
class HXUIActionBezierTo : public Tween {
  UI_ACTION(HXUIActionBezierTo)
 public:
  HXUIActionBezierTo() = default;
  HXUIActionBezierTo(double seconds, Point control1, Point control2, Point end)
      : control1_(control1), control2_(control2), end_(end) {
    setDuration(seconds);
  }
  void setControlPoints(Point first, Point second) {
    control1_ = first;
    control2_ = second;
  }
  void setEndPoint(Point end) { end_ = end; }

 private:
  void from(HXUIElement& target) override;
  void apply(HXUIElement& target, double t) override;
  Point from_, control1_, control2_, end_;
};

/// Calls a function with the element.
class HXUIActionCall : public HXUIAction {
  UI_ACTION(HXUIActionCall)
 public:
  explicit HXUIActionCall(Callback function) : function_(std::move(function)) {}

 protected:
  double step(HXUIElement& target, double dt) override;

 private:
  Callback function_;
};

class HXUIActionSequence : public HXUIAction {
  UI_ACTION(HXUIActionSequence)
 public:
  HXUIActionSequence() = default;
  template <class... A>
  explicit HXUIActionSequence(Ref<A>... steps) : steps_{steps...} {}
  void setChildAction(const Ref<HXUIAction>& step) override { steps_.push_back(step); }
  /// Sets whether the steps repeat for ever.
  void setIsLoop(bool loop) { repeats_ = loop ? -1 : 1; }
  void setRepeat(int times) { repeats_ = times; }

 protected:
  void start(HXUIElement&) override;
  double step(HXUIElement& target, double dt) override;

 private:
  Pool::Vector<Ref<HXUIAction>> steps_;
  size_t at_ = 0;
  int repeats_ = 1, done_ = 0;
};

/// Runs several actions at the same time, and ends with the longest.
class HXUIActionSpawn : public HXUIAction {
  UI_ACTION(HXUIActionSpawn)
 public:
  HXUIActionSpawn() = default;
  template <class... A>
  explicit HXUIActionSpawn(Ref<A>... actions) : actions_{actions...} {}
  void setChildAction(const Ref<HXUIAction>& action) override { actions_.push_back(action); }

 protected:
  void start(HXUIElement&) override;
  double step(HXUIElement& target, double dt) override;

 private:
  Pool::Vector<Ref<HXUIAction>> actions_, running_;
};

/// Makes an action that removes its element. It is safe from the element's own callbacks.
Ref<HXUIAction> removeSelfAction();
