// What hits, ice, venom and blindness do to the soldier.
#include "Battle/Effects/Effects.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalDefine.h"
#include "core/random.h"

// He can't be hurt any more while the last monster's death is being shown.
bool Role::canBeAttack() const { return Actor::canBeAttack() && !world().battle->m_bLastMonsterDieAni; }

bool Role::beAttack(AttInf& hit, int hits) {
  constexpr double betweenCries = 1.2;
  // A hit that the base class refuses has no further effect: no count, no cry, no shooting back.
  if (!Actor::beAttack(hit, hits)) return false;
  // _roleEludeEnemyByPoint reads this count and dodges from the third hit on.
  ++m_nBeAttackTimes;
  // The hit has been dealt by now and may have been the last one, hence the test for dying.
  if (_isNoCtrlState() && !isDying()) _startAutoFightBack(hit.tAttacker);
  // After a cry at 10.0 a hit at 11.1 stays silent, and one at 11.3 is heard.
  if (m_nBeAttackSoundTime + betweenCries < m_nTimeStamp) {
    m_nBeAttackSoundTime = m_nTimeStamp;
    cry();
  }
  if (hit.bIsJinZhanGongJi && !isDying()) showBeAttEffect(hit);
  world().hud.roleHurtScreenEffect();
  // Counts calls, whatever the number in hits.
  ++world().statistics.m_nBeHitNum;
  return true;
}

void Role::beAttackByVenom(AttInf& hit) {
  constexpr double BE_ATTACK_BY_VENOM_TIME = 1;
  if (m_nTimeStamp - m_nHurtByVenomStamp < BE_ATTACK_BY_VENOM_TIME) return;
  // Stamped before the hit is tried, so one that beAttack refuses uses up the second, too.
  m_nHurtByVenomStamp = m_nTimeStamp;
  beAttack(hit);
}

void Role::cry() const {
  using namespace GlobalDefine::tAudioDefine;
  AudioMgr::playEffectMusic(m_kit.isMan ? FIGHT_BEHIT_MALE : FIGHT_BEHIT_FEMALE, false);
}

/// The mark of a claw or a club.
void Role::showBeAttEffect(const AttInf& hit) {
  auto mark = Effects::addArmature(*m_element, "ani_effect_ef017", {0, double(Random::whole(30, 80))}, 1);
  mark->play(hit.nJinZhanLeiXing == DunQi ? 1 : 0);
  mark->setScaleX(Random::whole(0, 1) ? -1 : 1);
  Effects::removeAfter(*mark, 0.3);
}

void Role::_hpChangeUpdate() {
  if (isPlayer())
    world().hud.updateRoleHP(getPro(PRO_HP), getPro(PRO_MAX_HP));
  else
    showHpBar();
}

void Role::dead() {
  if (leavesTomb())
    Effects::addLayout(world().map.getObjLayer(), "ani_effect_par035_1", m_position, m_element->getZOrder());
  if (Weapon* gun = gunInHand()) gun->changeDo();
  Actor::dead();
}

void Role::doCheckSlowDownActor() {
  constexpr double CHECK_SLOWDOWN_TIME = 0.2;
  // Looking through all active sprites is spared in most frames; he notices ice up to 0.2 seconds
  // late.
  if (m_nTimeStamp - m_nCheckSlowDownStamp < CHECK_SLOWDOWN_TIME) return;
  m_nCheckSlowDownStamp = m_nTimeStamp;
  const bool isOnIce =
      std::ranges::any_of(world().sprites.getActiveSpriteList(), [this](const GameSprite* ice) {
        if (ice->className() != "Ice" || ice->m_nState == ST_DEAD) return false;
        // Half the width of the picture serves as the radius: ice 200 wide slows him within 100 of
        // its position.
        return isWithin(*ice, ice->m_armature->getContentSize().w / 2);
      });
  // The slowdown made here has no time limit, so it lasts until this check finds him off the ice.
  // While he stays on it, the test for an existing buff keeps a second one from being added.
  if (!isOnIce)
    m_tBufferMgr.stopBuff(BUFF_REDUCE_SPEED);
  else if (!m_tBufferMgr.isExist(BUFF_REDUCE_SPEED))
    BuffFactory::createBuff(*this, BUFF_REDUCE_SPEED, {.bTimeControll = false});
}

void Role::setBlind(bool blind, double radius) {
  // The old darkness goes first in either case, so a call with another radius replaces it instead
  // of adding a layer.
  Effects::remove(m_blindContainer);
  if (!blind) return;
  m_blindContainer =
      Effects::addLayout(world().map.getRootContainer(), "CellBlindMesk", {}, GameMap::Z_ORDER_BLIND_MESK);
  // The scale is 1 for a radius of 100, so the default of 200 doubles the layout.
  m_blindContainer->setScale(radius / 100);
  // Placed at once, because updateLogic may return before it reaches updateBlindPos, for instance
  // while he can't act.
  updateBlindPos();
}

void Role::updateBlindPos() {
  if (m_blindContainer) m_blindContainer->setPosition(m_position + Point{0, 80});
}
