/*
 * Plays the flying boss of the scripted first battle. onCreated() enters it in the cast and blocks
 * its band of the map, but it stays hidden and inactive until appear() shows it and the camera's
 * glide wakes it. From then on updateLogic() lets it descend, and afterwards hover and attack.
 * When a hit leaves it with hardly any life, ziBaoStatus() ends its attacks and it only shakes.
 * startDying() clears away the band, the shadow and the life bar.
 */
#include "Battle/Tutorial/NewTeachingBoss.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Rules/BattleFormula.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Global/Debug/Switches.h"
#include "Global/State/GlobalDefine.h"
#include "platform/ui/widgets.h"

using namespace Effects;

SCP_METHODS(NewTeachingBoss)
SPRITE_CLASS(NewTeachingBoss)

namespace {
constexpr double BOSS_SCALE = 1.3, BOSS_APPEAR_DIS = 6, SCREEN_SHAKE_RATE = 0.03;
// In percent: with a maximum of 30000, beAttack() starts the last phase at 300 or less.
constexpr double ENTER_ZIBAO_STATUS_HP_PERCETAGE = 1;

void shakeScreen(double distance) { world().battle->shakeScreen(0.02, distance); }
}  // namespace

// ---- coming

NewTeachingBoss::NewTeachingBoss() {
  // The shadow is off because appear() adds an image of its own.
  m_bHasShadow = m_bCheckBlock = m_bCtrlArmaturePlay = m_bShowShadow = m_bVisible = false;
  m_bCantBeActive = true;
}

void NewTeachingBoss::onCreated() {
  cast().m_boss = this;
  const double height = m_armature->getContentSize().h;
  // It hovers half its height below the place that the scene file gives: from y 900 with a height
  // of 400, that is 700.
  m_nBossToY = m_position.y - height / 2;
  m_armature->setScale(BOSS_SCALE);
  m_jumpStringPoint = {0, height / 5};
  world().map.createObjectHalfBlock(blockedBand());
}

/// Nobody walks under it, or behind it.
Rect NewTeachingBoss::blockedBand() const {
  // Built from m_nBossToY and not from the moving position, because startDying() must free the
  // same band that onCreated() blocked.
  return {0, m_nBossToY, world().map.getMapSize().w, m_armature->getContentSize().h};
}

void NewTeachingBoss::appear() {
  constexpr double flyingHeight = 130;
  setVisible(true);
  // The shadow belongs to the map's layer, at the place where the boss will hover. It doesn't move
  // along; moveUp() only changes its size.
  m_imgBossShadow = addImage(world().map.getObjLayer(), "battle/img_mon046_yingzi.png",
                             {m_position.x, m_nBossToY - flyingHeight}, GameMap::Z_ORDER_GROUND_EFFECT);
  m_imgBossShadow->setScale(2.5);
  world().playSound(GlobalDefine::tAudioDefine::EFFECT_NEWTEACHING_BOSS_OUT);
  auto wake = [this] {
    // The flag must be cleared too, as a sprite that has it never acts.
    m_bCantBeActive = false;
    world().sprites._activeSprite(*this);
  };
  world().camera.lookAt(m_position, {0.5, 0.9}, Camera::Glide{30, wake});
}

// ---- a frame

bool NewTeachingBoss::updateLogic(double clock) {
  // Returns before the base class runs, so in this phase it neither moves nor attacks, and its
  // barrage isn't updated.
  if (m_bZiBaoStatus) {
    if (clock - m_nShakeScreenTimestamp < SCREEN_SHAKE_RATE) return false;
    m_nShakeScreenTimestamp = clock;
    shakeScreen(40);
    return false;
  }
  // NOLINTNEXTLINE(bugprone-parent-virtual-call): the script says what it does
  if (!Actor::updateLogic(clock) || isDying()) return false;
  // Moves in every third frame, while attacks and barrage are checked in each.
  if (++frames_ % 3 == 0) m_bAppearEnd ? hover() : descend();
  if (m_bAppearEnd) attack(clock);
  m_tBarrageManager.update(clock);
  return true;
}

void NewTeachingBoss::descend() {
  shakeScreen(20);
  const double overshoot = m_nBossToY - (m_position.y - BOSS_APPEAR_DIS);
  m_bAppearEnd = overshoot >= 0;
  // The growth fits the height: coming down half of it in steps of 6 enlarges the shadow by about
  // 1 in all.
  moveUp(-BOSS_APPEAR_DIS - std::max(0.0, overshoot), 2 * BOSS_APPEAR_DIS / m_armature->getContentSize().h);
}

void NewTeachingBoss::hover() {
  // Steps 1 to 20 rise by 2 each, 21 to 40 sink by 2, and step 0 rests. The sums cancel out, so
  // neither the place nor the shadow's size drifts.
  m_nCirculation = (m_nCirculation + 1) % 41;
  if (m_nCirculation > 0) m_nCirculation <= 20 ? moveUp(2, -0.02) : moveUp(-2, 0.02);
}

void NewTeachingBoss::moveUp(double way, double shadowGrowth) {
  setPosition(m_position + Point{0, way});
  // Keeps its entry in the grid of targets at the new place.
  updateGrid();
  m_imgBossShadow->setScale(m_imgBossShadow->getScaleX() + shadowGrowth);
}

SpriteAction NewTeachingBoss::getActionId(int state, double) { return {state == ST_DIE ? 4 : 0}; }

/// It is never mirrored.
void NewTeachingBoss::updateActionId() {
  const int id = getActionId(m_nState, 0).id;
  // Starts an animation only when the id changes. Skills play theirs without touching m_nActionId,
  // so this doesn't cut them short.
  if (std::exchange(m_nActionId, id) != id) m_armature->play(id);
}

// ---- its attacks

void NewTeachingBoss::attack(double clock) {
  // At most one attack starts in a frame. Plain shots wait until no skill is running, and neither
  // skill starts during the other.
  if (skill_ == 0 && shot_.fallsDue(clock)) {
    for (const Airship::Muzzle& muzzle : Airship::drawVolley()) _skillShot(muzzle, muzzle.volley);
  } else if (skill_ != 2 && skill1_.fallsDue(clock)) {
    _doSkill(1);
  } else if (skill_ != 1 && skill2_.fallsDue(clock)) {
    _doSkill(2);
  }
}

void NewTeachingBoss::_doSkill(int animation) { m_armature->play(skill_ = animation); }

void NewTeachingBoss::handleActionOver() {
  // skill_ must go back to 0 here, or the plain shots would never resume. A dying boss keeps its
  // last animation.
  if (std::exchange(skill_, 0) != 0 && !isDying()) m_armature->play(0);
}

void NewTeachingBoss::onKeyFrame(std::string_view event) {
  // Skills shoot at the key frames of their animation; events that name no muzzle are ignored.
  if (const Airship::Muzzle* muzzle = Airship::muzzleOf(event); muzzle && !m_bZiBaoStatus)
    _skillShot(*muzzle, event);
}

void NewTeachingBoss::_skillShot(const Airship::Muzzle& muzzle, std::string_view event) {
  const Point from = getShotPoint(muzzle.bone);
  const double angle = muzzle.aims(event) ? BattleUtil::GetAngleBetweenPoint(getShotPoint(muzzle.pivot), from)
                                          : 1.5 * BattleUtil::PI;
  m_tBarrageManager.shot(from, angle, event);
  playOnce(*m_element, "ani_effect_ef023", from - m_position, muzzle.number, muzzle.number == 1)
      ->setRotation(-BattleUtil::toDegrees(angle));
}

// ---- its end

bool NewTeachingBoss::beAttack(AttInf& hit, int) {
  if (!canBeAttack()) return false;
  // The debug switch spares it the damage, yet the hit is still shown.
  if (!GOLBLE_SWITCH::DEBUG_MONSTER_INVISIBLE) {
    BattleFormula::GetAttackDamage(hit, *this);
    if (!m_bIsInvincible) loseLife(hit);
  }
  showHit(hit);
  if (getPro(PRO_HP) * 100 <= getPro(PRO_MAX_HP) * ENTER_ZIBAO_STATUS_HP_PERCETAGE) ziBaoStatus();
  return true;
}

void NewTeachingBoss::_hpChangeUpdate() { world().hud.updateBossHp(*this); }

void NewTeachingBoss::ziBaoStatus() {
  m_bZiBaoStatus = true;
  // The four moves form a square of 20 units and end where they began. Only the armature shakes;
  // the position and the collision box stay.
  m_armature->runUIAction(
      forever(moveBy(0.1, {-20, 0}), moveBy(0.1, {0, 20}), moveBy(0.1, {20, 0}), moveBy(0.1, {0, -20})));
}

void NewTeachingBoss::startDying() {
  world().battle->addKillCount();
  world().map.deleteObjectHalfBlock(blockedBand());
  // As a child of the map's layer, the shadow wouldn't go with the body.
  Effects::remove(m_imgBossShadow);
  world().hud.removeBossHpBar(*this);
  shakeScreen(30);
  playOnce(world().map.getObjLayer(), "ani_effect_ef009", m_position, GameMap::Z_ORDER_HIT_EFFECT)
      ->setScale(16);
  // Ends the endless shaking before the fade starts.
  m_armature->stopAllActions();
  m_armature->runUIAction(fadeTo(1, 0));
  // Waits as long as the fade takes, since ST_DEAD hides the body.
  after(1, [this] { setState(ST_DEAD); });
}
