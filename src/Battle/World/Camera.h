// The box of the map that the player sees. What the device's screen shows of it never leaves the map; only
// where the soldier stands at the map's side, the picture reaches a little beyond.
#pragma once

#include <functional>
#include <optional>

#include "platform/ui/units.h"

class GameMap;

class Camera {
 public:
  static constexpr double DESIGN_WIDTH = 960, DESIGN_HEIGHT = 640;
  /// A steady move to a target.
  struct Glide {
    double nFrameDistance;
    std::function<void()> done;
  };

  explicit Camera(GameMap& map);

  /// Gives the lower left corner of the view.
  Point getPosition() const { return position_; }
  static constexpr Size getSize() { return {DESIGN_WIDTH, DESIGN_HEIGHT}; }

  /// Sets where the corner is to be after the next update. Without a glide, one under way ends without
  /// calling its `done`.
  void setNextCameraPos(Point corner, std::optional<Glide> glide = {});
  /// Moves the view so that the place shows at these fractions of it.
  void lookAt(Point place, Point relative = {0.5, 0.5}, std::optional<Glide> glide = {});
  /// Moves the view and the map's layers to the place that was set. Without a clock a second counts as gone.
  /// The speed is the soldier's, while the camera follows him.
  void update(std::optional<double> clock = {}, std::optional<double> soldierSpeed = {});
  /// Moves the map's layers, and not the view, so that a soldier who stands at the map's side shows whole.
  /// Call it after each update.
  void showWhole(Point soldier);

  // Edges count as inside. The margin widens the view on each side, a negative one narrows it.
  Rect view(Size margin = {}) const {
    return {position_.x - margin.w, position_.y - margin.h, DESIGN_WIDTH + 2 * margin.w,
            DESIGN_HEIGHT + 2 * margin.h};
  }
  bool isSpriteInCamera(Point position, Size margin = {}) const { return view(margin).contains(position); }
  /// Tells whether the view meets an active box, which is relative to the position.
  bool checkActiveBoxInCamera(Rect box, Point position, Size margin = {}) const;

  /// Whether the camera closes on its target a little faster than the soldier walks, instead of jumping
  /// there.
  bool m_bSmoothly = false;

 private:
  Point clamped(Point corner) const;
  void glideOn();

  GameMap& map_;
  Point position_, next_, goal_;
  std::optional<Glide> glide_;
  double stamp_ = 0;
};
