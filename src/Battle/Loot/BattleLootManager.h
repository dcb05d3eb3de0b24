// Spreads what the server has decided a battle yields over its deaths, adds supplies of its own, and turns
// each share into drops. What the player picks up arrives in the controller's addLootItemToPickList.
//   A mode hands over, in the battle data (which stay as they came):
//     story, elite, mine   tLootItemData: rows {itemId, itemIcon, itemType, itemSubType, itemNum}
//     dodge                the same, the coins first; tPailGold: coins of a wooden, gold, diamond and
//                          explosive barrel; m_tCallEnemyData: groups of waves, each with its tMonsterIdList
//     endless              TDLootItemData: such rows for each wave; nMultiple: chests at a time
//     arena                nGainHonor
//   The endless mode and the first battle also keep the members below up to date.
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "Battle/Loot/LootShare.h"
#include "platform/ui/units.h"

class Actor;
class GameSprite;

class BattleLootManager {
 public:
  /// Plans which monsters leave what, once the spawn points stand. Whoever changes them before the fight
  /// calls it again.
  void formatLootData();
  /// Makes the drops of one death that still waits for them.
  void update();

  /// Lets one who dies leave his share.
  void distributeLoot(GameSprite& sprite);
  // These add to what a sprite shall leave when it dies.
  void lootBulletBox(const GameSprite& sprite) { attach(sprite, {LootKind::BulletBox}); }
  void lootAddAttBuff(const GameSprite& sprite) { attach(sprite, {LootKind::AttackBuff}); }
  void lootMedikit(const GameSprite& sprite);
  void lootGun(const GameSprite& sprite, const LootGunInfo& gun);
  /// Adds what a prop holds: bullets, and by chance a medikit for a soldier in need.
  void lootBuffProcess(const GameSprite& sprite);
  /// Lets all that the sprite has been given fall where it stands.
  void createLootItem(const GameSprite& sprite);

  /// Endless mode: the running wave.
  int m_nCurWave = 1;
  // For the first battle: the car, as long as it collects in the soldier's place; who leaves nothing; whether
  // drops come at once and coins from afar, as in its last step.
  Weak<GameSprite> m_tCar;
  std::function<bool(const GameSprite&)> m_leavesNothing;
  bool m_bDropAtOnce = false;

  // The drops keep these up to date.
  int m_nCurSceneGoldCount = 0;
  int m_nBattleBulletDropRate = 50;  // the higher, the rarer are medikits in props

 private:
  struct Row {
    int itemId, itemType, itemSubType, itemNum;
    Value itemIcon;

    bool isCurrency() const;
    bool isCoins() const;
    bool hasItemsLeft() const { return !isCurrency() && itemNum > 0; }
    LootShare coins(int count, int value) const { return {LootKind::Coin, count, value, itemId}; }
    LootShare chests(int count) const { return {LootKind::Chest, count, 1, itemId, itemIcon}; }
  };
  /// A share, and whose it is.
  struct Held {
    int spriteTag;
    LootShare share;
    Point place = {};
  };

  static std::vector<Row> readRows(const Value& list);
  void formatLootDataInNorBattle();
  void planCoins(const Row& row);
  void formatLootDataInRoll();

  void attach(const GameSprite& sprite, LootShare share);
  void _distributeLootInBattle(const Actor& monster);
  void _distributeLootInTD(const Actor& monster);
  void _distributeLootInRoll(const Actor& barrel);
  void _distributeLootInElite(const Actor& monster);
  void _distributeLootInNew(const Actor& monster);
  void _lootHonorInArena(const Actor& opponent);

  void createLootItemFromList(std::span<const Held> set, Point place);
  bool _checkNeedLootAndAddToList(std::span<const Held> set) const;
  static std::optional<Point> adjustPos(Point place);

  // In the rows, itemNum is what is still to drop.
  std::vector<Row> m_tLootItemData;
  std::vector<std::vector<Row>> waves_;
  // Story and mine: the chests that each spawn group still has, and what its other monsters leave.
  std::vector<LootShare> chestsOfGroup_, ordinaryCoins_, eliteCoins_;
  /// Dodge mode: what a barrel of each kind is worth.
  std::array<int, 4> tDisitributeLoot{};

  std::vector<Held> attached_, m_tNeedLootList;
};
