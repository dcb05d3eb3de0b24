/*
 * Flies, fires and dies by rules of its own: updateLogic takes the actor's step, then runs the
 * feature skills, the hovering, the guns and the barrage. Timers start volleys and salvoes, and
 * both end in onKeyFrame, which a volley calls directly and a salvo reaches through its animation.
 * m_nActionState tells which animation runs and so which timers are asked. startDying replaces the
 * model with a separate wreck.
 */
#include "Battle/Bosses/PlaneBoss.h"

#include "Battle/Effects/AttackEffect.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Rules/BattleFormula.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"

using namespace Airship;
using namespace Effects;

SCP_METHODS(PlaneBoss)
SPRITE_CLASS(PlaneBoss)

namespace {
constexpr double BOSS_SCALE = 0.7;
constexpr int fallingAnimation = 4;
}  // namespace

void PlaneBoss::onCreated() {
  check(bool(m_armature), "a flying machine needs a model");
  m_armature->setScale(BOSS_SCALE);
  const double height = m_armature->getContentSize().h;
  m_jumpStringPoint = {0, height / 5};
  showEliteLightRing(220);
  // The barrier spans the map's whole width from the height where the machine starts. It doesn't
  // follow the hovering, and the rectangle is kept so that startDying can delete the same one.
  m_tBlockRect = Rect{0, m_position.y, world().map.getMapSize().w, height};
  world().map.createObjectHalfBlock(*m_tBlockRect);
}

bool PlaneBoss::updateLogic(double clock) {
  // A poison may kill it in the actor's step.
  // NOLINTNEXTLINE(bugprone-parent-virtual-call): it moves and fights unlike a common monster
  if (world().isBattleEnd() || !Actor::updateLogic(clock) || isDying()) return false;
  if (checkLaserAndBlackHole(world().role)) return false;
  m_tFeatureSkillManager.updateSkill(clock);
  // Asked again because a feature skill may have ended its life; a dying machine must not go on to
  // fire.
  if (isDying()) return false;
  hover();
  attack(clock);
  m_tBarrageManager.update(clock);
  return true;
}

/// Twenty steps up, twenty down and one of rest, a step in every third frame.
void PlaneBoss::hover() {
  constexpr int framesAStep = 3, stepsUp = 20, steps = 2 * stepsUp + 1;
  // The counter runs from 0 to 122. Values 3 to 60 raise the machine by 2 twenty times, 63 to 120
  // lower it as often, and 0 rests, so each round of 123 frames ends where it began.
  m_nMoveCount = (m_nMoveCount + 1) % (framesAStep * steps);
  if (m_nMoveCount % framesAStep != 0 || m_nMoveCount == 0) return;
  setPosition(m_position + Point{0, m_nMoveCount <= framesAStep * stepsUp ? 2.0 : -2.0});
  updateGrid();
}

// ---- its guns

void PlaneBoss::attack(double clock) {
  // At most one branch acts in a frame. fallsDue restarts its timer when it says yes, so it is
  // asked last, after the state allows the action. A salvo that falls due together with a volley
  // isn't asked and comes a frame later; one salvo can't interrupt the other.
  if (m_nActionState == Action::Shot && volley_.fallsDue(clock))
    fireVolley();
  else if (m_nActionState != Action::Skill2 && skill1_.fallsDue(clock))
    play(Action::Skill1);
  else if (m_nActionState != Action::Skill1 && skill2_.fallsDue(clock))
    play(Action::Skill2);
}

void PlaneBoss::fireVolley() {
  // These events start with 1, so aims is false and the shots go straight down.
  for (const Muzzle& muzzle : drawVolley()) onKeyFrame(muzzle.volley);
}

void PlaneBoss::play(Action action) {
  m_nActionState = action;
  m_armature->play(static_cast<int>(action));
}

void PlaneBoss::handleActionOver() {
  // A finished salvo returns to the plain animation, which lets volleys fire again.
  if (m_nActionState != Action::Shot) play(Action::Shot);
}

void PlaneBoss::onKeyFrame(std::string_view event) {
  const Muzzle* muzzle = muzzleOf(event);
  if (!muzzle || world().isBattleEnd()) return;
  const Point from = getShotPoint(muzzle->bone);
  // "2_cannon5_key" fires along the line from midpoint4 to sight5; "2_cannon4_key" has no pivot
  // and fires down, at 270 degrees.
  const double angle = muzzle->aims(event)
                           ? BattleUtil::GetAngleBetweenPoint(getShotPoint(muzzle->pivot), from)
                           : BattleUtil::toRadians(270);
  m_tBarrageManager.shot(from, angle, event);
  playOnce(*m_element, "ani_effect_ef023", convert(world().map.getObjLayer(), from, *m_element), 1,
           muzzle->number == 1)
      ->setRotation(-BattleUtil::toDegrees(angle));
}

// ---- being hit

bool PlaneBoss::beAttack(AttInf& hit, int) {
  if (!canBeAttack()) return false;
  GameControllBattleBase& counter = *world().battle;
  if (isMissed(hit)) {
    counter.setEveryAttackHurt(0);
    return false;
  }
  BattleFormula::GetAttackDamage(hit, *this);
  if (!m_bIsInvincible && !GOLBLE_SWITCH::DEBUG_MONSTER_INVISIBLE) {
    if (isShielded(hit)) return false;
    loseLife(hit);
    // Sent only when life was really taken. An invincible machine skips this block, yet its
    // computed damage still goes to setEveryAttackHurt below.
    counter.sendConsortiaHpToServer(hit.nAtt);
    AttackEffect::showJumpString(*this, hit);
  }
  counter.setEveryAttackHurt(hit.nAtt);
  if (m_bAttackByLaser) showExplode();
  _showBeAttackShader();
  if (getPro(PRO_HP) <= 0)
    setState(ST_DIE);
  else if (hit.nBuffType > 0)
    BuffFactory::createBuff(*this, hit.nBuffType, {hit.nBuffTime, hit.nBuffPara1, hit.nBuffPara2},
                            hit.tAttacker);
  return true;
}

/// It is dead a second later. The wreck that fades after that is only a picture.
void PlaneBoss::startDying() {
  GameControllBattleBase& battle = *world().battle;
  battle.addKillCount();
  battle.shakeScreen(0.02, 30);
  if (battle.isLastMonster(*this)) battle.battleEnd(BT_END_BATTLE_WIN);
  // The way below opens as soon as it starts dying, not when the wreck is gone.
  world().map.deleteObjectHalfBlock(*m_tBlockRect);

  HXUIElement& layer = world().map.getObjLayer();
  const int order = m_element->getZOrder();
  auto wreck = addArmature(layer, m_armature->getArmatureName(), m_position, order);
  // The wreck lies on the map's layer, not under m_element, so it must take over that element's
  // scale itself. It also outlasts the boss there.
  wreck->setScale(BOSS_SCALE * m_element->getScaleX());
  wreck->play(fallingAnimation);
  wreck->runUIAction(together(moveBy(4, {0, -90}), HXUIActionRotateBy::create(4, 25)));
  // One second of delay and three of fading match the four seconds of falling.
  wreck->runUIAction(sequence(delay(1), fadeTo(3, 0), removeSelfAction()));
  playOnce(layer, "ani_effect_ef009", m_position, order + 1)->setScale(16);
  m_armature->setVisible(false);
  after(1, [this] { setState(ST_DEAD); });
}
