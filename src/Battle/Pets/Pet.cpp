// How a pet comes to be, follows its owner and shows.
#include "Battle/Pets/Pet.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Pets/PetManager.h"
#include "Battle/Player/RoleLook.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "Global/View/ItemView.h"

SCP_METHODS(Pet)
SPRITE_CLASS(Pet)

namespace {
constexpr double MOVE_DELAY_TIME = 0.5;
constexpr double TRACE_SPEED_MIN = 20, TRACE_DIS_MIN = 2, TRACE_SPEED_UP_DIS = 100;
}  // namespace

// ---- coming and going

Pet::Pet() {
  m_tPro.m_bRatesByFormula = true;
  // Without block checks it can follow its owner over walls.
  m_bCheckBlock = m_bCheckHalfBlock = m_bHasShadow = false;
}

void Pet::initAni() {
  initArmature(m_row->NpcModel);
  m_armature->setKeyFrameScpCallback(callback<&Pet::attackkeyFrameCallBack>(this));
  reportActionOver(*m_armature);
  // The bone only marks a place: it is hidden, and the effect is put at its middle. Armatures
  // without it get no effect.
  if (const auto glowing = m_armature->GetBoneRect("weponMaxPara")) {
    m_armature->setBoneVisible("weponMaxPara", false);
    Effects::addLayout(*m_armature, "ani_effect_par044_1", glowing->middle, -1);
  }
}

void Pet::initPetData(PetManager& manager, const Record& record, Point offset, int slot) {
  m_tPetManager = &manager;
  m_tOwner = &manager.m_tOwner;
  m_offset = offset;
  m_nPetIndex = slot;
  // Manager, owner and slot must be set before this, as the setup for battle reads them.
  world().isTown() ? _setShowInf(record) : initForBattle(record);
}

void Pet::_setShowInf(const Record& record) {
  std::string name = record.get("ItemName").textOr("");
  // Level 0 adds nothing to the name; level 3 adds " +3".
  if (const int level = record.get("ItemQualityLevel").integerOr(0)) name += " +" + std::to_string(level);
  const Color color = GlobalFunc::getColorByQuality(record.get("ItemQuality").integerOr(0));
  auto label = HXUIStrokeTTF::create(name, GOLBLE_CONSTANT::PET_NAME_FONT_SIZE, color, 2, {0, 0, 0});
  label->setAnchorPointScpTo(0.5, 1);
  label->setPosition(0, m_row->Height);
  m_element->addChild(label, 50);
}

void Pet::dead() {
  // Only a pet set up for battle has a skill manager, and only the player's own has an anger
  // display to remove.
  if (m_tPetSkillManager && isPlayers()) world().hud.removePetAnger(m_nPetIndex);
  Actor::dead();
}

// ---- a frame

bool Pet::updateLogic(double clock) {
  // The owner is held weakly. Once he is gone the pet dies here, before the code below reaches
  // through the pointer.
  if (!m_tOwner) setState(ST_DEAD);
  if (m_nState == ST_DEAD) return false;
  if (m_tOwner->isDying() || !m_element->getVisible()) {
    // Set only on the change, since each call would restart the waiting time and move the pet to
    // its place.
    if (m_nBehavior != BEHAVIOR_WAIT) setBehavior(BEHAVIOR_WAIT);
    return false;
  }
  Actor::updateLogic(clock);
  if (m_tPetSkillManager) updateCombat(clock);
  // A waiting pet sets out once half a second has passed since it began to wait and its place has
  // moved. An attacking one does neither, until its animation is over.
  if (m_nBehavior == BEHAVIOR_TRACE)
    updateTraceStep();
  else if (m_nBehavior == BEHAVIOR_WAIT && clock - m_nStartMoveStamp >= MOVE_DELAY_TIME &&
           m_position != getTargetPoint())
    setBehavior(BEHAVIOR_TRACE);
  return true;
}

void Pet::updateMove(double clock) {
  Actor::updateMove(clock);
  // Comes after the ordinary movement and overrides it, so an arrived pet sits exactly on its
  // place.
  if (m_bSetToTargetPos) setPosition(getTargetPoint());
}

/// Those on the upper places are behind their owner, the others before him.
void Pet::updateZOrder(double clock) {
  constexpr double UPDATE_Z_ORDER_INTERVAL = 0.3;
  if (clock - m_nZOrderStamp < UPDATE_Z_ORDER_INTERVAL) return;
  m_nZOrderStamp = clock;
  // The lower its owner stands on the map, the higher the order: on a map 1000 high with the owner
  // at 400 it is 600, so slots 1 and 2 get 570 and the others 630.
  const int owners = static_cast<int>(world().map.getMapSize().h - m_tOwner->m_position.y);
  m_element->setZOrder(owners + (m_nPetIndex <= 2 ? -30 : 30));
}

// ---- following

void Pet::setBehavior(Behavior behavior) {
  // Tracing leaves the step as it is, for updateTraceStep to choose. The other behaviors clear it,
  // which stops the acceleration; waiting also stamps the time from which the delay counts.
  m_nBehavior = behavior;
  if (behavior == BEHAVIOR_TRACE) return setState(ST_WALK);
  setTraceStep(TRACE_STEP_NO_DEFINE);
  if (behavior != BEHAVIOR_WAIT) return;
  setState(ST_STAND);
  setPosition(getTargetPoint());
  m_nStartMoveStamp = m_nTimeStamp;
}

// Steers for the place and picks the step from the distance and the owner's movement. It needs a
// living owner, which updateLogic has checked.
void Pet::updateTraceStep() {
  const Actor& owner = *m_tOwner.get();
  const Point place = getTargetPoint();
  const double distance = BattleUtil::distance(m_position, place);
  move(BattleUtil::GetAngleBetweenPoint(m_position, place));

  const bool isFar = distance > TRACE_SPEED_UP_DIS;
  // Beside a moving owner a uniform step turns to UP and, if the pet is fast enough, back to
  // UNIFORM in the same frame. That is how it takes over a change in his speed.
  if (m_nTraceStep != TRACE_STEP_UP && (isFar || owner.m_tMoveCtrl.getSpeed() > 0))
    setTraceStep(TRACE_STEP_UP);
  else if (m_nTraceStep != TRACE_STEP_DOWN && !isFar && !owner.isMoved())
    setTraceStep(TRACE_STEP_DOWN);

  // Braking ends at the minimum speed, not at 0, so that the pet still reaches its place.
  if (m_nTraceStep == TRACE_STEP_DOWN && m_tMoveCtrl.getSpeed() <= TRACE_SPEED_MIN) {
    setCurSpeed(TRACE_SPEED_MIN);
    m_tMoveCtrl.setAccelerate(0);
  } else if (m_nTraceStep == TRACE_STEP_UP && m_tMoveCtrl.getSpeed() >= owner.getMoveSpeed()) {
    setTraceStep(TRACE_STEP_UNIFORM);
  }

  // At a speed of 300 a frame of 0.1 seconds covers 30 units, so within 30 the pet counts as
  // arrived and doesn't overshoot. It waits only if its owner has stopped too; otherwise it goes
  // on tracing.
  const double stride = m_tMoveCtrl.getSpeed() * (m_nTimeStamp - m_nLastTimeStamp);
  m_bSetToTargetPos = distance <= std::max(TRACE_DIS_MIN, stride);
  if (m_bSetToTargetPos && !owner.isMoved()) setBehavior(BEHAVIOR_WAIT);
}

/// It takes a second to come up to its owner's speed, and a second to stop.
void Pet::setTraceStep(TraceStep step) {
  m_nTraceStep = step;
  const double speed = m_tMoveCtrl.getSpeed(), accelerate = m_tMoveCtrl.m_nAccelerate;
  const double owners = m_tOwner->getMoveSpeed();
  if (step == TRACE_STEP_DOWN) {
    // Set once per braking: taken anew from the falling speed, it would shrink every time and the
    // stop would drag on.
    if (speed > TRACE_SPEED_MIN && accelerate >= 0) m_tMoveCtrl.setAccelerate(-speed);
  } else if (step == TRACE_STEP_UP) {
    // From 100 to an owner's 300 this gives 200 a second. A stronger acceleration already at work
    // is kept.
    if (owners > speed && accelerate < owners - speed) m_tMoveCtrl.setAccelerate(owners - speed);
  } else {
    if (step == TRACE_STEP_UNIFORM) setCurSpeed(owners);
    m_tMoveCtrl.setAccelerate(0);
  }
}

// ---- animations

SpriteAction Pet::getActionId(int state, double faceAngle) {
  return {state == ST_ATTACK ? 2 : state == ST_SKILL ? 4 : 0, RoleLook::mirrorOf(faceAngle)};
}

void Pet::playAction() {
  for (const char* part : {"", "eyes_01", "eyes_02", "wings_01", "wings_02", "wings_03", "wings_04"})
    m_armature->play(m_nActionId, m_nAniPlayScale, part);
}

void Pet::handleActionOver() {
  // Goes to tracing, not waiting, because waiting would jump to a place that may have moved during
  // the attack. Other animations that end change nothing.
  if (m_nBehavior == BEHAVIOR_ATTACK) setBehavior(BEHAVIOR_TRACE);
}
