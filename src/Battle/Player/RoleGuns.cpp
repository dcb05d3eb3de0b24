// Which gun the soldier holds, and what he picks up for it.
#include "Battle/BattleDesign.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Player/Role.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"

void Role::initWeapon() {
  const bool isHandedOut = isPlayer() && !world().design.ChangeGun;
  m_tWeapon = Weapon::create(*this, m_kit.look.gunIndex.value_or(1), !isHandedOut);
  m_tWeapon->resetWeaponInfo(m_kit.look.gunInfo);
  m_nHurtBonus = m_tWeapon->getHurtBonus();
  takeIntoHand({});
}

/// All about him follows the gun in his hand. Without an animation it is the one that he wears.
void Role::takeIntoHand(std::string_view sGunAni) {
  Weapon& gun = *gunInHand();
  gun.m_nShotAngle = m_nFaceAngle;
  gun.m_bIsShotting = m_bShotSwitchOpen;
  if (isPlayer()) gun.showBulletNum();
  m_nAttributeType = gun.getGunType();
  m_flashes.reCreate(gun.m_row.gunFire, gun.m_row.groundLight);
  PlayerLook look = m_kit.look;
  if (!sGunAni.empty()) changeDressedGun(look, sGunAni);
  m_look.resetAllAni(look);
  m_nActionId = -1;
  updateActionId();
}

void Role::putGunAway() {
  gunInHand()->m_bIsShotting = false;
  gunInHand()->changeDo();
  m_tTempWeapon = nullptr;
}

void Role::changeTo(const Ref<Weapon>& weapon, const std::string& sGunAni, bool forGood) {
  putGunAway();
  if (!world().design.ChangeGun)
    weapon->resetWeaponInfo(m_kit.look.gunInfo = RoleKit::ofPlayer().look.gunInfo);
  else
    weapon->setHurtBonus(m_nHurtBonus);
  (forGood ? m_tWeapon : m_tTempWeapon) = weapon;
  if (forGood) changeDressedGun(m_kit.look, sGunAni);
  takeIntoHand(sGunAni);
  showGeneralTetEffByImg(JumpFont::TEXT_CHANGE_GUN);
}

void Role::changeGun(const GunChange& gun, bool bUpdateBulletNumber) {
  Weapon& held = *gunInHand();
  if (held.m_row.id != gun.nGunIndex)
    changeTo(Weapon::create(*this, gun.nGunIndex, gun.bRecoveryBullet, gun.nGunBulletCount), gun.sGunAni,
             gun.bRecoveryBullet);
  else if (bUpdateBulletNumber)
    held.updateBulletNum(gun.nGunBulletCount.value_or(held.m_row.ammunitionNum));
}

void Role::takeCarriedGun(const Ref<Weapon>& weapon, const std::string& sGunAni) {
  changeTo(weapon, sGunAni, true);
}

void Role::notifyChangeGun() { m_tChangeGunManager.notifyChangeGun(); }

void Role::changOriginalDress() {
  if (!m_tTempWeapon) return;
  putGunAway();
  takeIntoHand({});
  if (world().mode() == BT_MODE_TOWERDEFENSE) attack();
}

// ---- what he picks up

void Role::pickUpBulletBox() { gunInHand()->fullUpBulletNum(); }

void Role::pickAddAttackBuff() {
  m_bIChangeGroupId = true;
  m_tWeapon->changBulletGroup();
  showGeneralTetEffByImg(JumpFont::TEXT_BULLET_ATT_UOP);
}

double Role::getBulletGroup2AddDamage() const {
  return m_bIChangeGroupId ? m_tWeapon->getGroup2AddDamage() : 0;
}

void Role::showPickupEffect() { Effects::playOnce(*m_element, "ani_effect_ef019", {0, 50}, 1); }
