// How a new player wakes up in the town after his first battle: three captions on a black screen, behind
// which the town loads, then a talk with the genie who has saved him.
#pragma once

#include "UI/Window.h"

class CellTownIntroduction : public View {
  UI_VIEW(CellTownIntroduction, View)

 public:
  /// Tells whether the introduction runs, from its first caption to the end of its last talk.
  static bool isTownTeaching();

 private:
  void onOpen() override;
  void onClosed() override;
  void onTap() {}  // nothing below the black screen gets it
  void showCaption(int number);
  void waitForNext();
  void talk(size_t line);
  void finish();
};
