#include "platform/screen/posing.h"

#include <map>

#include "core/error.h"
#include "platform/ui/armature.h"

namespace {
auto& looks() {
  static std::map<std::string_view, Figure::Look> byName;
  return byName;
}

Figure::Look lookOf(std::string_view name, std::string_view kind) {
  for (; name.starts_with("ani_"); name.remove_suffix(1))
    if (auto look = looks().find(name); look != looks().end()) return look->second;
  return looks().at(looks().contains(kind) ? kind : "effect");
}

/// A pass is shown in a few pictures. The last of one that doesn't loop is its very end.
double shownProgress(const ArmatureData& data, int index, double progress) {
  constexpr double perSecond = 24, fewest = 3, most = 16;
  const ArmatureAnimation* animation = data.animation(index);
  if (!animation) return 0;
  const double longest = animation->loops ? most : most * std::max(1.0, animation->duration);
  const double steps = std::round(std::clamp(animation->duration * perSecond, fewest, longest));
  return std::floor(progress * steps + 1e-6) / steps;
}

double shownProgress(const HXArmature& armature, const HXArmature::Part& part) {
  return shownProgress(*armature.getData(), part.index, part.progress);
}

/// The armature's own animation; where only parts play, the first of theirs.
std::pair<int, double> shownMoment(const HXArmature& armature) {
  const int index = armature.getPlayingIndex();
  if (index >= 0) return {index, shownProgress(*armature.getData(), index, armature.getProgress())};
  if (armature.getParts().empty()) return {0, 0};
  const HXArmature::Part& part = armature.getParts().front();
  return {part.index, shownProgress(armature, part)};
}
}  // namespace

Figure::Figure(Canvas& on, const HXArmature& armature)
    : Drawing{on},
      name(armature.getArmatureName()),
      data(*armature.getData()),
      size(data.size),
      armature_(armature) {
  std::tie(index, progress) = shownMoment(armature);
  pose = index / data.facings;
  feet = bone("DefaultBasePoint").value_or(Point{size.w / 2, 0});
  faces = heading(M_PI / 2 + data.facingAngle(index));
}

std::optional<Point> Figure::bone(std::string_view bone) const {
  const auto box = armature_.GetBoneRect(bone);
  return box ? std::optional(box->middle) : std::nullopt;
}

std::string_view Figure::worn(std::string_view word) const {
  for (const HXArmature::Display& display : armature_.getDisplays())
    if (display.shown && display.animation.find(word) != std::string::npos) return display.animation;
  return {};
}

double Figure::progressOf(std::string_view partName) const {
  for (const HXArmature::Part& part : armature_.getParts())
    if (part.name == partName) return shownProgress(armature_, part);
  return progress;
}

bool Figure::add(std::string_view name, Look look) {
  check(looks().emplace(name, look).second, "two figures are named " + std::string(name));
  return true;
}

void drawFigure(Canvas& canvas, const HXArmature& armature) {
  Figure figure(canvas, armature);
  lookOf(figure.name, figure.data.kind)(figure);
  if (!armature.getShowBoxBones()) return;
  for (const ArmatureBone& bone : figure.data.bones)
    if (armature.getBoneVisible(bone.name))
      canvas.boxOutline(figure.data.boneBox(bone, figure.index), 0, 1.5, Paint(Palette::red, 0.8));
}

LookKey figureKey(const HXArmature& armature) {
  const auto [index, progress] = shownMoment(armature);
  LookKey key = LookKey().with(armature.getArmatureName(), index, progress);
  for (const HXArmature::Display& display : armature.getDisplays())
    if (display.shown) key = key.with(display.animation);
  for (const HXArmature::Part& part : armature.getParts())
    key = key.with(part.name, shownProgress(armature, part));
  if (armature.getShowBoxBones())
    for (const ArmatureBone& bone : armature.getData()->bones)
      key = key.with(armature.getBoneVisible(bone.name));
  return key;
}
