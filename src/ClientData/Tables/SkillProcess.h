// The server's tables of skills and buffs, and the skills that the player has learned.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Global/State/SkillBuffRows.h"
#include "Records/Record.h"
#include "core/sharedtext.h"

/// How a skill acts at one of its levels.
struct PlayerSkillLevel {
  int SkillId = 0, SkillLevel = 0;
  int SkillType = 0;        // one of namespace SkillType
  SharedText ScpTableName;  // class
  int AttributeType = 0;    // element of its damage
  double CdTime = 0;        // seconds
  double Range = 0, ReleaseFrom = 0;
  int BulletId = 0;  // a bullet above 10000, else the template of a sprite
  double Para1 = 100, Para2 = 0, Para3 = 0;
  double PercentHurt = 0;                      // of the target's full hit points
  int BuffType = 0;                            // 0: none
  double BuffTime = 0;                         // hundredths of a second; 0: as the buff has it
  std::optional<double> BuffPara1, BuffPara2;  // in place of the buff's own
  int NeedLevel = 0, NeedGold = 0, Combat = 0;

  void take(const Table& row);
};

namespace SkillProcess {
/// Gives a skill as it acts at a level, which counts from 1. Gives none, and logs it, when the table has no
/// such level.
std::optional<PlayerSkillLevel> getSkillInfo(int skillId, int level);
/// Finds a buff. Gives null when there is none. Copy what you keep: the table can be replaced.
const PlayerBufferInfo* getBufferInfo(int effectId);
/// Gives the player's SkillInfo records with a level above 0.
std::vector<Ref<Record>> getPlayerSkill();

// These take tables from the server. A damaged one raises and changes nothing.
void _fillTheSkillData(const Value& rows, const std::string& updateTime);
void updateBufferList(const Value& rows, const std::string& updateTime);

/// Gives the update time of the skills' copy on the device; none without a copy.
std::optional<std::string> _readSkillBuffDateFile();
/// Takes up the copy of the skills, or the one that came with the game. Gives its update time; none without a
/// copy.
std::optional<std::string> _readSkillTotal();
/// Takes up the copy of the buffs and gives its update time.
std::optional<std::string> readBufferListFile();
}  // namespace SkillProcess
