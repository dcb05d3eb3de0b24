// From a share to its drops; who gets which is in LootDistribution.cpp.
#include "Battle/Loot/BattleLootManager.h"

#include <algorithm>

#include "Battle/BattleDesign.h"
#include "Battle/Loot/BattleLoot.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Tutorial/BattleTeachManager.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Debug/DebugUnit.h"
#include "core/pool.h"
#include "core/random.h"
#include "core/whole.h"

namespace {
/// Of one share. The first is worth those that aren't made.
constexpr int MOST_DROPS = 100;

LootShare withWorthOf(LootShare share, double drops) {
  share.nLootItemValue = wholeOf(share.nLootItemValue * drops);
  return share;
}
}  // namespace

void BattleLootManager::attach(const GameSprite& sprite, LootShare share) {
  attached_.push_back({sprite.m_nTag, std::move(share)});
}

void BattleLootManager::createLootItem(const GameSprite& sprite) {
  auto isOwn = [&](const Held& held) { return held.spriteTag == sprite.m_nTag; };
  Pool::Vector<Held> set;
  for (const Held& held : attached_)
    if (isOwn(held)) set.push_back({held.spriteTag, held.share, sprite.m_position});
  if (std::erase_if(attached_, isOwn) == 0) return;
  if (m_bDropAtOnce) return createLootItemFromList(set, sprite.m_position - Point{0, 100});
  m_tNeedLootList.insert(m_tNeedLootList.end(), set.begin(), set.end());
  --world().statistics.m_nAllPick;
}

/// One death a frame, so that a blast that kills many makes no frame long.
void BattleLootManager::update() {
  if (m_tNeedLootList.empty()) return;
  const auto first = m_tNeedLootList.begin();
  const auto end = std::ranges::find_if(m_tNeedLootList,
                                        [&](const Held& held) { return held.spriteTag != first->spriteTag; });
  const Pool::Vector<Held> set(first, end);  // making a drop may add to the list, or fail
  m_tNeedLootList.erase(first, end);
  createLootItemFromList(set, set.front().place);
}

void BattleLootManager::createLootItemFromList(std::span<const Held> set, Point place) {
  if (_checkNeedLootAndAddToList(set)) return;
  const auto free = adjustPos(place);
  if (!free) return xlog("BattleLootManager adjustPos failure");
  for (const Held& held : set)
    for (int i = 0, count = std::min(held.share.nLootCount, MOST_DROPS); i < count; ++i)
      if (auto* drop = world().sprites.create<BattleLoot>(BattleLoot::TEMPLATE,
                                                          {.at = *free + Point{0, 0.5}, .level = 1})) {
        drop->setData(i > 0 ? held.share : withWorthOf(held.share, held.share.nLootCount - count + 1));
        const bool isTaught =
            held.share.kind == LootKind::AttackBuff && BattleTeachManager::isGoldMonsterGuide();
        isTaught ? drop->land() : drop->jump();
      }
}

/// Where coins crowd, or the device is slow, they are counted without being shown. Whether these were.
bool BattleLootManager::_checkNeedLootAndAddToList(std::span<const Held> set) const {
  constexpr int MAX_GOLD_COUNT_IN_SCENE = 5;
  const World& w = world();
  if (w.design.drops != Drops::AsInStage) return false;
  const LootShare* coins = nullptr;
  for (const Held& held : set)
    if (held.share.kind == LootKind::Coin) coins = &held.share;
  if (!coins) return false;
  const bool tooSlow = w.updateCost > 20 && Random::whole(1, 100) < 97;
  if (!tooSlow && m_nCurSceneGoldCount < MAX_GOLD_COUNT_IN_SCENE) return false;
  w.battle->addLootItemToPickList(coins->itemId, withWorthOf(*coins, coins->nLootCount).nLootItemValue,
                                  m_nCurWave);
  return true;
}

/// Out of a blocked cell, into a free one beside it.
std::optional<Point> BattleLootManager::adjustPos(Point place) {
  const GameMap& map = world().map;
  const auto [row, col] = map.PointToRowCol(place);
  if (!map.isBlock({row, col})) return place;
  for (GridCell beside : {GridCell{row + 1, col}, {row, col + 1}, {row - 1, col}, {row, col - 1}})
    if (map.holds(beside) && !map.isBlock(beside)) return map.cornerOf(beside);
  return {};
}
