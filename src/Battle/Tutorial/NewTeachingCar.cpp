/*
 * Plays the arrival as a chain of phases that updateLogic steps through. startMove sets the car
 * going, the camera picks it up on the way, and moveToDone starts the leap with a separate
 * armature dressed like the soldier. roleJump then carries that figure step by step to the
 * soldier's place, blowing the car up at the top of the arc. The leaper stays in a crouch until
 * hideLeaper removes it.
 */
#include "Battle/Tutorial/NewTeachingCar.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Player/Role.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Global/State/GlobalDefine.h"

using namespace Effects;
namespace Sound = GlobalDefine::tAudioDefine;

SCP_METHODS(NewTeachingCar)
SPRITE_CLASS(NewTeachingCar)

namespace {
enum CarAction { ST_CAR_WALK, ST_CAR_ROLE_JUMP, ST_CAR_STOP };
enum FlyAction { ST_FLY_FLYING, ST_FLY_DOWN, ST_FLY_SQUAT };
/// A frame of the leap goes so far, and rises or falls by this share of its distance from the top, squared.
constexpr double leapStep = 24, leapRise = 0.3;

/// Her animations follow his.
void play(HXArmature& armature, int action) {
  armature.play(action + (Role::current()->m_kit.isMan ? 0 : 3));
}

/// The leaper's slots get the soldier's figure and all that he wears.
void dressLikeSoldier(HXArmature& leaper) {
  const PlayerLook& look = Role::current()->m_kit.look;
  auto wear = [&leaper](std::string_view slot, std::string_view animation) {
    leaper.setDisplayData(0, slot, animation);
    leaper.setDisplayIndex(slot, 0);
  };
  wear("body", look.body);
  for (const DressPart& part : look.dressedList) wear(part.sDressPart, part.sDressAni);
}

Point middleOfView() {
  return world().camera.getPosition() + Point{Camera::DESIGN_WIDTH, Camera::DESIGN_HEIGHT} * 0.5;
}
}  // namespace

NewTeachingCar::NewTeachingCar() { m_bHasShadow = m_bCheckBlock = m_bCtrlArmaturePlay = false; }

void NewTeachingCar::onCreated() {
  cast().m_roleCar = this;
  play(*m_armature, ST_CAR_WALK);
}

// ---- the drive

void NewTeachingCar::startMove() {
  // With nFlyt_t at 13 the leap takes 27 steps: 13 up, one level, 13 down. At 24 each that is 648,
  // so the car stops 648 to the left of the soldier, and as rises and falls cancel out, the leaper
  // lands at his height.
  goal_ = world().role->m_position - Point{leapStep * (2 * nFlyt_t + 1), 0};
  phase_ = Phase::Starting;
  m_nMoveSpeed = 1600;
  moveTo(goal_);
  world().playSound(Sound::EFFECT_NEWTEACHING_CAR_RUN);
}

bool NewTeachingCar::updateLogic(double clock) {
  if (!Super::updateLogic(clock)) return false;
  // The checks run in the order of the phases, so a car that has just become Chased moves the
  // camera in the same update.
  if (phase_ == Phase::Starting) cameraStartFollowCar();
  if (phase_ == Phase::Chased) cameraChaseCar();
  if (phase_ == Phase::Leap) roleJump();
  return true;
}

void NewTeachingCar::cameraStartFollowCar() {
  nDisX = 0.1 * Camera::DESIGN_WIDTH;
  // Waiting until the lead reaches nDisX keeps the camera from jumping sideways when the chase
  // begins.
  if (m_position.x < middleOfView().x + nDisX) return;
  setCurSpeed(m_nMoveSpeed = 1000);
  phase_ = Phase::Chased;
}

/// It falls back for a third of the way, and then overtakes the car.
void NewTeachingCar::cameraChaseCar() {
  nDisX += m_position.x - m_initPosition.x > (goal_.x - m_initPosition.x) / 3 ? -4 : 4;
  world().camera.lookAt(m_position - Point{nDisX, 0});
}

void NewTeachingCar::moveToDone() {
  Super::moveToDone();
  phase_ = Phase::Leap;
  play(*m_armature, ST_CAR_ROLE_JUMP);
  after(m_armature->getTimeLeft(), [this] { play(*m_armature, ST_CAR_STOP); });
  m_flyRoleArmature = addArmature(world().map.getObjLayer(), "ani_chara_novice002", goal_, 3000);
  dressLikeSoldier(*m_flyRoleArmature);
  play(*m_flyRoleArmature, ST_FLY_FLYING);
  auto jolt = moveBy(0.05, {50, 40});
  world().map.getMapContainer().runUIAction(sequence(delay(0.05), jolt, jolt->reverse()));
}

// ---- the leap

void NewTeachingCar::roleJump() {
  const Point place =
      m_flyRoleArmature->getPosition() + Point{leapStep, leapRise * nFlyt_t * std::abs(nFlyt_t)};
  m_flyRoleArmature->setPosition(place);
  // The top of the arc is the step with nFlyt_t at 0. The count then falls to -1, so the explosion
  // comes once, and hasBlownUp holds from here on.
  if (nFlyt_t-- == 0) {
    showDeadExplode();
    play(*m_flyRoleArmature, ST_FLY_DOWN);
  }
  world().camera.lookAt(blend(middleOfView(), place, 0.12));
  // Half a step of slack keeps a rounding error from adding a 28th step.
  if (place.x < world().role->m_position.x - leapStep / 2) return;
  phase_ = Phase::Crouch;
  world().camera.lookAt(place, {0.5, 0.5}, Camera::Glide{12, {}});
  play(*m_flyRoleArmature, ST_FLY_SQUAT);
  after(m_flyRoleArmature->getTimeLeft(), [this] { phase_ = Phase::Landed; });
}

void NewTeachingCar::hideLeaper() { Effects::remove(m_flyRoleArmature); }

void NewTeachingCar::showDeadExplode() {
  auto explosion =
      playOnce(world().map.getObjLayer(), "ani_effect_ef009", m_position + Point{0, m_colSize.h / 2}, 2900);
  explosion->setScale(8);
  world().playSound(Sound::EFFECT_NEWTEACHING_CAR_BOOM);
  m_armature->runUIAction(fadeTo(explosion->getTimeLeft(), 0));
}
