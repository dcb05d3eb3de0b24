// Windows that wait for the player. Others wait for them in turn: callers for an answer, the queues of
// pop-ups for their end. So each of them can always be closed, by its buttons, by a test, and by itself when
// nobody is there.
#pragma once

#include "UI/Window.h"

class PopUp : public Window {
  SCP_CLASS(PopUp, Window)

 public:
  /// With nobody at the screen: every pop-up answers itself in the frame after it opened.
  static bool unattended;
  /// The topmost one of the running scene, or null.
  static PopUp* top();

  explicit PopUp(const WindowStyle& style = {}) : Window(style) {}

  /// Answers as the button would that agrees (GlobalDefine::MsgBoxRet::RET_CONFIRM) or declines (RET_CANCEL).
  /// A pop-up that asks nothing just closes.
  virtual void dismiss(int /*answer*/) { remove(); }
  void onEnter(HXUIElement& element) override;

 protected:
  /// The answer that costs nothing and holds up nobody.
  virtual void dismissUnattended();
  /// Leaves first, so that the call may open the same window again and finds nothing in its way.
  template <class... A>
  void leaveAndCall(Callback call, const A&... args) {
    remove();
    call(args...);
  }
  /// A pop-up that is opened while it is open takes the place of the old one.
  static void removeOld(PopUp* old) {
    if (old) old->remove();
  }
};
