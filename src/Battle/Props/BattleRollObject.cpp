/*
 * Takes a barrel through waiting, rolling and bursting. waitInLane hides it and notes the time;
 * updateLogic later calls objMove, which sets m_bMoving, and from then on canBeAttack lets it be
 * shot and collide. It ends either in a burst, through setState(ST_DIE), or at the far end, in
 * moveToDone. Both ways take one from the HUD's count, and the isDying checks keep a barrel from
 * being counted twice. Barrels and arrows know each other by group id alone.
 */
#include "Battle/Props/BattleRollObject.h"

#include "Battle/Effects/AttackEffect.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Rules/BattleFormula.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/GridManager.h"
#include "Battle/World/SceneFile.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Save/ServerRows.h"

namespace {
/// Its blast reaches the soldier.
class BattleRollObjectExplode : public BattleRollObject {
  SCP_CLASS(BattleRollObjectExplode, BattleRollObject)

 private:
  void showDeadExplode() override {
    Super::showDeadExplode();
    AOE(m_position, 300);
  }
};

/// Stands at one end of a lane, and shows while a barrel waits there.
class RollGuideArrow : public GameSprite {
  SCP_CLASS(RollGuideArrow, GameSprite)

 public:
  static void setArrowVisible(int groupId, bool visible, int barrelTemplate) {
    constexpr int explosive = 213;
    world().sprites.forEach<RollGuideArrow>([&](RollGuideArrow& arrow) {
      if (arrow.m_nGroupId != groupId) return;
      arrow.setVisible(visible);
      arrow.m_armature->setColor(barrelTemplate == explosive ? Color{255, 0, 0} : Color{255, 255, 0});
    });
  }

 private:
  void initBaseInf(const BaseInf& inf) override {
    Super::initBaseInf(inf);
    m_nScaleX = inf.scaleX;
    // Starts hidden, so a lane shows no arrow until a barrel of its group asks for one.
    m_bVisible = m_bHasShadow = false;
  }
  void initExtendParams(const Table& params) override { ServerRows::take(params, "groupID", m_nGroupId); }
  void setHideSwitch(bool) override {}
  SpriteAction getActionId(int, double) override { return {1, m_nScaleX}; }

  int m_nGroupId = -1;
  double m_nScaleX = 1;  // those of one side are mirrored
};
}  // namespace

SCP_METHODS(BattleRollObject)
SPRITE_CLASS(BattleRollObject)
SCP_METHODS(BattleRollObjectExplode)
SPRITE_CLASS(BattleRollObjectExplode)
SCP_METHODS(RollGuideArrow)
SPRITE_CLASS(RollGuideArrow)

void BattleRollObject::initAfterAddToMap() {
  // NOLINTNEXTLINE(bugprone-parent-virtual-call): its bar has a size of its own
  GameSprite::initAfterAddToMap();
  addHpBar({0, m_colSize.h + 10}, {1, 0.8});
  // The bar takes 0.6 of the barrel's width but keeps at least 0.3 of its own: a barrel 100 wide
  // with a bar 80 wide gives 0.75.
  m_hpBar->setScaleX(std::max(0.3, 0.6 * m_colSize.w / m_hpBar->getContentSize().w));
}

void BattleRollObject::waitInLane(int groupId, Point destination) {
  m_nEnemyGroupID = groupId;
  m_destination = destination;
  m_nTempTimeStamp = world().clock;
  setVisible(false);
  RollGuideArrow::setArrowVisible(groupId, true, m_nNpcTemplateId);
}

// ---- rolling

/// The laser cannon burns it without stopping it; one that it has found waiting goes on waiting.
bool BattleRollObject::updateLogic(double clock) {
  constexpr double m_nShowArrowTime = 2, laserInterval = 0.14;
  if (!Actor::updateLogic(clock) || isDying() || _doCheckLaser(world().role, laserInterval)) return false;
  // m_bMoving lets this happen once: a barrel put in its lane at clock 10 starts at 12.
  if (!m_bMoving && clock - m_nTempTimeStamp >= m_nShowArrowTime) objMove();
  return true;
}

void BattleRollObject::objMove() {
  m_bMoving = true;
  setVisible(true);
  moveTo(m_destination);
  RollGuideArrow::setArrowVisible(m_nEnemyGroupID, false, m_nNpcTemplateId);
}

void BattleRollObject::updateMove(double clock) {
  // Contacts are tested before the step. If one bursts the barrel and the step then meets a wall,
  // the second ST_DIE is ignored by setState.
  if (canBeAttack()) detectEnemy();
  Actor::updateMove(clock);
  if (m_tMoveCtrl.m_block.any) setState(ST_DIE);
}

void BattleRollObject::detectEnemy() {
  auto meets = [this](const Actor& other) {
    return other.canBeAttack() && BattleUtil::CheckRectCollision(colRect(), other.colRect());
  };
  if (meets(*world().role)) {
    hit(*world().role);
    // Meeting the soldier ends the check, so a barrel that touches both him and another barrel
    // does not set off the other one here.
    return setState(ST_DIE);
  }
  for (Actor* monster : world().sprites.getActiveMonsterList()) {
    auto* other = dynamic_cast<BattleRollObject*>(monster);
    // Barrels of the same lane collide, others pass: one from point 2 meets one from 6, not one
    // from 7. meets also leaves out those still waiting or already bursting.
    if (!other || other->m_nEnemyGroupID != oppositeOf(m_nEnemyGroupID) || !meets(*other)) continue;
    other->setState(ST_DIE);
    setState(ST_DIE);
  }
}

void BattleRollObject::moveToDone() {
  // A burst has already lowered the count, so a barrel that is dying when it arrives must not
  // lower it again.
  if (isDying()) return;
  world().hud.setLeftTongCount(-1);
  setState(ST_DEAD);
}

SpriteAction BattleRollObject::getActionId(int state, double) {
  // Bursting plays 2. A barrel rolling from points 1 to 4 plays 1, one from 5 to 8 plays 0, as
  // does any other state.
  return {state == ST_DIE ? 2 : state == ST_WALK && m_nEnemyGroupID <= lanes ? 1 : 0};
}

// ---- bursting

/// No hit is critical, and none makes it flinch.
bool BattleRollObject::beAttack(AttInf& hit, int) {
  if (!canBeAttack()) return false;
  BattleFormula::GetAttackDamage(hit, *this);
  changePro(PRO_HP, -hit.nAtt);
  showHpBar();
  if (m_bAttackByLaser) showExplode();
  _showBeAttackShader();
  AttackEffect::showJumpString(*this, hit);
  if (getPro(PRO_HP) <= 0) setState(ST_DIE);
  return true;
}

void BattleRollObject::setState(int state) {
  // Once it is dying only ST_DEAD gets through, so loot, blast and count below happen once however
  // many hits arrive.
  if (isDying() && state != ST_DEAD) return;
  Actor::setState(state);
  // A barrel that got through comes with ST_DEAD and stops here, without blast or loot.
  if (state != ST_DIE) return;
  m_hpBar->setVisible(false);
  if (m_imgShadow) m_imgShadow->setVisible(false);
  showDeadExplode();
  world().loot.distributeLoot(*this);
  world().loot.createLootItem(*this);
  world().hud.setLeftTongCount(-1);
}

void BattleRollObject::showDeadExplode() {
  Effects::playOnce(world().map.getObjLayer(), "ani_effect_ef009", m_position, 1000)->setScale(3);
}

/// Its loot has fallen when it burst; one that has got through leaves none.
void BattleRollObject::dead() {
  m_tBufferMgr.clearAllBuff();
  m_element->setVisible(false);
  world().grid.removeSpriteFromGridTable(*this);
  world().sprites.spriteDie(*this);
}
