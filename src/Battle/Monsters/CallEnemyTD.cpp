/*
 * Makes monsters and barrels appear at numbered places. Each listed place enters a list kept by
 * the world when it is created, and find searches that list by the number that initExtendParams
 * has read. conjureEnemy uses up the wave it is given, so repeated calls with the same Wave give
 * one boss after the other.
 */
#include "Battle/Monsters/CallEnemyTD.h"

#include "Battle/Monsters/CallEnemy.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/Props/BattleRollObject.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/SkillProcess.h"
#include "Global/Save/ServerRows.h"
#include "core/random.h"

SCP_METHODS(CallEnemyTD)
SPRITE_CLASS(CallEnemyTD)

namespace {
struct WavePoints : std::vector<CallEnemyTD*> {};

/// One that the table of skills lacks stays in the wave, and costs a draw.
FeatureSkillList drawAbilities(Wave& wave) {
  FeatureSkillList drawn, &pool = wave.tFeatureList;
  for (int draws = 0; draws < wave.nFetureCount && !pool.empty(); ++draws) {
    const auto pick = pool.begin() + Random::whole(0, std::ssize(pool) - 1);
    if (!SkillProcess::getSkillInfo(pick->id, pick->level)) continue;
    // Copied before the erase, which makes the iterator invalid.
    drawn.push_back(*pick);
    pool.erase(pick);
  }
  return drawn;
}
}  // namespace

const std::vector<CallEnemyTD*>& CallEnemyTD::all() { return world().part<WavePoints>(); }

CallEnemyTD* CallEnemyTD::find(int groupId) {
  const auto found = std::ranges::find(all(), groupId, &CallEnemyTD::m_nGroupId);
  return found == all().end() ? nullptr : *found;
}

void CallEnemyTD::initExtendParams(const Table& params) { ServerRows::take(params, "groupID", m_nGroupId); }

void CallEnemyTD::onCreated() {
  // One with m_bIsExSprite set stays out of the list, so find doesn't give it.
  if (!m_bIsExSprite) world().part<WavePoints>().push_back(this);
}

CommonEnemy* CallEnemyTD::conjureEnemy(Wave& wave, bool boss) {
  std::vector<int>& templates = boss ? wave.tBoss : wave.templates;
  if (templates.empty()) return nullptr;
  const int level = std::clamp(wave.nLevel, 1, GOLBLE_CONSTANT::NPC_MAX_LEVEL);
  // A boss is the front of its list. For the others, five templates give an index from 0 to 2, and
  // two give 0 or 1.
  const int templateId = templates[boss ? 0 : Random::whole(0, std::min<int>(templates.size(), 3) - 1)];
  // Taken out before the monster is made: a template that yields none is used up too, and the next
  // call goes on to the following one.
  if (boss) templates.erase(templates.begin());
  auto* monster =
      world().sprites.create<CommonEnemy>(templateId, {.at = pointInActiveBox(*this), .level = level});
  if (!monster) return nullptr;
  monster->setEnemyGroupID(m_nGroupId);
  if (boss) {
    monster->initEliteFeture();
    monster->setFeatureSkills(drawAbilities(wave));
  }
  monster->tdProperty(level, boss ? wave.nEliteProType : wave.nNormalPro);
  return monster;
}

bool CallEnemyTD::conjureEnemyRoll(int templateId) {
  // Looked up first, so that no barrel is made without an end to roll to.
  const CallEnemyTD* end = find(BattleRollObject::oppositeOf(m_nGroupId));
  if (!end) return false;
  auto* barrel = world().sprites.create<BattleRollObject>(
      templateId, {.at = m_position, .level = world().role->m_nNpcLevel});
  if (barrel) barrel->waitInLane(m_nGroupId, end->m_position);
  return barrel;
}
