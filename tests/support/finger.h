// The whole game, played as a player would: with taps on what shows. Pop-ups wait for his answer.
//
//   Finger player(20);
//   player.tapMenu("Treasure");
//   player.tap("btnLook_CellMine", 1);
//   player.logInAgain();
#pragma once

#include "tests/support/fight.h"

class Finger : public Fight {
 public:
  /// Starts in a town without open windows.
  explicit Finger(int level = 1);
  explicit Finger(const std::function<void(Table& role)>& prepare);

  /// Taps the middle of a shown element, then lets a second pass. Of several with that name `which` chooses,
  /// from 0, within the topmost window that has one. The test fails when there is none.
  void tap(std::string_view element, size_t which = 0);
  /// Taps a feature's button in the town's menu, by its key.
  void tapMenu(std::string_view key);
  /// Presses a button of the message box, and gives the box's text. The test fails when there is no box.
  std::string agree();
  std::string decline();
  /// Closes all windows by their buttons, from the top.
  void closeWindows();

  static bool shows(std::string_view element) { return !shown(element).empty(); }
  /// Gives all texts that show in that element, one after another.
  static std::string textOf(std::string_view element, size_t which = 0);

  /// Returns to the login and comes back into the town, without open windows.
  void logInAgain();
  /// Moves the date of game and server on.
  void passDays(double days);
  /// Takes a picture of the screen when WINDOW_PICTURES=FOLDER is set: NAME.png and, for a wide screen,
  /// NAME_wide.png.
  void picture(const std::string& name);

 protected:
  static std::vector<HXUIElement*> shown(std::string_view element);

 private:
  std::string answer(std::string_view button);
  void settle();
};
