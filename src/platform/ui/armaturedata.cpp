#include "platform/ui/armaturedata.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <sstream>

#include "core/error.h"
#include "platform/io/files.h"
#include "platform/io/patterntable.h"

const ArmatureAnimation* ArmatureData::animation(int index) const {
  if (index < 0 || index >= static_cast<int>(animations.size())) return nullptr;
  const ArmatureAnimation& found = animations[static_cast<size_t>(index)];
  return found.duration > 0 ? &found : nullptr;
}

const ArmatureBone* ArmatureData::bone(std::string_view name) const {
  auto found =
      std::find_if(bones.begin(), bones.end(), [&](const ArmatureBone& b) { return b.name == name; });
  return found == bones.end() ? nullptr : &*found;
}

double ArmatureData::facingAngle(int animation) const {
  return facings > 1 ? M_PI * (std::max(animation, 0) % facings) / (facings - 1) : M_PI / 2;
}

Rect ArmatureData::boneBox(const ArmatureBone& bone, int animation) const {
  Rect box = bone.box;
  if (bone.reach > 0) {
    double angle = facingAngle(animation);
    box.x -= bone.reach * std::sin(angle);
    box.y += bone.reach * std::cos(angle);
  }
  return box;
}

namespace {
constexpr int maxAnimations = 1000;

/// "3", "6-8" or "0-98/9" (every ninth) as indices.
std::vector<int> indices(const std::string& text) {
  int first = 0, last = 0, step = 1, used = 0;
  int fields = std::sscanf(text.c_str(), "%d%n-%d%n/%d%n", &first, &used, &last, &used, &step, &used);
  if (fields == 1) last = first;
  check(
      fields >= 1 && used == static_cast<int>(text.size()) && first >= 0 && last < maxAnimations && step > 0,
      "wrong animations '" + text + "'");
  std::vector<int> result;
  for (int i = first; i <= last; i += step) result.push_back(i);
  return result;
}

/// The words of one line of a description.
class Line {
 public:
  explicit Line(const std::string& text) : in_(text) {}
  std::string word() {
    std::string result;
    check(bool(in_ >> result), "something is missing");
    return result;
  }
  double number() {
    double result = 0;
    check(bool(in_ >> result) && std::isfinite(result), "a number is missing");
    return result;
  }
  double positive() {
    double result = number();
    check(result > 0, "a number above 0 is missing");
    return result;
  }
  bool ended() { return (in_ >> std::ws).eof(); }

 private:
  std::istringstream in_;
};

void readAnimation(ArmatureData& data, Line& line) {
  std::vector<int> which = indices(line.word());
  double duration = line.positive();
  std::string mode = line.word();
  check(mode == "loop" || mode == "once", "an animation is 'loop' or 'once'");
  for (int i : which) {
    if (i >= static_cast<int>(data.animations.size())) data.animations.resize(static_cast<size_t>(i) + 1);
    data.animations[static_cast<size_t>(i)] = {duration, mode == "loop", {}};
  }
}

void readKeyFrame(ArmatureData& data, Line& line) {
  std::vector<int> which = indices(line.word());
  ArmatureKeyFrame key{line.number(), line.word(), line.ended() ? std::string() : line.word()};
  for (int i : which) {
    check(data.animation(i) && key.time >= 0 && key.time <= data.animation(i)->duration,
          "a key frame lies outside its animation");
    auto& keys = data.animations[static_cast<size_t>(i)].keyFrames;
    auto behind = std::upper_bound(keys.begin(), keys.end(), key,
                                   [](const auto& a, const auto& b) { return a.time < b.time; });
    keys.insert(behind, key);
  }
}

void readLine(ArmatureData& data, Line& line) {
  std::string what = line.word();
  if (what == "size") {
    data.size.w = line.positive();
    data.size.h = line.positive();
  } else if (what == "facings") {
    const double facings = line.positive();
    check(facings >= 1 && facings <= 360, "there are 1 to 360 facings");
    data.facings = static_cast<int>(facings);
  } else if (what == "animation") {
    readAnimation(data, line);
  } else if (what == "key") {
    readKeyFrame(data, line);
  } else if (what == "bone") {
    ArmatureBone bone{line.word(), {}};
    bone.box = {line.number(), line.number(), line.number(), line.number()};
    data.bones.push_back(bone);
  } else if (what == "muzzle") {
    ArmatureBone bone{line.word(), {}};
    Point centre{line.number(), line.number()};
    constexpr double side = 4;
    bone.box = {centre.x - side / 2, centre.y - side / 2, side, side};
    bone.reach = line.positive();
    data.bones.push_back(bone);
  } else {
    fail("'" + what + "' is unknown");
  }
  check(line.ended(), "there is too much on the line");
}

std::optional<std::string> readFile(std::string_view name) {
  return HXFileUtil::getFileContent("armatures/" + std::string(name) + ".txt");
}

const ArmatureData* description(const std::string& kind) {
  static std::map<std::string, std::unique_ptr<ArmatureData>> known;
  auto [at, isNew] = known.try_emplace(kind);
  if (isNew)
    if (auto text = readFile(kind))
      if (auto data = parseArmatureData(kind, *text))
        at->second = std::make_unique<ArmatureData>(std::move(*data));
  return at->second.get();
}
}  // namespace

std::optional<ArmatureData> parseArmatureData(std::string_view kind, std::string_view text) {
  ArmatureData data;
  data.kind = kind;
  bool sound = true;
  eachLine(text, [&](const std::string& content, int number) {
    try {
      Line line(content);
      readLine(data, line);
    } catch (const ScriptError& e) {
      sound = false;
      reportError("armature " + data.kind + ", line " + std::to_string(number) + ": " + e.what());
    }
  });
  if (sound && data.size.w <= 0) {
    sound = false;
    reportError("armature " + data.kind + " has no size");
  }
  return sound ? std::optional(std::move(data)) : std::nullopt;
}

const ArmatureData* findArmatureData(std::string_view armature) {
  static const PatternTable kinds("armatures/names.txt");
  static std::map<std::string, const ArmatureData*, std::less<>> known;
  auto found = known.find(armature);
  if (found != known.end()) return found->second;
  const ArmatureData* data = description(std::string(armature));
  if (!data) data = description(kinds.find(armature));
  return known.emplace(armature, data).first->second;
}
