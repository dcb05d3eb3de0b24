#include "Battle/Guns/Weapon.h"

#include <limits>

#include "Battle/BattleDesign.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Guns/LaserEmitter.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/BattleProfile.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"
#include "Protocol/Player/PlayerDress.h"
#include "core/error.h"

namespace {
bool isHandedOut() { return !world().design.ChangeGun; }

bool isMachineGunSound(std::string_view sound) {
  constexpr std::string_view mark = "shoot001";
  const size_t at = sound.find(mark);
  return at != sound.npos && at + mark.size() < sound.size();
}
/// One of at most 1 changes nothing, as in the damage formula.
double hurtFactor(double tenThousandths) { return tenThousandths > 1 ? tenThousandths : 10000; }
}  // namespace

// ---- what it is

Weapon::Weapon(Actor& owner, const GunFeature& row)
    : m_tRole(owner),
      m_holder(dynamic_cast<GunHolder&>(owner)),
      m_row(row),
      m_nCurBulletNum(row.ammunitionNum),
      m_nBulletNumMax(row.ammunitionNum),
      m_nFireRate(row.shootSpeed),
      m_nFireRange(row.shootRange),
      m_nHurtAddition(row.hurtAddition),
      m_tBulletGroup(row.groupId),
      m_nFireRateInit(row.shootSpeed),
      m_nRecover(row.ammunitionRestore / 100),
      m_bIsMachineGun(isMachineGunSound(row.shootSe)),
      m_sSoundPath("music/" + row.shootSe) {}

Ref<Weapon> Weapon::create(Actor& owner, int gunIndex, bool bRecoveryBullet, std::optional<double> count) {
  const GunFeature* row = BattleUtil::gunFeature(gunIndex);
  if (!row) fail("there is no gun " + std::to_string(gunIndex));
  auto weapon = make<Weapon>(owner, *row);
  weapon->m_bRecoveryBullet = bRecoveryBullet;
  weapon->m_holder.upgradeGun(*weapon);
  if (isHandedOut()) {
    const Value& handedOut = world().battleData()["gunInfo"];
    weapon->m_nBulletNumMax = row->ammunitionNum2;
    weapon->m_nCurBulletNum = count.value_or(handedOut.isTable() ? handedOut["nCurCount"].numberOr(0) : 0);
  } else if (count) {
    weapon->m_nCurBulletNum = weapon->m_nBulletNumMax = *count;
  }
  return weapon;
}

void Weapon::resetWeaponInfo(const std::optional<PlayerGunInfo>& own) {
  if (!own) return;
  const double upgrade = m_nFireRateInit > 0 ? m_nFireRate / m_nFireRateInit : 1;
  m_nFireRateInit = own->shootSpeed;
  m_nFireRate = m_nFireRateInit * upgrade;
  m_nFireRange = own->shootRange;
  m_nHurtAddition = own->hurtAddition * 100;
  if (isHandedOut()) return;
  m_nBulletNumMax = own->ammunitionNum;
  tellHud();
}

double Weapon::getHurtBonus() const { return hurtFactor(m_nHurtAddition) / hurtFactor(m_row.hurtAddition); }

void Weapon::setHurtBonus(double bonus) { m_nHurtAddition = hurtFactor(m_row.hurtAddition) * bonus; }

double Weapon::getFireInterval() const {
  return m_nFireRate > 0 ? 1 / m_nFireRate : std::numeric_limits<double>::infinity();
}

double Weapon::getGroup2AddDamage() const { return 2 * m_tRole.m_nNpcLevel + m_row.groupid2Adddamage; }

void Weapon::update(double clock) {
  const Profiled cost(BattleProfile::weaponUpt1);
  const Ref<Weapon> self = this;  // the last shot of one that was picked up makes its holder drop it
  m_tBulletGroup.update(clock);
  if (isRecoveryDue(clock)) updateBulletNum(m_nRecover);
  updateShot(clock);
}

// ---- bullets

void Weapon::showBulletNum() {
  onHud_ = true;
  tellHud();
}

void Weapon::tellHud() const {
  if (onHud_) world().hud.bulletNumUpdate(m_nCurBulletNum, m_nBulletNumMax);
}

bool Weapon::canFire() const {
  return m_nCurBulletNum >= m_row.consumeNum || GOLBLE_SWITCH::DEBUG_INFINITE_BULLET;
}

bool Weapon::isRecoveryDue(double clock) {
  constexpr double BULLET_RECOVERY_INTERVAL = 1;
  if (!m_bRecoveryBullet || clock - m_nRecoveryBulletStamp < BULLET_RECOVERY_INTERVAL) return false;
  m_nRecoveryBulletStamp = clock;
  return m_nCurBulletNum < m_nBulletNumMax;
}

void Weapon::addBullets(double more) {
  m_nCurBulletNum = std::max(0.0, std::min(m_nCurBulletNum + more, m_nBulletNumMax));
}

void Weapon::updateBulletNumForChange(double clock) {
  if (isRecoveryDue(clock)) addBullets(m_nRecover);
}

void Weapon::updateBulletNum(double more) {
  addBullets(more);
  if (m_bRecoveryBullet || (m_nCurBulletNum > 0 && m_nCurBulletNum >= m_row.consumeNum)) return tellHud();
  if (!isHandedOut()) return m_holder.changOriginalDress();
  world().battle->showChangeGunPanel();
  if (m_nCurBulletNum == 0) tellHud();
}

// ---- shots

void Weapon::updateShot(double clock) {
  if (clock - m_nShotStamp < getFireInterval()) return;
  if (!m_bIsShotting) return shotLaser(false);
  m_nShotStamp = clock;
  if (canFire()) return shot();
  shotLaser(false);
  if (isHandedOut() && !world().battle->m_bToShowKoAni) {
    m_bIsShotting = false;
    world().battle->showChangeGunPanel();
  }
}

void Weapon::shot() {
  if (m_bIsReduceBullet) updateBulletNum(-m_row.consumeNum);
  m_holder.takeShotPose();
  const Muzzle muzzle = getRoleGunPoint(m_tRole);
  if (m_row.shootType == SHOT_TYPE_LASER) {
    shotLaser(true);
  } else {
    ShotInf shot = getShotInf();
    if (m_row.shootType == SHOT_TYPE_COMMON) shot.tOwner = &m_tRole;
    const Point start = leaveGun(shot, m_tRole);
    m_tBulletGroup.setAttackInf(start, m_nShotAngle, shot, static_cast<int>(m_row.shake));
    m_tBulletGroup.setFireSwitch(true);
  }
  m_holder.showShotFlash(muzzle.inArmature, m_nShotAngle);
  world().bullets.shells.showBulletShell(m_row.shell, muzzle.onMap, m_nShotAngle,
                                         m_tRole.m_armature ? m_tRole.m_armature->getScaleX() : 1);
  world().battle->shakeScreen(0.02, 3);
  if (m_tRole.m_nCamp == CAMP_ROLE) playShotSound();
}

ShotInf Weapon::getShotInf() const {
  ShotInf shot = ShotInf::of(m_tRole);
  shot.tAttInf.nAttType = static_cast<AttType>(m_row.attackType);
  shot.tAttInf.nAttributesType = getGunType();
  shot.tAttInf.nHitBackSpeed = m_row.hitBack;
  shot.nWeaponAddtional = m_nHurtAddition;
  return shot;
}

Weapon::Muzzle Weapon::getRoleGunPoint(const Actor& shooter) {
  const auto sight = shooter.m_armature ? shooter.m_armature->GetBoneRect("sight") : std::nullopt;
  if (!sight) return {shooter.m_position, {}};
  return {Effects::convert(*shooter.m_armature, sight->middle, world().map.getObjLayer()), sight->middle};
}

Point Weapon::leaveGun(ShotInf& shot, const Actor& shooter) {
  const Point muzzle = getRoleGunPoint(shooter).onMap;
  shot.riseTo(shooter, shooter, muzzle);
  const Point height{0, shot.nHeight};
  // Who holds his gun over a thin wall shoots into it.
  const auto wall = world().map.wallBetween(shooter.m_position, muzzle - height);
  return wall ? *wall + height : muzzle;
}

void Weapon::playShotSound() {
  constexpr double machineGunPause = 0.25;
  const double now = world().clock;
  if (m_bIsMachineGun && m_nShotSoundStamp && now - *m_nShotSoundStamp < machineGunPause) return;
  m_nShotSoundStamp = now;
  world().playSound(m_sSoundPath);
}

void Weapon::effPoolUseTraceBomb() {
  constexpr int homingMissiles = 1003;
  BulletGroup group(homingMissiles);
  group.setAttackInf(getRoleGunPoint(m_tRole).onMap, m_nShotAngle, getShotInf(),
                     static_cast<int>(m_row.shake));
  group.fire();
}

void Weapon::shotLaser(bool on) {
  constexpr int emitterTemplate = 5;
  if (on && !m_pLaserEmitter) {
    m_pLaserEmitter = world().sprites.create<LaserEmitter>(emitterTemplate, {.at = m_tRole.m_position});
    if (m_pLaserEmitter) m_pLaserEmitter->m_tWeapon = this;
  }
  if (m_pLaserEmitter) m_pLaserEmitter->setVisibleState(on);
}

void Weapon::changeDo() {
  onHud_ = false;
  shotLaser(false);
  m_tBulletGroup.setFireSwitch(false);  // or it would leave at the gun's next turn, from where he stands now
}
