// What an ability shows is loaded with the scene, not at its first cast.
#pragma once

#include <string>
#include <vector>

struct SkillRes {
  /// Lists what a skill shows. An unknown one shows nothing.
  static SkillRes of(int skillId);
  void preLoad() const;

  std::vector<std::string> image, particular;  // files; layouts
};
