/*
 * Times traps, arms them and lets launchers create them. A launcher's updateLogic asks its Rhythm
 * once a frame; when that is due, launch of the derived class runs, which can get a trap through
 * conjureTrap.
 */
#include "Battle/Props/Trap.h"

#include "Battle/Monsters/CallEnemy.h"
#include "Battle/Props/BattleBarrier.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Save/ServerRows.h"

SCP_METHODS(Trap)
SCP_METHODS(TrapLauncher)

namespace {
// Takes the lowest matching id, so the result doesn't depend on the table's order; 0 means none.
int firstTemplateOf(std::string_view className) {
  int first = 0;
  for (const auto& [id, row] : BattleUtil::getNpcTempate())
    if (const Table* params = BattleUtil::npcExParam(row.ExParam);
        params && params->get("ScpTableName") == className && (first == 0 || id < first))
      first = id;
  if (first == 0) xlog("no template is of the class", className);
  return first;
}
}  // namespace

double numberOf(const Table& params, std::string_view key) {
  double number = 0;
  ServerRows::take(params, key, number);
  return number;
}

void armAsTrap(Actor& actor, int level) {
  actor.m_nNpcLevel = level;
  actor.initPro();
  actor._fightingSuppress();
  // This type makes the damage formula apply the target's PRO_SCENE_OBJ_HDR.
  actor.m_tAttInf.nAttType = ATT_TYPE_SCENEOBJ;
}

bool Rhythm::isDue(const GameSprite& sprite) {
  if (interval_ <= 0 || world().isBattleEnd()) return false;
  left_ -= sprite.m_nTimeStamp - sprite.m_nLastTimeStamp;
  if (left_ > 1e-9) return false;
  // The overrun carries over: with interval 2 and 0.02 too late, 1.98 remains. A delay longer than
  // the interval leaves 0, so it is due again in the next frame, but no further rounds pile up.
  left_ = std::max(0.0, left_ + interval_);
  return true;
}

bool Rhythm::isNear() const { return interval_ > 0 && left_ < 1 && !world().isBattleEnd(); }

void TrapLauncher::initExtendParams(const Table& params) {
  rhythm_ = Rhythm(numberOf(params, "interval"));
  anywhereInBox_ = numberOf(params, "mode") == 2;
  m_nNpcLevel = levelOf(params);
  range = numberOf(params, "range");
}

bool TrapLauncher::updateLogic(double clock) {
  if (!Super::updateLogic(clock)) return false;
  if (rhythm_.isDue(*this)) launch();
  return true;
}

Trap* TrapLauncher::conjureTrap(std::string_view className) {
  // The id is looked up once and kept, even when it is 0, so a launcher must keep to one class
  // name.
  if (!templateId_) templateId_ = firstTemplateOf(className);
  const Point place = anywhereInBox_ ? pointInActiveBox(*this) : m_position;
  if (BattleBarrier::standsAt(place)) return nullptr;
  auto* trap = world().sprites.create<Trap>(*templateId_, {.at = place});
  if (!trap) return nullptr;
  trap->m_nCamp = m_nCamp;
  armAsTrap(*trap, m_nNpcLevel);
  return trap;
}
