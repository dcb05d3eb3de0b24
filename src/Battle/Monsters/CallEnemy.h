// A spawn point of a stage. When its turn has come it brings its monsters one by one, then dies, which is
// what later ones wait for. Its parameters: docs/formats.md.
#pragma once

#include <array>

#include "Battle/Monsters/MonsterParams.h"
#include "Battle/Sprite/GameSprite.h"

class CommonEnemy;

/// Draws a point in the sprite's active box, whole units from its corner.
Point pointInActiveBox(const GameSprite& spawnPoint);

class CallEnemy : public GameSprite {
  SCP_CLASS(CallEnemy, GameSprite)

 public:
  /// Reads the parameters. Each call replaces all that an earlier one has said.
  void initExtendParams(const Table& params) override;
  void onCreated() override;
  /// Takes other parameters from the server, before the battle starts.
  void resetCallEnemyData(const Table& params);
  bool updateLogic(double clock) override;
  void beActive() override;
  void dead() override;

  /// Tells whether this is a main spawn point, which acts when it is seen and its conditions hold. Any other
  /// acts when another spawn point has woken it.
  bool isMainConjure() const { return callType == -1; }
  /// Counts the elites among its monsters.
  int getBossCount() const;
  /// Lists the spawn points that haven't finished, each with what it waits for. It is meant for testers.
  static std::string describeAll();

  int groupID = 0;
  int m_nAllEnemyCount = 0;  // still to come

 private:
  struct Kind {
    int templateID = 0, number = 0, level = -1, eliteNum = 0, skillNum = 0;
    FeatureSkillList skill;
    std::optional<AppointParam> para;
    std::optional<PowerShieldInf> tAttribute;
    int made = 0, elitesMade = 0;

    static Kind read(const Table& params, char digit);
    /// Whether the next one is an elite: all orders of them are as likely.
    bool drawElite();
  };

  /// Why it doesn't bring its monsters yet.
  enum class Wait { no, held, unwoken, outOfView, earlierGroups, theirMonsters, bossWarning };

  void tellController() const;
  void check();
  Wait waitsFor() const;
  std::string describe() const;
  bool isInView() const;
  void conjureOtherCallEnemy() const;
  void createNextEnemy();
  void equip(CommonEnemy& monster, Kind& kind, bool elite) const;
  bool isGoldMonsterDue() const;
  Point freePlace() const;

  std::array<Kind, 3> kinds_;
  int callType = -1;
  std::vector<int> condition, activation;

  int updates_ = 0;
  bool m_bConjureing = false;
  std::optional<double> m_nPassiveConjureStamp;  // when it was woken last
  int m_nGoldID = 0;                             // which of its monsters is golden, from 1
  int m_nConjureCount = 0;
};
