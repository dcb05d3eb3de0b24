#include "Battle/Guns/BarrageManager.h"

#include <algorithm>

#include "Battle/Sprite/Actor.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "core/random.h"

namespace {
/// Monsters aim at the middle of their target. At that height the shot's ground point arrives at its feet;
/// but of one who stands close below a wall it must begin at his own.
double heightOfShot(const Actor& shooter, Point muzzle) {
  const Actor* target = shooter.m_tTarget.get();
  if (!target || shooter.m_nCamp != CAMP_MONSTER) return 0;
  const double middle = target->m_colSize.h / 2;
  return world().map.isBlockAt(muzzle - Point{0, middle}) ? muzzle.y - shooter.m_position.y : middle;
}
}  // namespace

void BarrageManager::init(Actor& owner, int bulletGroupIndex) {
  m_tSprite = &owner;
  m_bHaveBuff = world().mode() != BT_MODE_NORMAL;
  patterns_.clear();
  const NpcBarrage* row = BattleUtil::npcBarrage(bulletGroupIndex);
  if (!row) return;
  for (const auto& [event, groups] : owner.m_bIsElite ? row->elite : row->normal)
    for (int id : groups)
      if (BattleUtil::bulletGroup(id)) patterns_.push_back({event, BulletGroup(id)});
}

void BarrageManager::shot(Point muzzle, double angle, std::string_view event, const AttInf* skill) {
  const int count = static_cast<int>(std::ranges::count(patterns_, event, &Pattern::event));
  if (count == 0) return;
  BulletGroup& group =
      std::ranges::find(patterns_, event, &Pattern::event)[Random::whole(0, count - 1)].group;

  ShotInf shot = ShotInf::of(*m_tSprite);
  shot.tOwner = m_tSprite;
  shot.nHeight = heightOfShot(*m_tSprite, muzzle);
  if (skill) {
    shot.tAttInf = *skill;
  } else {
    shot.tAttInf.nAttType = m_tSprite->m_tAttInf.nAttType;
    if (m_bHaveBuff) shot.tAttInf.nBuffType = std::max(0, group.m_row.bulletBuff);
  }
  group.setAttackInf(muzzle, angle, shot);
  group.setFireSwitch(true);
}
