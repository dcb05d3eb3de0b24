// Descriptions of armatures: size, animations with their key frames, bones. docs/formats.md gives the file
// format.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/units.h"

/// What an animation reports at a moment of each pass.
struct ArmatureKeyFrame {
  double time;
  std::string bone, event;
};

struct ArmatureAnimation {
  double duration = 0;  // seconds at speed 1; 0 for an animation that does not exist
  bool loops = false;
  std::vector<ArmatureKeyFrame> keyFrames;  // by time
};

struct ArmatureBone {
  std::string name;
  Rect box;
  double reach = 0;  // above 0: the box lies this far from its place, where the figure faces
};

struct ArmatureData {
  std::string kind;  // the description's name
  Size size;
  int facings = 1;  // animations i, i + facings ... show the figure from the same side: 0 from behind, the
                    // last from the front
  std::vector<ArmatureAnimation> animations;
  std::vector<ArmatureBone> bones;

  /// Finds an animation. Gives null when there is none of that index.
  const ArmatureAnimation* animation(int index) const;
  const ArmatureBone* bone(std::string_view name) const;
  /// Gives the bone's box while that animation shows.
  Rect boneBox(const ArmatureBone& bone, int animation) const;
  /// Gives the direction in which the figure faces, in radians against the clock: 0 is up, half a turn down.
  double facingAngle(int animation) const;
};

/// Finds an armature's own description, else that of the first name pattern that it matches. Gives null when
/// nothing describes it. The description lives as long as the program.
const ArmatureData* findArmatureData(std::string_view armature);

/// Reads a description. Gives none, and reports the line, when the text is not one.
std::optional<ArmatureData> parseArmatureData(std::string_view kind, std::string_view text);
