// Who gets what, mode by mode.
#include <algorithm>
#include <cmath>
#include <numeric>

#include "Battle/BattleDesign.h"
#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/CallEnemy.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalDefine.h"
#include "core/random.h"
#include "core/whole.h"

namespace ItemType = GlobalDefine::ItemType;

namespace {
/// The wooden, gold, diamond and explosive barrel have the templates from here on, and weigh so much in
/// coins.
constexpr int ROLL_LOOT_WOODENID = 210;
// The position here is the template id minus 210. tDisitributeLoot is indexed the same way and has
// room for four, so a fifth weight needs a larger array there.
constexpr std::array barrelWeights{3, 5, 10, 3};

std::optional<int> barrelKind(int templateId) {
  // Templates 210 to 213 give kinds 0 to 3; anything else, such as the -1 of an unreadable slot,
  // gives none.
  const bool isBarrel =
      templateId >= ROLL_LOOT_WOODENID && templateId < ROLL_LOOT_WOODENID + std::ssize(barrelWeights);
  return isBarrel ? std::optional(templateId - ROLL_LOOT_WOODENID) : std::nullopt;
}

// Only the plan for the stage asks this. The endless and elite modes put whatever isn't currency
// into chests.
bool comesInChests(int itemType) {
  using namespace ItemType;
  return std::ranges::count(
      std::array{DRESSED, GIFT, STUFF, FRAGMENTS, EQUIPMENT, GUN, GEMSTONE, KEY, PETFRAGMENTS}, itemType);
}

// Null for an actor of another class, so callers test it before they read a monster's fields.
const CommonEnemy* asMonster(const Actor& actor) { return dynamic_cast<const CommonEnemy*>(&actor); }
bool isGold(const Actor& actor) { return asMonster(actor) && asMonster(actor)->m_bIsGold; }
}  // namespace

bool BattleLootManager::Row::isCurrency() const { return itemType == ItemType::CURRENCY; }
bool BattleLootManager::Row::isCoins() const {
  return isCurrency() && itemSubType == GlobalDefine::ItemSubType::THREE;
}

// ---- before the fight

std::vector<BattleLootManager::Row> BattleLootManager::readRows(const Value& list) {
  std::vector<Row> rows;
  // A field that is absent reads as 0 and a negative itemNum is raised to 0, so the counting down
  // at deaths starts from a sensible number.
  for (const Value& row : list.itemsOrNone())
    rows.push_back({row["itemId"].integerOr(0), row["itemType"].integerOr(0), row["itemSubType"].integerOr(0),
                    std::max(0, row["itemNum"].integerOr(0)), row["itemIcon"]});
  return rows;
}

void BattleLootManager::formatLootData() {
  const World& w = world();
  // Deaths count down itemNum in these copies, so each call reads the battle data afresh and
  // starts from the full amounts.
  m_tLootItemData = readRows(w.battleData()["tLootItemData"]);
  waves_.clear();
  for (const Value& wave : w.battleData()["TDLootItemData"].itemsOrNone()) waves_.push_back(readRows(wave));
  if (w.design.drops == Drops::AsInStage) formatLootDataInNorBattle();
  if (w.design.drops == Drops::Barrels) formatLootDataInRoll();
}

/// A spawn group carries one portion of one item at most. What finds no group never drops.
void BattleLootManager::formatLootDataInNorBattle() {
  // Indices of the spawn groups that have no chests yet. Index 0 stands for group id 1.
  std::vector<int> free(world().battle->spawns.unfinished());
  std::iota(free.begin(), free.end(), 0);
  // A count of 0 marks a group without chests; its monsters leave coins instead.
  chestsOfGroup_.assign(free.size(), {LootKind::Chest, 0});
  // Emptied because planCoins appends, and a second call would otherwise double every monster's
  // coins.
  ordinaryCoins_ = eliteCoins_ = {};
  for (const Row& row : m_tLootItemData) {
    if (row.isCoins()) planCoins(row);
    // Splits one item over random groups: an itemNum of 5 may become portions of 2 and 3 in two
    // groups. It also stops when the groups run out.
    for (int left = comesInChests(row.itemType) ? row.itemNum : 0; left > 0 && !free.empty();) {
      const int portion = Random::whole(1, left);
      const auto group = free.begin() + Random::whole(0, int(free.size()) - 1);
      chestsOfGroup_[*group] = row.chests(portion);
      // A group that is taken leaves the list, or a later portion would overwrite this one.
      free.erase(group);
      left -= portion;
    }
  }
}

// Ordinary monsters share 60 percent of the coins and elites 40. With 1000 coins, 20 ordinary
// monsters at one coin each make a coin worth 600 / 20 = 30. Two elites at three each make it 400
// / 6, rounded up to 67. Rounding up can yield slightly more than the row holds; addPicked caps
// the total that is reported.
void BattleLootManager::planCoins(const Row& row) {
  int elites = 0;
  world().sprites.forEach<CallEnemy>([&](const CallEnemy& point) { elites += point.getBossCount(); });
  // A sort with no monsters gets no entry, which also keeps the division below from meeting zero.
  auto plan = [&](std::vector<LootShare>& shares, int monsters, int coinsEach, double percent) {
    if (monsters > 0)
      shares.push_back(
          row.coins(coinsEach, int(std::ceil(row.itemNum * percent / (100.0 * monsters * coinsEach)))));
  };
  plan(ordinaryCoins_, world().battle->m_nAllEnemyCount - elites, Random::whole(1, 5) == 5 ? 2 : 1, 60);
  plan(eliteCoins_, elites, Random::whole(2, 4), 40);
}

// Values each barrel by its part of the total weight. With 900 coins and one wooden, one gold and
// one diamond barrel the weight is 18, so they are worth 150, 250 and 500.
void BattleLootManager::formatLootDataInRoll() {
  int weight = 0;
  for (const Value& group : world().battleData()["m_tCallEnemyData"].itemsOrNone())
    for (const Value& wave : group.itemsOrNone())
      for (const Value& slot : wave["tMonsterIdList"].itemsOrNone())
        if (auto kind = barrelKind(slot.toNumber().integerOr(-1))) weight += barrelWeights[*kind];
  // Without barrels the weight would be a zero divisor.
  if (weight == 0 || m_tLootItemData.empty()) return;
  for (size_t kind = 0; kind < barrelWeights.size(); ++kind)
    tDisitributeLoot[kind] = wholeOf(double(m_tLootItemData[0].itemNum) * barrelWeights[kind] / weight);
}

// ---- at a death

void BattleLootManager::distributeLoot(GameSprite& sprite) {
  // This only attaches shares to the sprite; createLootItem later turns them into drops.
  const Actor* actor = sprite.asActor();
  if (!actor || !actor->m_row) return;
  // Arena opponents come before the camp test, which lets only monsters through.
  if (actor->m_nCamp == CAMP_PVP_PLAYER && world().mode() == BT_MODE_ARENA) _lootHonorInArena(*actor);
  if (actor->m_nCamp != CAMP_MONSTER) return;
  switch (world().design.drops) {
    case Drops::Nothing:
      return;
    case Drops::AsInStage:
      return _distributeLootInBattle(*actor);
    case Drops::Endless:
      return _distributeLootInTD(*actor);
    case Drops::Barrels:
      return _distributeLootInRoll(*actor);
    case Drops::Elite:
      return _distributeLootInElite(*actor);
    case Drops::FirstBattle:
      return _distributeLootInNew(*actor);
    case Drops::Limits:
      if (isGold(*actor)) lootAddAttBuff(*actor);
  }
}

void BattleLootManager::_distributeLootInBattle(const Actor& monster) {
  if (isGold(monster)) return lootAddAttBuff(monster);
  // Group ids start at 1, so the 0 given to other actors fails the range test and leads to coins.
  const int group = asMonster(monster) ? asMonster(monster)->m_nEnemyGroupID : 0;
  if (group >= 1 && group <= std::ssize(chestsOfGroup_) && chestsOfGroup_[group - 1].nLootCount > 0) {
    // One chest a death: with a portion of 3, the first three of the group to die leave a chest
    // each and the rest leave coins. The copy is taken so that the group keeps its remaining
    // count.
    LootShare chest = chestsOfGroup_[group - 1];
    --chestsOfGroup_[group - 1].nLootCount;
    chest.nLootCount = 1;
    return attach(monster, chest);
  }
  for (const LootShare& coins : monster.m_bIsElite ? eliteCoins_ : ordinaryCoins_) attach(monster, coins);
}

/// The last item of a wave is kept for an elite.
void BattleLootManager::_distributeLootInTD(const Actor& monster) {
  if (m_nCurWave < 1 || m_nCurWave > std::ssize(waves_) || monster.m_bExEnemy) return;
  std::vector<Row>& rows = waves_[m_nCurWave - 1];
  if (rows.empty()) return;
  // Elites skip this block: they leave no supplies but always take from the rows.
  if (!monster.m_bIsElite) {
    double left = 0;
    for (const Row& row : rows) left += row.hasItemsLeft() ? row.itemNum : 0;
    // Two times in three, and only while more than one item is left over all rows together.
    const bool shares = Random::whole(1, 3) <= 2 && left > 1;
    // Rolls of 1 to 20 give bullets, 21 to 30 a medikit, and higher ones nothing. This happens
    // whether or not the monster also gets chests.
    if (const int supply = Random::whole(1, 100); supply <= 30)
      supply <= 20 ? lootBulletBox(monster) : lootMedikit(monster);
    if (!shares) return;
  }
  const int multiple = std::max(0, world().battleData()["nMultiple"].integerOr(1));
  for (Row& row : rows) {
    if (!row.hasItemsLeft()) continue;
    attach(monster, row.chests(multiple));
    // A row that reaches zero or less counts as spent in hasItemsLeft.
    row.itemNum -= multiple;
  }
}

void BattleLootManager::_distributeLootInRoll(const Actor& barrel) {
  const auto kind = barrelKind(barrel.m_nNpcTemplateId);
  if (!kind) return;
  if (barrel.m_nNpcTemplateId == ROLL_LOOT_WOODENID && Random::whole(0, 1) == 0) lootBulletBox(barrel);
  const auto counts = world().battleData()["tPailGold"].itemsOrNone();
  const int count = *kind < std::ssize(counts) ? counts[*kind].integerOr(0) : 0;
  // Also guards the division below.
  if (count <= 0) return;
  // Whole division: 250 in 4 coins makes 62 each, and the row is then charged 248, what really
  // drops.
  const int value = tDisitributeLoot[*kind] / count;
  for (Row& row : m_tLootItemData) {
    if (!row.isCoins() || row.itemNum <= 0) continue;
    attach(barrel, row.coins(count, value));
    row.itemNum -= count * value;
  }
}

/// The first elite to die carries all.
void BattleLootManager::_distributeLootInElite(const Actor& monster) {
  if (!monster.m_bIsElite) return;
  // The list is emptied before the loop, so a second elite finds nothing.
  for (const Row& row : std::exchange(m_tLootItemData, {})) {
    // Three coins of equal worth; 100 becomes three of 33.
    if (row.isCoins() && row.itemNum > 0) attach(monster, row.coins(3, row.itemNum / 3));
    if (row.hasItemsLeft()) attach(monster, row.chests(row.itemNum));
  }
}

void BattleLootManager::_distributeLootInNew(const Actor& monster) {
  // The hook may be unset, and calling an empty std::function throws.
  if (m_leavesNothing && m_leavesNothing(monster)) return;
  if (Random::whole(1, 100) <= 30) attach(monster, {LootKind::Coin, 1, 400});
}

void BattleLootManager::_lootHonorInArena(const Actor& opponent) {
  constexpr int ARENA_LOOT_ITEM_HONOR_VALUE = 2;
  const int honour = world().battleData()["nGainHonor"].integerOr(0);
  if (honour <= 0) return;
  // An honour of 7 becomes three drops of 2 and one of 1. For an honour of 1 the first share has a
  // count of 0 and makes no drops.
  const auto [whole, rest] = std::div(honour, ARENA_LOOT_ITEM_HONOR_VALUE);
  attach(opponent, {LootKind::Honour, whole, ARENA_LOOT_ITEM_HONOR_VALUE});
  if (rest > 0) attach(opponent, {LootKind::Honour, 1, rest});
}

// ---- supplies

void BattleLootManager::lootMedikit(const GameSprite& sprite) {
  // Worth the soldier's getOriPro(PRO_HP), as it stands when the share is attached.
  attach(sprite, {LootKind::Medikit, 1, wholeOf(world().role->getOriPro(PRO_HP))});
}

void BattleLootManager::lootGun(const GameSprite& sprite, const LootGunInfo& gun) {
  attach(sprite, {.kind = LootKind::GunCase, .tLootGunInfo = gun});
}

void BattleLootManager::lootBuffProcess(const GameSprite& sprite) {
  lootBulletBox(sprite);
  const Actor& role = *world().role;
  // In need means at 30 percent or less, the bound included.
  const bool inNeed = role.getPro(PRO_HP) <= 0.3 * role.getOriPro(PRO_HP);
  const int roll = Random::whole(1, 100);
  // At the default rate of 50 the rolls 50 to 79 succeed, 30 in 100. From a rate of 80 on, none
  // do.
  if (inNeed && roll >= m_nBattleBulletDropRate && roll < 80) lootMedikit(sprite);
}
