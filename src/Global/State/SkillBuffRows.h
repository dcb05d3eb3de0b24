// The server's table of buffs.
#pragma once

#include <string>
#include <unordered_map>

#include "core/value.h"

struct PlayerBufferInfo {
  int EffectId = 0;
  std::string EffectName, EffectScp;       // classes of the buff and of what shows it
  std::string ArmAnimation, NorAnimation;  // armature; layout
  int GainType = 0;                        // 0: a second one adds to it, 1: takes its place
  double Parma1 = 0, Parma2 = 0;           // ten-thousandths; absolute
  double ActionTime = 0;                   // hundredths of a second
  std::string Remark;
};

/// The buffs by id, held by GlobalData.
struct PlayerSkillBufferData : Shared {
  std::unordered_map<int, PlayerBufferInfo> PlayerBuffList;
};
