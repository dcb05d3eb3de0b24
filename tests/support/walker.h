// A player who finds by himself what there is to press, and the way back to every window that he has seen.
//
//   Walker player(prepare);
//   player.walk(0, 4, {press, look});   // from every fourth button of the town on
#pragma once

#include <set>
#include <span>

#include "tests/support/finger.h"

class HXUIElement;

/// Gives all that a finger can press in an element, in drawing order.
std::vector<HXUIElement*> buttonsOf(HXUIElement& element);
/// Tells whether the button leads out of its window.
bool leadsOut(const HXUIElement& button);
/// Gives what a role owns, by the names of its currencies and the ids of its items.
std::map<std::string, double> wealthOf(Table& role);

/// Lets a role into every feature, and pay for it.
void makeRich(Table& role);

class Walker : public Finger {
 public:
  using Finger::Finger;

  /// What he does with each button: taps it and lets the game answer, and then looks at what has come of it.
  struct Step {
    std::function<void(HXUIElement& button)> press;
    std::function<void()> look = [] {};
  };
  /// Presses everything that can be reached from the town's buttons first, first + every ..., each thing
  /// once.
  void walk(size_t first, size_t every, const Step& step);
  /// Names what is being pressed: "window/button'label".
  const std::string& place() const { return place_; }
  /// Gives the buttons that lead from the town to what is being pressed, with it.
  using Keys = std::vector<std::string>;
  const Keys& way() const { return way_; }
  /// Taps buttons one after another, so many seconds apart. Gives false when one doesn't show.
  bool follow(std::span<const std::string> way, double seconds);

  /// Gives the topmost window but the loading tip; null when there is none.
  static Window* topWindow();
  /// Gives its class, and its title if that depends on what the window serves.
  static std::string topName();
  /// Goes from the town to a window and chooses there what was chosen last. Gives false when the way is no
  /// longer there.
  bool goTo(const std::string& window);
  std::vector<std::string> windows() const;

  /// Gives all that the top window shows, but for passing times, once it no longer changes.
  using Sight = std::multiset<std::string>;
  Sight sight();
  /// Gives what is gone from a sight and what has come into it: " -old +new"; "" when they are the same.
  static std::string difference(const Sight& before, const Sight& after);

  void leaveWindows();

  /// Compares money, stamina, attributes and carried skills in client and server, once the news that are on
  /// their way have come. Gives what the client believes and what holds: " -gold 400 +gold 600"; "" when they
  /// agree, or without a connection.
  std::string misbelief();

 private:
  int pressAll(const Step& step);
  void noteChoice(const std::string& window, const std::string& name, Point at);
  void choose();

  std::string place_;
  Keys way_;
  std::set<std::string> pressed_, unfinished_;  // buttons; windows that were left before all was pressed
  std::map<std::string, Keys> ways_;            // from the town to each window
  struct Choice {
    std::string button;
    size_t which;  // of those with that name
  };
  std::map<std::string, std::vector<Choice>> choices_;  // made in each window: its tab, its rows
};
