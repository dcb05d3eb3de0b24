// The move stick. Finger, keys and gamepad all steer by it: it holds the one direction that the player wants,
// and the soldier obeys in each frame in which a finger could reach the stick.
#pragma once

#include <optional>

#include "UI/BattleHud/CellControlHint.h"
#include "UI/Window.h"

class CellCompass : public View {
  UI_VIEW(CellCompass, View)

 public:
  /// Gives the stick on the screen, or null.
  static CellCompass* getInstance();
  /// Tells whether the stick shows.
  static bool getVisible();
  /// Sets the direction in which the soldier shall go from now on; for 0, 0 he stands. Without one the player
  /// lets go: that ends this walk, but none that the soldier makes by himself. While there is no stick it
  /// does nothing.
  static void steer(std::optional<Point> way);

  /// Points at the stick with a hint. The first touch ends it, and the tutorial goes on.
  void setNewTeaching(std::string_view text);
  /// Ends that hint like a touch. While none shows it does nothing.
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
