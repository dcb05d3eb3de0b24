#include "Battle/Monsters/BlastEnemy.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"

SCP_METHODS(BlastEnemy)
SPRITE_CLASS(BlastEnemy)
SCP_METHODS(BlastIceEnemy)
SPRITE_CLASS(BlastIceEnemy)

namespace {
constexpr FeatureSkillEntry SELF_DESTRUCT{8, 1};
}

BlastEnemy::BlastEnemy() { m_tAttInf.nAttType = ATT_TYPE_SKILL; }

void BlastEnemy::initExtendParams(const Table& params) {
  CommonEnemy::initExtendParams(params);
  m_nViewDis = 2000;
  m_nAttackDis = 0;
}

void BlastEnemy::onCreated() {
  CommonEnemy::onCreated();
  CommonEnemy::setFeatureSkills({SELF_DESTRUCT});
}

void BlastEnemy::setAIType(int type) {
  CommonEnemy::setAIType(type);
  m_nAIType = AI_TYPE_FIERCE;
  m_nTraceInterval = 0.2;
}

void BlastEnemy::setState(int state) {
  const bool hurt = state == ST_HURT && m_nState != ST_HURT && !isDying();
  CommonEnemy::setState(state);
  if (!hurt) return;
  doConditionSkill(SKILL_EVENT_HURT);
  faceTarget();
}

void BlastEnemy::startDying() {
  const GameMap& map = world().map;
  if (m_bBeKill && world().battle) world().battle->addKillCount();
  Effects::playOnce(map.getObjLayer(), "ani_effect_ef009", m_position, int(map.getMapSize().h - m_position.y))
      ->setScale(4);
  doConditionSkill(SKILL_EVENT_DIE);
  if (m_nAOERange > 0) AOEOnGround(m_position, m_nAOERange);
  setState(ST_DEAD);
}
