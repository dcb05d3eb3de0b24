/*
 * Picks a bullet group for a key frame event and arms it with the owner's shot data. init() must
 * run first, since it supplies both owner and patterns. shot() itself creates no bullet: the armed
 * group fires in a later update().
 */
#include "Battle/Guns/BarrageManager.h"

#include <algorithm>

#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "core/random.h"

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
  // The event's patterns stand together, so the first one plus an offset stays within them: with
  // three, the offsets are 0 to 2.
  BulletGroup& group =
      std::ranges::find(patterns_, event, &Pattern::event)[Random::whole(0, count - 1)].group;

  ShotInf shot = ShotInf::of(*m_tSprite);
  shot.tOwner = m_tSprite;
  // A monster aims at the middle of its target, so the shot's ground point arrives at the feet.
  if (const Actor* target = m_tSprite->m_tTarget.get(); target && m_tSprite->m_nCamp == CAMP_MONSTER)
    shot.riseTo(*target, *m_tSprite, muzzle);
  if (skill) {
    shot.tAttInf = *skill;
  } else {
    shot.tAttInf.nAttType = m_tSprite->m_tAttInf.nAttType;
    // A negative buff in the row counts as 0.
    if (m_bHaveBuff) shot.tAttInf.nBuffType = std::max(0, group.m_row.bulletBuff);
  }
  // A group still armed from before takes the new muzzle, angle and shot for its remaining
  // bullets.
  group.setAttackInf(muzzle, angle, shot);
  group.setFireSwitch(true);
}
