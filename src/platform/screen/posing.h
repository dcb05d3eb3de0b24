// Simple figures in place of armatures whose pictures are missing. They show the kind, the facing and the
// animation. The looks stand in looks/.
#pragma once

#include <optional>

#include "platform/screen/drawing.h"
#include "platform/screen/lookkey.h"
#include "platform/ui/armaturedata.h"

class HXArmature;

namespace Material {
constexpr Color skin{240, 200, 168}, metal{116, 128, 146}, dark{44, 50, 62}, wood{166, 120, 76};
}

/// An armature at a moment of its animation, in the space of its description: 0, 0 is the lower left corner.
class Figure : public Drawing {
 public:
  Figure(Canvas& canvas, const HXArmature& armature);

  std::string_view name;
  const ArmatureData& data;
  Size size;
  int index = 0, pose = 0;  // the animation; the same without its facing
  double progress = 0;      // of the pass, from 0 to 1
  Point feet, faces;        // faces: the direction looked in, y upwards being away from the viewer

  bool named(std::string_view word) const { return name.find(word) != name.npos; }
  /// Gives the colour that belongs to this armature's name.
  Color color(double strength, double brightness) const { return colorOf(name, strength, brightness); }
  /// Goes up and down once in a pass, between -1 and 1.
  double wave() const { return std::sin(progress * 2 * M_PI); }
  /// Goes from 0 to 1 and back once in a pass.
  double pulse() const { return std::sin(progress * M_PI); }
  Point at(double x, double y) const { return feet + Point{x, y}; }
  /// Gives a place seen from the figure itself: in front of it, to one side, above the ground.
  Point ahead(double forward, double side, double height) const {
    return at(faces.x * forward + faces.y * side, (faces.y * forward - faces.x * side) * 0.55 + height);
  }
  bool facesAway() const { return faces.y > 0.3; }
  Point middle() const { return {size.w / 2, size.h / 2}; }
  /// Gives the middle of a bone, or none when the armature lacks it.
  std::optional<Point> bone(std::string_view bone) const;
  /// Finds a piece that the figure wears by a word in its name. Gives the whole name, or "" when it wears
  /// none.
  std::string_view worn(std::string_view word) const;
  /// Gives the progress of a part that plays by itself, or else the whole figure's.
  double progressOf(std::string_view part) const;
  void shadow(double radius) { canvas.glow(feet, radius, radius * 0.35, paint(Palette::black, 0.45)); }

  using Look = void (*)(Figure&);
  static bool add(std::string_view name, Look look);

 private:
  const HXArmature& armature_;
};

/// FIGURE(ani_chara_mon004) { f.canvas.ellipse(...); } is the look of all armatures whose names begin so; the
/// longest beginning holds. FIGURE(monster) is that of all others which monster.txt describes.
#define FIGURE(name)                                                                  \
  void figure_##name(Figure&);                                                        \
  [[maybe_unused]] const bool figureAdded_##name = Figure::add(#name, figure_##name); \
  void figure_##name(Figure& f)

/// Draws an armature, which must have a description.
void drawFigure(Canvas& canvas, const HXArmature& armature);
/// Gives the key of the look that drawFigure draws.
LookKey figureKey(const HXArmature& armature);
