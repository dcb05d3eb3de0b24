// The tutorial overlay: points at what the player should tap, step by step, and keeps other touches away. One
// chain of steps runs at a time; GlobalData.m_tTeach tells of it.
#pragma once

#include "UI/Window.h"

struct TeachStep;
class PopUp;

class CellTeach : public View {
  UI_VIEW(CellTeach, View)

 public:
  /// Starts the chain at that step of teachData in place of a running one; an unknown step shows nothing.
  /// stepData: values that later steps need, by their names. weak: whether the player may do something else;
  /// nil: as the steps say.
  static void openWnd(std::string_view step, const Value& stepData = nil, const Value& weak = nil);
  /// Goes on to the next step, since what the running one asked for has happened. Windows call it when they
  /// open, whether a tutorial runs or not.
  static void nextTeach();
  static void closeTeach();
  /// Gives the middle of an element as tutorial steps want it: {x, y} in fractions of the screen.
  static Value middleOf(const HXUIElement& element);
  /// Gives the name of the running step; "" when there is none. Only tests ask for it.
  static std::string currentStep();
  /// Gives the place on the screen where the tip of the pointing finger is now. Only tests ask for it.
  static std::optional<Point> pointedAt();
  /// Tells whether the running step lets the player touch nothing but its target.
  static bool keepsFingersAway();
  /// Reads the steps, so that the first one doesn't wait for them.
  static void parseXMLData();

  CellTeach(const Value& stepData, const Value& weak) : m_data(stepData), m_weak(weak) {}

 private:
  void onOpen() override;
  void onClosed() override;
  void showStep(std::string name);
  void next();
  void end();

  const TeachStep* firstNeeded(std::string name) const;
  Value dataOf(const TeachStep& step) const;
  std::optional<Point> findTarget() const;
  bool isInterrupted() const;
  /// Tells whether the step only keeps the player from touching anything while his soldier walks.
  bool isLock() const;
  /// Tells whether a window has opened since the step began.
  bool hasWindowOpened() const;
  bool isWeak() const;

  void onTick(HXUIElement&, double seconds);
  bool onTouch(std::string_view event, double x, double y);
  bool isInTapArea(Point own) const;
  void draw();
  /// Gives the lower left and the upper right corner of the screen, in the overlay's space.
  std::pair<Point, Point> visibleCorners() const;
  void darken();
  void placeTip(double fingerReach, bool isFingerBelow);

  const Value m_data, m_weak;
  const TeachStep* m_step = nullptr;
  Weak<PopUp> m_before;           // lay under the step when it began
  Weak<Window> m_windowBefore;    // was open then
  std::optional<Point> m_target;  // where to tap, in the overlay's space
  double m_idle = 0;              // seconds of play with nothing to tap
  int m_taps = 0;                 // on the target, since the step began
  Ref<HXUIElement> m_hole;        // in the dark, where the target is
};
