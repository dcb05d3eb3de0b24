// The move stick. Finger, keys and gamepad all steer by it: it holds the one direction that the player wants,
// and the soldier obeys in each frame in which a finger could reach the stick.
#pragma once

#include <optional>

#include "UI/BattleHud/CellControlHint.h"
#include "UI/Window.h"

class CellCompass : public View {
  UI_VIEW(CellCompass, View)

 public:
  /// The one on the screen, or null.
  static CellCompass* getInstance();
  /// Whether it shows.
  static bool getVisible();
  /// Makes this the way that the soldier shall go from now on; he stands for 0, 0. Without a way the player
  /// lets go: that ends his own walk, and none that he makes by himself. Harmless without a stick.
  static void steer(std::optional<Point> way);

  /// Points at the stick; the first touch ends the hint and the tutorial goes on.
  void setNewTeaching(std::string_view text);
  /// Counts as that touch; does nothing while no hint shows.
  void newTeachingTouch();

 private:
  void onOpen() override;
  void onClosed() override;
  bool onTouch(std::string_view event, double x, double y);
  void onTick();

  bool m_bHeld = false;        // by a finger
  std::optional<Point> m_way;  // wanted
  bool m_bSteers = false;      // he obeyed in the last frame
  Ref<CellControlHint> m_hint;
};
