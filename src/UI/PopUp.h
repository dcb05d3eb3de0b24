// Windows that wait for the player. Others wait for them in turn: callers for an answer, the queues of
// pop-ups for their end. So each of them can always be closed, by its buttons, by a test, and by itself when
// nobody is there.
#pragma once

#include "UI/Window.h"

class PopUp : public Window {
  SCP_CLASS(PopUp, Window)

 public:
  /// Whether nobody is at the screen. Then every pop-up answers itself in the frame after it opened.
  static bool unattended;
  /// Gives the topmost pop-up of the running scene, or null.
  static PopUp* top();

  explicit PopUp(const WindowStyle& style = {}) : Window(style) {}

  /// Closes the pop-up, and answers as the button would that agrees (GlobalDefine::MsgBoxRet::RET_CONFIRM) or
  /// declines (RET_CANCEL). A pop-up that asks nothing just closes.
  virtual void dismiss(int /*answer*/) { remove(); }
  void onEnter(HXUIElement& element) override;

 protected:
  /// Gives the answer that costs nothing and holds up nobody.
  virtual void dismissUnattended();
  /// Removes the pop-up, then calls back, so that the call may open the same window again.
  template <class... A>
  void leaveAndCall(Callback call, const A&... args) {
    remove();
    call(args...);
  }
  /// Removes the open pop-up of the same class before a new one takes its place.
  static void removeOld(PopUp* old) {
    if (old) old->remove();
  }
};
