#include "Battle/Loot/BattleLoot.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Skills/BlackHole.h"
#include "Battle/Tutorial/BattleTeachManager.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/Camera.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalDefine.h"
#include "Protocol/Player/PlayerDress.h"
#include "core/random.h"
#include "platform/ui/containers.h"

SCP_METHODS(BattleLoot)
SPRITE_CLASS(BattleLoot)

using enum LootKind;

BattleLoot::BattleLoot() {
  m_bHasShadow = false;
  m_tMoveCtrl.m_bKeepInMap = true;
}

// ---- out of the body

void BattleLoot::setData(const LootShare& share) {
  constexpr double PICKUP_GOLD_RADIUS = 200, PICKUP_OTHER_RADIUS = 80, PICKUP_AUTO_RADIUS = 1000;
  const World& w = world();
  m_tLooItemData = share;
  m_nTimeTemp = w.clock;
  m_nCurWave = w.loot.m_nCurWave;
  const bool fromAfar = w.ctrl.m_nBattleType == BT_TYPE_AUTO || (is(Coin) && w.loot.m_bDropAtOnce);
  m_nPickUpRadius = fromAfar ? PICKUP_AUTO_RADIUS : is(Coin) ? PICKUP_GOLD_RADIUS : PICKUP_OTHER_RADIUS;
  w.loot.m_nCurSceneGoldCount += is(Coin);
}

void BattleLoot::jump() {
  setState(LOOT_ITEM_DROP);
  setPosition(m_position, 5);
  setCurSpeed(3 * m_nMoveSpeed);
  m_tMoveCtrl.setAngle(BattleUtil::toRadians(Random::whole(1, 360)), BattleUtil::PI / 2);
  m_tMoveCtrl.setAxAy(0, 0, world().mode() == BT_MODE_NORMAL ? -7000 : -4500);
  m_tMoveCtrl.m_b3D = true;
}

void BattleLoot::land() {
  setState(LOOT_ITEM_SHOW);
  m_tMoveCtrl.m_b3D = m_bCheckBlock = false;
  m_bAlwaysActive = false;  // not before: a chest that falls out of sight must land, too
  showHint();
  if (is(Chest)) _setLootIntoList();  // it counts even if nobody opens it
}

void BattleLoot::showHint() const {
  using namespace BattleTeachManager;
  if (is(GunCase) && isFirstChapter()) createTeachOver(TEACH_BETTER_GUN, *this);
  if (is(BulletBox) && isFirstChapter() && isBulletBoxGuide()) createTeachOver(TEACH_BULLET_BOX, *this);
  if (is(AttackBuff) && isGoldMonsterGuide()) createTeachOver(TEACH_BULLET_STRONGER, *this);
}

// ---- on the ground

bool BattleLoot::updateLogic(double clock) {
  if (!Super::updateLogic(clock)) return false;
  const World& w = world();
  if (m_nState == LOOT_ITEM_DROP) {
    if (m_tMoveCtrl.m_nZ < -100) land();
  } else if (w.isBattleEnd() && w.camera.checkActiveBoxInCamera(m_tActiveBox, m_position, {200, 200})) {
    if (!is(BulletBox) && !is(AttackBuff)) haulTo(w.role->m_position, Pull::BattleEnd, 2 * homingSpeed());
  } else if (!followBlackHole()) {
    if (is(Coin) && w.mode() != BT_MODE_NEW) _updateGoldDisappear();
    if (m_nState == LOOT_ITEM_SHOW) _checkAutoPickUp();
  }
  return true;
}

bool BattleLoot::isNear(const GameSprite& target, double reach) const {
  const Point way = target.m_position - m_position;
  return std::abs(way.x) < reach && std::abs(way.y) < reach;
}

double BattleLoot::homingSpeed() const { return (world().loot.m_tCar ? 10 : 5) * m_nMoveSpeed; }

/// It is picked when it arrives.
void BattleLoot::haulTo(Point place, Pull pull, double speed) {
  if (m_nState != LOOT_ITEM_SHOW) return;
  if (world().battle->isRoleDie()) return setCurSpeed(0);
  pull_ = pull;
  if (pull == Pull::BattleEnd) _setLootIntoList();  // from afar it would arrive after the settlement
  m_armature->setVisible(true);
  setCurSpeed(speed);
  moveTo(place);
}

/// In the dodge mode the soldier's black hole collects coins for him. Whether it has this one.
bool BattleLoot::followBlackHole() {
  if (world().mode() != BT_MODE_ROLL || !is(Coin) || pull_ == Pull::Magnet) return false;
  constexpr double reach = 3000;
  if (const Actor* hole = BlackHole::openOf(world().role); hole && isWithin(*hole, reach)) {
    haulTo(BattleUtil::GetPointInCircle(hole->m_position, 50), Pull::BlackHole, homingSpeed());
    return true;
  }
  if (std::exchange(pull_, Pull::None) == Pull::BlackHole) {
    setCurSpeed(0);
    m_tMoveCtrl.moveToCancel();
  }
  return false;
}

void BattleLoot::_updateGoldDisappear() {
  constexpr double GOLD_DISAPPER_TIME = 10, GOLD_BLINK_TIME = 3, blink = 0.6;
  const double left = GOLD_DISAPPER_TIME - (m_nTimeStamp - m_nTimeTemp);
  if (left < 0) return setState(ST_DEAD);
  if (left < GOLD_BLINK_TIME && m_nState == LOOT_ITEM_SHOW)
    m_armature->setVisible(std::fmod(left, blink) > blink / 2);
}

// ---- being picked up

void BattleLoot::_checkAutoPickUp() {
  const GameSprite* car = world().loot.m_tCar.get();
  const GameSprite& target = car ? *car : *world().role;
  if (pull_ == Pull::None && isNear(target, m_nPickUpRadius)) {
    if (!is(Coin) && !is(Honour)) return giveToSoldier();
    pull_ = Pull::Magnet;
  }
  if (pull_ == Pull::Magnet) traceHero(target);
}

void BattleLoot::traceHero(const GameSprite& target) {
  if (isNear(target, 30)) return beginPick();
  setCurSpeed(homingSpeed());
  move(getAngleToTarget(target));
}

void BattleLoot::giveToSoldier() {
  Role& role = *Role::current();
  role.showPickupEffect();
  beginPick();
  if (is(Chest)) _showProductIcon();
  if (is(AttackBuff)) role.pickAddAttackBuff();
  if (is(BulletBox)) {
    role.pickUpBulletBox();
    world().loot.m_nBattleBulletDropRate += 10;
    world().statistics.m_bIsEatBullet = true;
  }
  if (is(Medikit)) {
    role.changePro(PRO_HP, role.getOriPro(PRO_HP));
    role._hpChangeUpdate();
  }
  if (const LootGunInfo& gun = m_tLooItemData.tLootGunInfo; is(GunCase) && gun.gun_index > 0)
    role.changeGun({gun.gun_index, PlayerProcess::getGunAni(gun.gun_index, gun.dressedAni.textOr("")), false,
                    gun.nGunBulletCount});
}

void BattleLoot::beginPick() {
  namespace Sound = GlobalDefine::tAudioDefine;
  setState(LOOT_ITEM_PICK);
  if (!is(Coin)) BattleTeachManager::removeTeach(*m_element);
  m_armature->setVisible(true);
  _showItemValueTxt();
  if (is(Chest)) world().playSound(Sound::FIGHT_GET_TREASURE);
  if (is(Coin)) world().playSound(Sound::FIGHT_GET_GOLD);
  if (is(BulletBox) || is(AttackBuff)) world().playSound(Sound::FIGHT_GET_BUFF);
}

/// Of a stronger bullet and another gun the soldier tells himself.
void BattleLoot::_showItemValueTxt() const {
  GameSprite* car = world().loot.m_tCar.get();
  Actor& target = car && car->asActor() ? *car->asActor() : *world().role;
  const int value = m_tLooItemData.nLootItemValue;
  if (is(Coin)) target.showGeneralTetEffByImg(JumpFont::TEXT_GOLD, value);
  if (is(Honour)) target.showGeneralTetEffByImg(JumpFont::TEXT_RONG_YU, value);
  if (is(Medikit)) target.showGeneralTetEffByImg(JumpFont::TEXT_HP, value);
  if (is(BulletBox)) target.showGeneralTetEffByImg(JumpFont::TEXT_BULLET_RECOVERY);
}

/// What was in the chest shows for a moment, and flies to the chest of the HUD.
void BattleLoot::_showProductIcon() const {
  HXUIFrame* frame = getRunningFrame();
  if (!frame || !m_tLooItemData.itemIcon.isText()) return;
  const Point start = Effects::convert(*m_element, {0, m_armature->getContentSize().h / 2}, *frame);
  auto fraction = [size = frame->getContentSize()](Point p) { return Point{p.x / size.w, p.y / size.h}; };
  const auto [x, y] = fraction(start);
  auto flight =
      HXUIActionBezierTo::create(0.8, Point{1.25 * x, 1.2 * y}, Point{1.5 * x - 0.07, 0.8 * y - 0.04},
                                 fraction(world().hud.getImgTreasurePos()));
  flight->setRemoveTarget(true);
  Effects::addImage(*frame, m_tLooItemData.itemIcon.text(), start, 100000)
      ->runUIAction(Effects::sequence(Effects::delay(0.5), flight));
}

SpriteAction BattleLoot::getActionId(int state, double) {
  return {state < LOOT_ITEM_DROP ? -1 : int(m_tLooItemData.kind) + state - LOOT_ITEM_DROP};
}

void BattleLoot::playAction() {
  m_armature->play(m_nActionId, m_nState == LOOT_ITEM_PICK ? 2 : 1);
  if (m_nState == LOOT_ITEM_PICK) reportActionOver(*m_armature);
}

void BattleLoot::handleActionOver() {
  if (!world().role->isDying()) {
    if (is(Chest)) world().hud.setTreasureCount(1);
    _setLootIntoList();
  }
  setState(ST_DEAD);
}

/// A reward counts once, at the first occasion; supplies never do.
void BattleLoot::_setLootIntoList() {
  if (!(is(Chest) || is(Coin) || is(Honour)) || std::exchange(counted_, true)) return;
  world().battle->addLootItemToPickList(m_tLooItemData.itemId, m_tLooItemData.nLootItemValue, m_nCurWave);
}

void BattleLoot::dead() {
  world().loot.m_nCurSceneGoldCount -= is(Coin);
  Super::dead();
}
