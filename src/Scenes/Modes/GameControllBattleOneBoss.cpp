/*
 * Sets up a duel with a single boss and leaves the rest to the modes derived from it, which may
 * choose his place and take the server's time limit. initSprites() creates him from the battle
 * data and keeps him in m_tCurBoss; fightActionEnd() refreshes his health and may switch to
 * automatic fighting. m_tCurBoss can be null, so whoever uses it has to test it. His death is
 * reported as the win, the soldier's as a death.
 */
#include "Scenes/Modes/GameControllBattleOneBoss.h"

#include "Battle/Modes/BattleReport.h"
#include "Battle/Monsters/CallEnemyTD.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/Player/Role.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/Switches.h"
#include "Global/State/GlobalData.h"
#include "Records/Record.h"
#include "UI/BattleHud/CellOperation.h"
#include "platform/ui/director.h"

SCP_METHODS(GameControllBattleOneBoss)

void GameControllBattleOneBoss::init() { m_bIsLastMonster = m_bCheckTimeOut = true; }

void GameControllBattleOneBoss::takeBattleTime() {
  // A missing, zero or negative time leaves m_nOverTime as it was.
  if (const int seconds = inf().m_tBattleData->get("nBattleTime").integerOr(0); seconds > 0)
    m_nOverTime = seconds;
  m_bCheckTimeOut = !GOLBLE_SWITCH::DEBUG_INFINITE_TIME;
}

Point GameControllBattleOneBoss::_getBossInitPoint() const {
  const auto& points = CallEnemyTD::all();
  const Size map = world().map.getMapSize();
  // choosePoint() is asked only when there are points, and has to answer with less than their
  // number. A map of 2000 by 1200 without points puts the boss at (1000, 600).
  return points.empty() ? Point{map.w / 2, map.h / 2} : points[choosePoint(int(points.size()))]->m_position;
}

void GameControllBattleOneBoss::initSprites() {
  Super::initSprites();
  const Table& data = world().battleData();
  // Without a boss the time limit ends it.
  const NpcTemplate* row = BattleUtil::npcTemplate(data["nBossTemplate"].integerOr(0));
  // An unknown template, or one of another camp, leaves m_tCurBoss null.
  if (!row || row->NpcCamp != CAMP_MONSTER) return;
  auto* boss = world().sprites.create<CommonEnemy>(row->NpcTemplateId, {.at = _getBossInitPoint()});
  if (!boss) return;
  boss->_initProInfoFromServer(data);
  boss->initEliteFeture();
  boss->setFeatureSkills(parseFeatureSkills(data["sSkillList"]));
  world().role->setFaceAngle(world().role->getAngleToTarget(*boss));
  m_tCurBoss = boss;
}

/// A wide screen cuts off the upper edge, and with it the boss's head. There the picture begins where the
/// soldier's first step would lead it.
void GameControllBattleOneBoss::initFinish() {
  Super::initFinish();
  // At 0 nothing is cut off at that edge, and the camera stays where Super has put it.
  if (Director::visiblePart().y == 0) return;
  const Role& soldier = *Role::current();
  world().camera.lookAt(soldier.m_cameraFollow.getAveragePosition(soldier));
  world().camera.update();
}

void GameControllBattleOneBoss::fightActionEnd() {
  Super::fightActionEnd();
  if (m_tCurBoss) m_tCurBoss->_hpChangeUpdate();  // what the others have left of it
  if (!world().battleData()["bIsAutoBattle"].truthy()) return;
  Role::current()->setShotMode(ShotMode::Auto);
  // The pad may not exist, and is switched only while the battle is not yet of the automatic type.
  if (CellOperation* pad = CellOperation::getInstance(); pad && m_nBattleType != BT_TYPE_AUTO)
    pad->onChangeBattleMode();
}

void GameControllBattleOneBoss::spriteDie(GameSprite& sprite) {
  Super::spriteDie(sprite);
  if (&sprite == world().role) BattleReport::died();
  // Without a boss this compares with null, so no death can be taken for his.
  if (&sprite != m_tCurBoss.get()) return;
  // Nobody is left whom the next automatic battle could fight.
  if (Record* guild = findPlayerRecord("ConsortiaBOSSRelevant")) guild->set("IsEnableHook", false);
  BattleReport::won();
}
