// What the windows share that end a battle. They close by their own buttons alone, and use as much of this as
// their layout has elements for.
#pragma once

#include "UI/Results/ExperienceRun.h"
#include "UI/Window.h"

class ResultWindow : public Window {
  SCP_CLASS(ResultWindow, Window)

 protected:
  ResultWindow() : Window({.closeAfter = std::nullopt}) {}

  /// Takes the controls off the screen. They let go of whatever they hold.
  static void endControls();
  /// Does the work after so many seconds (0: at once), unless the battle has been left by then.
  static void whileInBattle(double seconds, std::function<void()> work);

  /// Shows the gain in "txtExp", the level in "txtLevel", and the bar "prog" with its numbers "txtExpProg" as
  /// it was before. For the fields see ExperienceRun; sExpVipText follows the gain.
  void showExperience(const Table& result, int steps = 4);
  /// Lets the bar run. The pop-ups that wait in the special queue follow it.
  void runExperience(double secondsPerTick);

  /// Lets the icons of the items pop up in the table "conFallItem". `shown` is called when all are there.
  void showDrops(const Table& items, const Callback& shown);
  /// Shows time, kills, health and hits in "ttfMidDes1" to "ttfMidDes5" and "ttfMidNum1" to "ttfMidNum5".
  void showStatistics();

  // Handlers of buttons.
  void onBackTown(HXUIElement& button);
  /// Starts the same battle once more. The window stays until that begins.
  void onAgain();
  /// Tells whether onAgain works in the running mode.
  static bool canPlayAgain();

 private:
  void onExperienceTick();
  void drawExperience();

  std::optional<ExperienceRun> m_experience;
};
