// Bodies on two, four and eight legs, and the guns that they carry.
#pragma once

#include <utility>

#include "platform/screen/posing.h"

/// The guns as the names of their armatures count them: "ani_gun_gun003" is the launcher.
enum class Gun {
  None,
  Rifle,
  Shotgun,
  Launcher,
  Flamer,
  Laser,
  Spiker,
  Bouncer,
  Blades,
  Seeker,
  Sniper,
  Grenadier,
  Splitter,
  Minigun
};
Gun gunNamed(std::string_view armature);
/// Draws a gun that points to the right, held at 0, 0, with its muzzle at 46, 0.
void drawGun(Drawing& f, Gun gun);

/// How a body moves at this moment.
struct Gait {
  double stride = 0;   // -1 to 1
  double reach = 0;    // 1 at the height of a blow
  double recoil = 0;   // 1 when a shot or a hit throws it back
  bool flies = false;  // it has no shadow at its feet
};
/// Gives the gait of a figure that stands, walks, attacks, is hurt or uses a skill: animations 0 to 4.
Gait gaitOf(const Figure& f);

enum class Head { Hair, Ponytail, Helmet, Bald, Spikes, Band, Hood, Visor, Horns };

struct Body {
  Color skin = Material::skin, shirt{}, trousers{62, 68, 86}, hat{};
  Head head = Head::Hair;
  Color eyes = Material::dark;  // any other colour glows
  double width = 1;
  Gun gun = Gun::None;
  bool claws = false;
  std::optional<Color> blade{}, armor{}, cape{}, pack{};
  std::optional<Color> ponytail{};  // that hangs out of a helmet
};
/// Gives the colour of a piece of equipment by the digit that its name ends in.
Color gradeColor(char grade);
void drawBody(Figure& f, const Body& body, Gait gait);
/// Draws only head and shoulders, from 56 to 106 above the feet.
void drawBust(Figure& f, const Body& body);

struct Beast {
  Color fur, eyes{255, 70, 50};
  double belly = 15;
  std::optional<Color> spikes{};
  bool tusks = false, horn = false, roundEars = false;
};
void drawBeast(Figure& f, const Beast& beast, Gait gait);
void drawSpider(Figure& f, Color shell, Color belly, Gait gait);

/// Draws a figure larger or smaller, its feet in the same place.
template <class Draw>
void enlarged(Figure& f, double scale, Draw draw) {
  f.placed(f.feet * (1 - scale), 0, {scale, scale}, draw);
}
