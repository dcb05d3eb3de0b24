// What the server says of monsters, guns and bullets, as battles read it. The rows are made once per table,
// and hold as long as a scene runs.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/value.h"

// Members bear the names of the server's columns. `take` takes over the columns that a row has and leaves the
// rest.

struct NpcTemplate {
  int NpcTemplateId = 0;
  std::string NpcName, NpcImg, NpcBodyImg;  // head and half-body image
  int NpcID = 0;                            // by which tasks name it
  std::string NpcModel;                     // armature
  int NpcType = 0;
  int NpcLevel = 1;
  int NpcAttribute = 0;  // its block of property rows
  int NpcCamp = 3;
  int IsBoss = 0, IsCloseCompbat = 1, FindPath = 0;  // 1: yes
  int CanBeAttack = 0;                               // 0: no
  int IsBlock = 0, AiType = 1, AttackType = 0, RewardDrop = 0;
  std::optional<double> AttackTime;        // hundredths of a second between the attacks of a melee fighter
  double MoveSpeed = 0, HitBackSpeed = 0;  // map units a second; factor on what knocks it back
  double Height = 130;                     // of the head above the feet
  int BulletGroupIndex = 0;                // its barrage; 0: none
  int ExParam = 0;                         // its row of extra parameters

  void take(const Table& row);
};

struct NpcProperty {
  double attack = 0, defense = 0, hp = 0, crit = 0, accurate = 0;
  double minusHurt = 0, sceneAvoidInjury = 0;  // ten-thousandths
};

/// Bullet groups by the key-frame event that fires them, such as "3_common_enemy_far_attack_1". Each shot
/// draws one group of its event.
using Barrage = std::map<std::string, std::vector<int>, std::less<>>;
struct NpcBarrage {
  Barrage normal, elite;
};

struct GunFeature {
  int id = 1;
  int groupId = 1, groupId2 = 0;                 // bullet groups; the second one comes with an attack pick-up
  double ammunitionNum = 1, ammunitionNum2 = 1;  // magazine; that of the bio-base
  double shootSpeed = 7;                         // shots a second
  double shootRange = 450;
  double hurtAddition = 1;         // ten-thousandths
  double ammunitionRestore = 100;  // hundredths of a bullet a second
  double consumeNum = 1;           // bullets a shot
  double shake = 0;                // degrees to either side
  double hitBack = 1;
  double groupid2Adddamage = 0;
  int attackType = 1, gunAction = 1, shootType = 0, gunType = 0;
  std::string shootSe, gunFire, groundLight, shell;

  void take(const Table& row);
};

struct BulletGroupRow {
  int id = 0;
  int bulletId = 10001;
  int shotDir = -1;
  int launchNum = 1;
  double launchAngle = 0;                            // half of the fan in degrees; 180: a ring
  double launchAngleArea = 0;                        // width of a random sector
  int timeInterval = 0;                              // frames between timed shots; 0: all at once
  int timeShotNum = 0;                               // bullets of a timed shot
  int splitId = 0;                                   // group that a bullet leaves behind
  double reflectLen = 0;                             // leg of a zigzag
  double bulletDistance = -1, bulletXDistance = -1;  // between bullets, along and across
  double acceleration = 0, accelerateAngle = 0;
  int accelerateType = 0;
  double continueTime = 0;  // seconds of a burst
  int bulletBuff = -1;

  /// The row as it came: a group that is loaded over another one takes over only what the row has.
  Ref<const Table> source;

  void take(const Table& row);
};

struct BulletRow {
  int id = 0;
  std::string scpTable;  // class
  int templateId = 0;
  bool isPenetrate = false;
  double blastRage = 0;  // radius
  double speed = 0, acceleration = 0;
  std::string armature, particular, flyParticle, bulletSe;
  int traceType = 0;
  double traceTime = 0;
  double shootRange = 500;
  int reboundNum = 0;
  double scale = 0;     // growth a second
  int cycleCount = -1;  // 1: plays once where it stands

  void take(const Table& row);
};

namespace BattleUtil {
/// Keeps all rows as and where they are while it lives. Tables that come meanwhile wait.
struct HeldRows {
  HeldRows();
  HeldRows(const HeldRows&) = delete;
  ~HeldRows();
};

// These find a row. They give null when the table has no such one.

const NpcTemplate* npcTemplate(int id);
/// Gives all templates by their ids.
const std::unordered_map<int, NpcTemplate>& getNpcTempate();
/// Finds the extra parameters of a template, texts by name. "ScpTableName" is the class of the sprite, which
/// knows the others.
const Table* npcExParam(int id);
/// Gives the properties of a block, counted from 1, at a level.
const NpcProperty* npcProperty(int block, int level);
const NpcBarrage* npcBarrage(int id);
const GunFeature* gunFeature(int id);
const BulletGroupRow* bulletGroup(int id);
const BulletRow* bullet(int id);

// These put a table from the server in the place of the old one, here and in the file. A damaged one raises
// and changes nothing.

void updateGunFeatures(const Value& rows, const std::string& updateTime);
void updateBulletGroups(const Value& rows, const std::string& updateTime);
void updateBullets(const Value& rows, const std::string& updateTime);
void UpdateNpcPropertyConfig(const Value& rows, const std::string& updateTime);
void UpdateNpcTemplateConfig(const Value& rows, const std::string& updateTime);
void UpdateNpcExParamConfig(const Value& rows, const std::string& updateTime);
void writeBarrageTable(const Value& rows, const std::string& updateTime);
void writetMineEnemyTable(const Value& rows, const std::string& updateTime);

// These load the copy on the device, or else the one that came with the game, and give its update time. None:
// there is no usable copy.

std::optional<std::string> readGunFeatureFile();
std::optional<std::string> readBulletGroupFile();
std::optional<std::string> readBulletFile();
std::optional<std::string> readNpcProperty();
std::optional<std::string> readNpcTemplate();
std::optional<std::string> readNpcParam();
std::optional<std::string> readBarrageTable();
std::optional<std::string> readMineEnemyTable();
}  // namespace BattleUtil

namespace BattleGlobalData {
/// Spawn groups of the mine cave, by the text of the point's id and of the group's; null until loaded.
extern Ref<Table> MineEnemyData;
}  // namespace BattleGlobalData
