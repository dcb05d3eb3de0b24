#include "Battle/Player/RoleFriend.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"

SCP_METHODS(RoleFriend)
SPRITE_CLASS(RoleFriend)

namespace {
constexpr double ASSIST_TIME = 10;

RoleKit invited() { return RoleKit::ofFriend(world().battleData()["tInviteFrindData"].table()); }
}  // namespace

void RoleFriend::preCreateFriend() {
  const PlayerLook look = invited().look;
  Effects::loadArmature(look.body);
  for (const DressPart& part : look.dressedList) Effects::loadArmature(part.sDressAni);
}

RoleKit RoleFriend::enlist() { return invited(); }

void RoleFriend::onCreated() {
  world().battle->m_tRoleFriend = this;
  m_tWeapon->m_bIsReduceBullet = false;
  m_nLeaveStamp = world().clock + ASSIST_TIME;
  Effects::addArmature(*m_element, "ani_effect_ef013", {}, 1)->play(0);
}

void RoleFriend::initShowInf() { m_namePlate.showName(*m_element, m_kit.name, m_row->Height + 30); }

bool RoleFriend::updateLogic(double clock) {
  // NOLINTNEXTLINE(bugprone-parent-virtual-call): the soldier's own step obeys the player
  if (!Actor::updateLogic(clock)) return false;
  if (clock > m_nLeaveStamp) showDisappearAni();
  if (!canUpdate()) return true;
  aimAt(checkMonsterInFireRange());
  moveToNearestMonster();
  moveToRole();
  m_tWeapon->update(clock);
  if (!m_tTarget) {
    attackStop();
  } else if (!m_bShotSwitchOpen) {
    stand();
    fire();
  }
  updateShotWait();
  return true;
}

/// Nearest to the soldier, whom he guards.
Actor* RoleFriend::nearestMonster(double radius) const {
  return world().sprites.getNearestMonsterFor(*this, radius, CAMP_MONSTER, m_tTarget.get(),
                                              FIND_ENEMY_OFFSET);
}

Actor* RoleFriend::checkMonsterInFireRange() const {
  Actor* monster = nearestMonster(Camera::DESIGN_WIDTH * 3 / 5);
  return monster && isNearerThan(*monster, m_tWeapon->m_nFireRange) ? monster : nullptr;
}

void RoleFriend::moveToNearestMonster() {
  const Actor* monster = m_tTarget || isWalking() ? nullptr : nearestMonster(Camera::DESIGN_WIDTH);
  if (!monster) return;
  const Point place = monster->m_position - Point{0, monster->m_colSize.h / 2};
  if (!world().map.isBlockAt(place)) walkTo(place);
}

void RoleFriend::moveToRole() {
  constexpr double nearEnough = 60;
  if (m_tTarget || isWalking()) return;
  const Actor& soldier = *world().role;
  for (double behind : {100, 50, 0}) {
    const Point place = soldier.m_position - BattleUtil::direction(soldier.m_nFaceAngle) * behind;
    const Point way = place - m_position;
    if (std::abs(way.x) < nearEnough && std::abs(way.y) < nearEnough) return;
    if (behind == 0 || !world().map.isBlockAt(place)) return walkTo(place);
  }
}

void RoleFriend::showDisappearAni() {
  if (std::exchange(m_bIsDisappear, true)) return;
  stand();
  setState(ST_STAND);
  addBeam(m_position, 2);
  after(0.1, [this] { setState(ST_DEAD); });
}
