// The soldier and the people he meets.
#include "platform/screen/looks/body.h"
#include "platform/screen/looks/bursts.h"
#include "platform/screen/sketch.h"
#include "platform/ui/armature.h"

namespace {
// The plain soldier, on which `dressed` builds and which portraits show as he is. Parts that are
// not named here, such as trousers and eyes, keep the defaults of `Body`. The girl is told by her
// ponytail, which `dressed` looks for when she puts on a helmet.
Body soldierBody(bool girl, Gun gun) {
  if (girl)
    return {.shirt = {204, 84, 124},
            .hat = {150, 74, 52},
            .head = Head::Ponytail,
            .gun = gun,
            .armor = Color{236, 226, 232},
            .pack = Color{110, 84, 120}};
  return {.shirt = {62, 116, 196},
          .hat = {84, 122, 84},
          .head = Head::Helmet,
          .gun = gun,
          .armor = Color{150, 178, 214},
          .pack = Color{138, 112, 72}};
}

/// Genes and outfits clothe the whole figure, and the armature's number tells which; equipment lies over
/// them.
Body dressed(const Figure& f, std::string_view armature) {
  auto named = [armature](std::string_view word) { return containsAny(armature, {word}); };
  Body body = soldierBody(named("girl"), gunNamed(f.worn("_gun")));
  if (named("002")) body.shirt = {52, 160, 150};
  if (named("003")) body.shirt = {126, 84, 196}, body.cape = Color{84, 56, 140};
  if (named("005")) body.shirt = {214, 160, 60}, body.cape = Palette::red, body.eyes = {120, 230, 255};
  // The last character of a piece's name gives its grade, and the grade its colour. An empty name
  // means that nothing is worn: the colour stays, and `back()` must not be called on it.
  auto wear = [&](std::string_view part, auto& color, double shade) {
    if (const std::string_view piece = f.worn(part); !piece.empty())
      color = darker(gradeColor(piece.back()), shade);
  };
  // Until now `hat` is the colour of the girl's hair. It has to move to `ponytail` before the
  // helmet is worn below, or her hair would take the colour of the helmet.
  if (body.head == Head::Ponytail && !f.worn("_helmet").empty()) {
    body.ponytail = body.hat;
    body.head = Head::Helmet;
  }
  wear("_helmet", body.hat, 0.1);
  wear("_armor", body.armor, 0);
  wear("_leggings", body.trousers, 0.45);
  // From here on an outfit returns a new `Body` and takes over only the gun, so the colours that
  // `wear` has set do not show with it.
  if (named("011"))
    return {.shirt = {48, 52, 72},
            .hat = {40, 42, 60},
            .head = Head::Hood,
            .eyes = {255, 90, 90},
            .gun = body.gun,
            .cape = Color{120, 36, 52}};
  if (named("012"))
    return {.shirt = {232, 238, 248},
            .trousers = {150, 170, 204},
            .hat = {222, 230, 244},
            .head = Head::Visor,
            .eyes = {120, 220, 255},
            .gun = body.gun,
            .armor = Color{244, 208, 110}};
  if (f.named("013"))
    return {.shirt = {92, 128, 68},
            .trousers = {86, 76, 52},
            .hat = {62, 150, 92},
            .head = Head::Band,
            .gun = body.gun,
            .cape = Color{52, 92, 56}};
  if (f.named("014"))
    return {.shirt = {168, 52, 44},
            .hat = {120, 124, 136},
            .head = Head::Horns,
            .gun = body.gun,
            .armor = Color{196, 132, 72}};
  if (f.named("015"))
    return {.shirt = {44, 48, 84},
            .hat = {255, 206, 72},
            .head = Head::Helmet,
            .gun = body.gun,
            .armor = Color{255, 206, 72},
            .cape = Color{112, 60, 168}};
  return body;
}

/// The right one, in white.
SKETCH(wing) {
  const Point root = s.at(0.05, 0.3), elbow = s.at(0.42, 0.78);
  // Feathers go from the one nearest the root (4), which is the shortest and darkest, to the one
  // at the elbow (0), so each overlaps the one before. The tips run from (0.41, 0.09) to (0.97,
  // 0.93) of the box.
  for (int i = 4; i >= 0; --i) {
    const Point from = root + (elbow - root) * (1 - i * 0.2),
                tip = s.at(0.97 - i * i * 0.035, 0.93 - i * 0.21);
    s.canvas.taper(from, tip, 17, 5, s.inked(darker(Palette::white, i * 0.04)));
  }
  // The arm of the wing comes last, to cover the roots of the feathers.
  s.canvas.taper(root, elbow, 10, 17, s.shaded(Palette::white));
}

FIGURE(soldier) {
  // Walking backwards plays the same stride with its sign turned. Poses 3, 5, 8 and 10 both walk
  // and shoot, pose 1 only walks, and pose 4 does neither.
  const bool forwards = f.pose == 1 || f.pose == 5, backwards = f.pose == 3 || f.pose == 8 || f.pose == 10;
  const bool shoots = f.pose >= 2 && f.pose != 4;
  drawBody(f, dressed(f, f.name),
           {.stride = forwards    ? f.wave()
                      : backwards ? -f.wave()
                                  : 0,
            .recoil = shoots ? 1 - f.progress : 0});
}

// He walks at index 3 and fires at index 5; at any other he stands still.
FIGURE(companion) {
  drawBody(
      f,
      {.shirt = {96, 140, 92}, .hat = Palette::red, .head = Head::Band, .width = 1.15, .gun = Gun::Minigun},
      {.stride = f.index == 3 ? f.wave() : 0, .recoil = f.index == 5 ? 1 - f.progress : 0});
}

/// The soldier, whose armature it wears: he dives off the car, turns a somersault and lands in a crouch.
FIGURE(leaper) {
  enum { dive, somersault, crouch };
  const int phase = f.index % 3;
  // How deep he crouches: 1 on landing, falling to 0 as he stands up, slowly at first. It is 0 in
  // the other phases, so the terms with it drop out there.
  const double low = phase == crouch ? 1 - f.progress * f.progress : 0;
  // The somersault takes over at 1.1, where the dive ends, and goes on to a full circle, which is
  // upright again.
  const double lean = phase == dive         ? 0.4 + 0.7 * f.progress
                      : phase == somersault ? 1.1 + (2 * M_PI - 1.1) * f.progress
                                            : 0.25 * low;
  // The body is scaled about its hips, 50 units above the feet. Lowering the hips by the same
  // factor keeps the feet on the ground: at 0.7 the hips are at 35 and the legs 35 long.
  const double height = phase == somersault ? 1 - 0.25 * f.pulse() : 1 - 0.3 * low, hips = 50 * height;
  if (phase == crouch) drawShockwave(f, f.feet, 90, {226, 216, 196});
  // This must come before `feet` is moved: from the next line on, the figure is measured from its
  // hips, which `placed` puts at this point.
  const Point centre = f.at(0, hips);
  f.feet = {0, -50};
  f.faces = {-0.95, -0.3};
  f.placed(centre, -lean, {-1, height}, [&] {
    drawBody(f, dressed(f, f.worn("ani_chara_")),
             {.stride = phase == crouch ? 1.6 * low
                        : phase == dive ? 1.5
                                        : 0.4,
              .flies = phase != crouch});
  });
}

// The code of the name's last character picks the head: '0' gives Hair, '1' Ponytail, '2' Helmet,
// '3' Band, and '4' Hair again. The same name thus keeps the same head in the map and in
// portraits. The name must not be empty.
Body npcBody(const Figure& f) {
  constexpr Head heads[] = {Head::Hair, Head::Ponytail, Head::Helmet, Head::Band};
  return {.shirt = f.color(0.45, 0.75), .hat = f.color(0.5, 0.45), .head = heads[f.name.back() % 4]};
}

FIGURE(npc) {
  f.faces = {-0.3, -0.95};
  drawBody(f, npcBody(f), {.reach = f.index == 1 ? 0.5 * f.pulse() : 0});
}

// ---- portraits

/// Hands `draw` the figure that the picture is named after: an NPC, else the soldier.
template <class Draw>
void portray(Sketch& s, Point feet, double scale, Draw draw) {
  // Everything from "npc" on goes into the armature's name, so a picture ending in "npc012" gets
  // "ani_chara_npc012". Without it the armature is the boy's, even for the girl, whose looks come
  // from the body below.
  const size_t npc = s.name.find("npc");
  const bool isNpc = npc != s.name.npos;
  const auto armature = HXArmature::create("ani_chara_" + std::string(isNpc ? s.name.substr(npc) : "boy001"));
  Figure f(s.canvas, *armature);
  // The feet go to the origin, since `placed` moves and scales the whole drawing to `feet`.
  f.feet = {};
  f.faces = isNpc ? Point{0.3, -0.95} : Point{-0.6, -0.8};  // as they stand in a talk
  const Body body = isNpc ? npcBody(f) : soldierBody(containsAny(s.name, {"girl"}), Gun::Rifle);
  s.placed(feet, 0, {scale, scale}, [&] { draw(f, body); });
}

SKETCH(person) {
  // The box is 125 units high and the feet stand at 0.08 of it, which leaves 115 units for the
  // figure.
  portray(s, s.at(0.5, 0.08), s.box.h / 125, [](Figure& f, const Body& body) { drawBody(f, body, {}); });
}

SKETCH(face) {
  const double scale = s.length(1.0 / 56);
  s.canvas.box(s.box, s.length(0.16), s.shaded(s.own(0.45, 0.55)));
  // The feet go 56 units below the lower edge region, so that the part of the body from that
  // height up lands in the box. The lambda turns the face to the front, in place of the direction
  // set by `portray`.
  portray(s, s.at(0.5, 0.03) - Point{0, 56 * scale}, scale, [](Figure& f, const Body& body) {
    f.faces = {0, -1};
    drawBust(f, body);
  });
  s.canvas.boxOutline(s.box, s.length(0.16), s.length(0.04), s.paint(Palette::amber, 0.8));
}

/// The bust of the outfit whose number is the picture's word.
SKETCH(outfit) {
  // With 60 units to the box instead of 56 the bust comes out a little smaller than in `face`.
  const double scale = s.length(1.0 / 60);
  const auto armature = HXArmature::create(std::string("ani_chara_boy").append(s.words));
  Figure f(s.canvas, *armature);
  f.feet = {};
  f.faces = {0, -1};
  s.placed(s.at(0.5, 0.06) - Point{0, 56 * scale}, 0, {scale, scale},
           [&] { drawBust(f, dressed(f, f.name)); });
}

FIGURE(mount) {
  // The first mount has no fin, and only the third has a second bar in front. The shell is drawn
  // last and hides where these parts join it.
  const Color shell = f.color(0.45, 0.75);
  f.canvas.glow(f.at(0, -6), 70, 16, f.paint({130, 210, 255}, 0.7 + 0.2 * f.wave()));
  f.canvas.line(f.at(-56, 8), f.at(-70, 36), 7, f.inked(darker(shell, 0.2)));
  if (!f.named("001"))
    f.canvas.polygon({f.at(-30, 2), f.at(30, 2), f.at(-46, -20)}, f.inked(darker(shell, 0.3)));
  if (f.named("003")) f.canvas.line(f.at(56, 8), f.at(70, 36), 7, f.inked(darker(shell, 0.2)));
  f.canvas.box({f.feet.x - 66, f.feet.y - 6, 132, 18}, 9, f.inked(shell));
}
}  // namespace
