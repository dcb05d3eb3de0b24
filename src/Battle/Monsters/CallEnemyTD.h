// A numbered place at which the endless mode, the dodge mode and the shared bosses' modes make things appear.
// It does nothing by itself.
#pragma once

#include "Battle/Monsters/MonsterParams.h"
#include "Battle/Sprite/GameSprite.h"

class CommonEnemy;

/// A wave of the endless mode. It is the battle's own copy: bosses and abilities leave it as they are handed
/// out.
struct Wave {
  std::vector<int> templates;  // of its ordinary monsters; the first three are used
  std::vector<int> tBoss;      // templates, in order
  int nLevel = 1;
  int nNormalPro = 0, nEliteProType = 0;  // blocks of properties
  int nFetureCount = 0;                   // abilities for each boss
  FeatureSkillList tFeatureList;
};

class CallEnemyTD : public GameSprite {
  SCP_CLASS(CallEnemyTD, GameSprite)

 public:
  /// Gives the spawn points of the scene file, in its order.
  static const std::vector<CallEnemyTD*>& all();
  /// Finds a spawn point by its number. Gives null when the map has none such.
  static CallEnemyTD* find(int groupId);

  void initExtendParams(const Table& params) override;
  void onCreated() override;

  /// Makes one of the wave's ordinary monsters, or its next boss. Gives null when the template gives none.
  CommonEnemy* conjureEnemy(Wave& wave, bool boss);
  /// Lets a barrel roll to the spawn point opposite. Gives false when there is no such point, or no such
  /// barrel.
  bool conjureEnemyRoll(int templateId);

  /// Its number. The endless mode has 1 to 4, and 5 for bosses; in the dodge mode g and g + 4 are the ends of
  /// a lane.
  int m_nGroupId = -1;
};
