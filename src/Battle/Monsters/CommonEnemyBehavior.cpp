// What a monster decides, frame by frame.
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/Monsters/MonsterGroup.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/AutoMoveCtrl.h"
#include "Battle/World/GameMap.h"
#include "Global/Debug/Switches.h"
#include "core/random.h"

using namespace BattleUtil;

namespace {
// Map units, seconds, and shares of its speed.
constexpr double TRACE_R_AI_FIERCE = 30, TRACE_INTERVAL_AI_FIERCE = 0.8, TRACE_INTERVAL_AI_OTHER = 1.2;
// A rush adds 0.6 to the speed scale, so 1 becomes 1.6 for three seconds. The ten seconds count
// from the start of one rush to the next.
constexpr double RUSH_INTERVAL = 10, RUSH_DIS = 300, RUSH_DURATION = 3, RUSH_SPEED_DEL = 0.6;
constexpr double ESCAPE_SPEED_DEL = 0.3, ESCAPE_DURATION = 3;
constexpr double MOVE_BACK_DIS = 200, MOVE_DURATION = 2;
constexpr double PATH_INTERVAL = 2, PATROL_RADIUS = 100;

bool byHalves() { return Random::whole(1, 100) > 50; }

/// Up to 30 degrees to either side of that, within a full turn.
double roughly(double angle) { return std::fmod(angle + toRadians(Random::whole(-30, 30)) + 2 * PI, 2 * PI); }
}  // namespace

void CommonEnemy::setAIType(int type) {
  m_nAIType = type;
  m_nTraceInterval = type == AI_TYPE_FIERCE ? TRACE_INTERVAL_AI_FIERCE : TRACE_INTERVAL_AI_OTHER;
  // The reach is copied as it is now. If it grows later, as an elite's does from 100 to 150, the
  // circle stays at 100.
  m_nTraceRadius = type == AI_TYPE_FIERCE ? TRACE_R_AI_FIERCE : m_nAttackDis;
}

// Gives true only when the monster got as far as its behaviour. The order matters: each step may
// kill or halt it, so its state is asked again before the next one.
bool CommonEnemy::updateLogic(double clock) {
  if (isDying() || checkProExceptionAndDie()) return false;
  listenToGroup();
  // A poison may kill it in the actor's step.
  if (isCallFriHitBack(clock) || !Actor::updateLogic(clock) || isDying()) return false;
  if (!canUpdate() || checkLaserAndBlackHole(world().role) || m_bIsStun) return false;
  m_tBarrageManager.update(clock);
  if (m_tPowerShield) m_tPowerShield->update(clock);
  // While it is hurt its barrage and shield go on, but its abilities and its behaviour rest.
  if (m_nState == ST_HURT) {
    _doHatredlinkage();
    _playBeattackMusic();
    return false;
  }
  m_tFeatureSkillManager.updateSkill(clock);
  // An ability may have blown it up, or begun a boss's attack.
  if (isDying() || !canUpdate()) return false;
  // When the friend has fallen or left, it turns to the soldier.
  if (m_tTarget != Weak<Actor>() && (!m_tTarget || m_tTarget->isDying())) m_tTarget = world().role;
  if (!GOLBLE_SWITCH::DEBUG_ENEMY_STOP) updateBehavior();
  return true;
}

void CommonEnemy::listenToGroup() {
  // Compares counters, so several alarms between two steps act as one, and the group's latest
  // target is taken.
  if (std::exchange(alarmsHeard_, group_->alarms) != group_->alarms) m_tTarget = group_->target;
}

void CommonEnemy::handleActionOver() {
  if (m_pLastEnemyDead) return;  // it goes when it has toppled over
  // Kept, because the actor's handling may change the state.
  const int ended = m_nState;
  Actor::handleActionOver();
  if (ended == ST_ATTACK && m_nAIType == AI_TYPE_SLY && byHalves()) setBehavior(BEHAVIOR_MOVE_RANDOM);
  // A blow doesn't end an escape, which runs until its own time is over.
  if (ended == ST_HURT && m_nBehavior != BEHAVIOR_ESCAPE) setBehavior(BEHAVIOR_WAIT);
}

void CommonEnemy::moveToDone() {
  Actor::moveToDone();
  // A patrol ends in looking out again, a path in a fresh approach, since the target may have
  // moved meanwhile.
  if (m_nBehavior == BEHAVIOR_PATROL)
    setBehavior(BEHAVIOR_WAIT);
  else if (m_nBehavior == BEHAVIOR_PATH)
    setBehavior(BEHAVIOR_TRACE);
}

// ---- entering a behaviour

void CommonEnemy::setBehavior(Behavior behavior) {
  // The former behaviour is kept for startPath, which returns to it when no path can be sought.
  const Behavior before = std::exchange(m_nBehavior, behavior);
  behaviorStamp_ = m_nTimeStamp;
  // The old walk ends first, so that the new behaviour can begin its own below.
  m_tMoveCtrl.moveToCancel();
  if (m_tAutoMoveCtrl) m_tAutoMoveCtrl->_resetFindPathTableAndCount();
  switch (behavior) {
    case BEHAVIOR_WAIT:
      setState(ST_STAND);
      behaviorDelay_ = Random::whole(2, 5);
      // Cleared on each entry, so whoever wants a pause must set it after calling setBehavior.
      m_nWaitDelayTime = 0;
      return;
    case BEHAVIOR_TRACE:
      // Between half the interval and all of it: 0.6 to 1.2 seconds for an interval of 1.2, so
      // that monsters don't turn in step.
      behaviorDelay_ = m_nTraceInterval * (1 + Random::fraction()) / 2;
      // Sets the start back by a whole interval, so the delay is already over and these set off in
      // their first step.
      if (m_nAIType == AI_TYPE_FIERCE || m_bIsElite) behaviorStamp_ -= m_nTraceInterval;
      return;
    case BEHAVIOR_ATTACK:
      setState(ST_STAND);
      return faceTarget();
    case BEHAVIOR_MOVE_RANDOM:
      behaviorDelay_ = Random::whole(1, 2);
      m_bRandomMoving = false;
      return setState(ST_STAND);
    case BEHAVIOR_PATROL:
      return startPatrol();
    case BEHAVIOR_ESCAPE:
      return startEscape();
    case BEHAVIOR_PATH:
      return startPath(before);
  }
}

void CommonEnemy::startPatrol() {
  moveTo(GetPointInCircle(m_position, PATROL_RADIUS));
  // If no walk has begun, moveToDone wouldn't come to end the patrol.
  if (!m_tMoveCtrl.isDoingMoveAction()) setBehavior(BEHAVIOR_WAIT);
}

void CommonEnemy::startEscape() {
  m_bEscapse = true;
  // Without a target runningAway_ stays false, and the next step ends the escape with the speed
  // unchanged.
  if (!m_tTarget) return;
  runningAway_ = true;
  changeSpeed(ESCAPE_SPEED_DEL);
  move(roughly(angleAwayFromTarget()));
}

void CommonEnemy::startPath(Behavior before) {
  // Stamped even if no path is sought, so that a blocked chaser doesn't try again within
  // PATH_INTERVAL.
  m_nPathTimeStamp = m_nTimeStamp;
  if (!m_tTarget) return;
  if (!m_tAutoMoveCtrl || world().map.isBlockAt(m_tTarget->m_position)) return setBehavior(before);
  m_tAutoMoveCtrl->findPath(m_tTarget->m_position);
}

// ---- a step of each

void CommonEnemy::updateBehavior() {
  // Checked before any behaviour, so a rush also ends on time when the monster has meanwhile
  // turned to something else.
  if (m_bRushing && since(m_nRushTimeStamp) >= RUSH_DURATION) {
    m_bRushing = false;
    changeSpeed(-RUSH_SPEED_DEL);
  }
  switch (m_nBehavior) {
    case BEHAVIOR_WAIT:
      return _behaivorWait();
    case BEHAVIOR_TRACE:
      return _behaivorTrace();
    case BEHAVIOR_ATTACK:
      return _behaivorAttack();
    case BEHAVIOR_ESCAPE:
      return _behaivorEscape();
    case BEHAVIOR_MOVE_RANDOM:
      return _behaivorMoveRandom();
    case BEHAVIOR_PATH:
      return _behaivorPath();
    case BEHAVIOR_PATROL:
      // Whatever has halted it, it would never arrive.
      if (m_tMoveCtrl.m_block.any || m_nState == ST_STAND) setBehavior(BEHAVIOR_WAIT);
  }
}

void CommonEnemy::_behaivorWait() {
  // Both times count from the same start: with a pause of 2 and a delay of 2, it looks out once
  // and then goes on patrol if it sees nobody.
  if (since(behaviorStamp_) < m_nWaitDelayTime) return;
  if (_findTarget())
    setBehavior(BEHAVIOR_TRACE);
  else if (since(behaviorStamp_) >= behaviorDelay_)
    setBehavior(BEHAVIOR_PATROL);
}

void CommonEnemy::_behaivorTrace() {
  if (!m_tTarget) return setBehavior(BEHAVIOR_WAIT);
  if (isTargetWithin(m_bIsCloseCompbat ? m_nAttackDis : m_nShotDis)) return setBehavior(BEHAVIOR_ATTACK);
  // One that shoots doesn't seek a path here; it does so from the attack, when a wall is in its
  // line of fire.
  if (m_bIsCloseCompbat && m_tMoveCtrl.m_block.any && m_tAutoMoveCtrl &&
      since(m_nPathTimeStamp) >= PATH_INTERVAL)
    return setBehavior(BEHAVIOR_PATH);
  if (m_nAIType == AI_TYPE_FIERCE && since(m_nRushTimeStamp) >= RUSH_INTERVAL && isTargetWithin(RUSH_DIS)) {
    m_nRushTimeStamp = m_nTimeStamp;
    m_bRushing = true;
    changeSpeed(RUSH_SPEED_DEL);
  }
  if (since(behaviorStamp_) < behaviorDelay_) return;
  behaviorStamp_ = m_nTimeStamp;
  // Makes for a random point on a circle around the target, so that pursuers come from several
  // sides. The direction holds until the delay has passed again.
  const Point beside = GetPointByAngle(Random::whole(1, 360), m_tTarget->m_position, m_nTraceRadius);
  move(GetAngleBetweenPoint(m_position, beside));
}

void CommonEnemy::_behaivorAttack() {
  // One that shoots holds its fire for the first second after its birth.
  if (!m_tTarget || m_nState == ST_ATTACK || (!m_bIsCloseCompbat && since(m_nBornStamp) < 1)) return;
  // Two frames of the soldier's walk: who has just come within reach isn't lost again at once.
  const double slack = world().role ? world().role->getMoveSpeed() / 30 * 2 : 0;
  // With a walking speed of 300 the slack is 20, so a reach of 100 is lost only beyond 120.
  if (!isTargetWithin(m_bIsCloseCompbat ? m_nAttackDis + slack : m_nShotDis))
    return setBehavior(BEHAVIOR_TRACE);
  // A stamp of 0 means that it hasn't attacked yet, so the first attack needn't wait.
  if ((m_nAttackStamp > 0 && since(m_nAttackStamp) < m_nAttackInterval) || !m_tTarget->canBeAttack()) return;
  // The wall is looked for only half the time; otherwise it shoots even if one is in between.
  if (!m_bIsCloseCompbat && byHalves() && !hasLineOfFire()) return setBehavior(BEHAVIOR_PATH);
  // The interval runs from the start of an attack, not from its end.
  m_nAttackStamp = m_nTimeStamp;
  faceTarget();
  setState(ST_ATTACK);
}

void CommonEnemy::_behaivorEscape() {
  if (runningAway_ && since(behaviorStamp_) < ESCAPE_DURATION) return;
  // The exchange takes the extra speed back exactly once, and only if startEscape has added it.
  if (std::exchange(runningAway_, false)) changeSpeed(-ESCAPE_SPEED_DEL);
  setBehavior(BEHAVIOR_WAIT);
}

void CommonEnemy::_behaivorMoveRandom() {
  // Two phases share the stamp: it stands for 1 or 2 seconds, then walks for 2. Without a target
  // it doesn't walk, and the next pass ends the behaviour.
  if (since(behaviorStamp_) < (m_bRandomMoving ? MOVE_DURATION : behaviorDelay_)) return;
  if (std::exchange(m_bRandomMoving, true)) {
    setBehavior(BEHAVIOR_WAIT);
    // Must follow setBehavior, which clears the pause.
    if (Random::whole(1, 100) >= 50) m_nWaitDelayTime = Random::whole(1, 2);
  } else if (m_tTarget) {
    const bool backsAway = isTargetWithin(MOVE_BACK_DIS) && hasLineOfFire();
    // Close to a target in plain view it backs away; otherwise it steps to the left or right.
    // Either way the angle strays by up to 30 degrees.
    move(roughly(angleAwayFromTarget() + (backsAway ? 0 : byHalves() ? -PI / 2 : PI / 2)));
    behaviorStamp_ = m_nTimeStamp;
  }
}

void CommonEnemy::_behaivorPath() {
  if (!m_tTarget) return;
  // It needn't walk the path to its end: a striker stops within reach, a shooter as soon as no
  // wall is between.
  if (m_bIsCloseCompbat ? isTargetWithin(m_nAttackDis) : hasLineOfFire()) return setBehavior(BEHAVIOR_ATTACK);
  // There was no way, or it has been stopped on it: the end would never come.
  const bool halted = m_nState != ST_WALK || m_tMoveCtrl.m_block.any;
  if (halted && since(m_nPathTimeStamp) >= PATH_INTERVAL) setBehavior(BEHAVIOR_TRACE);
}

// ---- its target

bool CommonEnemy::_findTarget() {
  Actor* helper = world().battle ? world().battle->m_tRoleFriend.get() : nullptr;
  // As long as the friend lives only he is looked for, even if the soldier is nearer.
  Actor* wanted = helper && !helper->isDying() ? helper : world().role;
  const bool seen = wanted && isWithin(*wanted, m_nViewDis);
  // Tracing doesn't ask for the view distance again, so a target once seen is followed however far
  // it goes.
  m_tTarget = seen ? wanted : nullptr;
  return seen;
}

bool CommonEnemy::isTargetWithin(double distance) const { return isWithin(*m_tTarget.get(), distance); }

/// Who fires upwards holds his gun over the ground ahead, where a wall may be.
bool CommonEnemy::hasLineOfFire() const {
  const Point feet = m_position, target = m_tTarget->m_position;
  // True above 30 degrees: a target 60 higher at a distance of 100 passes, as 60 > 50, and the
  // line then starts at half the body's height.
  const bool firesUp = target.y - feet.y > distance(feet, target) / 2;
  return !world().map.wallBetween(feet + Point{0, firesUp ? m_colSize.h / 2 : 0}, target);
}

double CommonEnemy::angleAwayFromTarget() const {
  return GetAngleBetweenPoint(m_tTarget->m_position, m_position);
}

void CommonEnemy::faceTarget() {
  if (m_tTarget) setFaceAngle(getAngleToTarget(*m_tTarget.get()));
}

void CommonEnemy::changeSpeed(double by) {
  // Added rather than set, so that a rush and an escape may overlap and end in either order: 1,
  // 1.6, 1.9, 1.3 and 1 again. Each increase needs its equal decrease.
  m_tMoveCtrl.m_nScale += by;
  m_nAniPlayScale += by;
}
