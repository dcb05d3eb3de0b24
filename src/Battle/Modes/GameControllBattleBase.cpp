// The opening of a battle and its frames; its end is in BattleEnd.cpp.
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Modes/BattleReport.h"

#include <algorithm>

#include "Battle/BattleDesign.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Effects/AttackEffect.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/Tutorial/BattleTeachManager.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/BattleProfile.h"
#include "Battle/World/Camera.h"
#include "Battle/World/DeveloperAids.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/TestGun.h"
#include "Global/Debug/Switches.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Timer.h"
#include "Protocol/Chat/ChatProcess.h"
#include "core/random.h"
#include "core/whole.h"
#include "platform/device/audio.h"
#include "platform/ui/director.h"
#include "platform/ui/images.h"

SCP_METHODS(GameControllBattleBase)

namespace Sound = GlobalDefine::tAudioDefine;

namespace {
bool isEnemy(const GameSprite& sprite) {
  return (sprite.m_nCamp == CAMP_MONSTER || sprite.m_nCamp == CAMP_PVP_PLAYER) && !sprite.m_bExEnemy;
}

/// What a fight would otherwise load in its middle.
void loadSomeBattleArmature() {
  Effects::loadArmature("ani_effect_ef016");
  Effects::loadArmature("ani_effect_uief003_1");
  for (std::string skill : {"001_1", "002_1", "002_2", "002_3", "002_4", "003_1", "003_2", "003_3", "004_1",
                            "004_2", "005_1", "006_1", "011_1", "012_1", "012_2", "013_1", "014_1", "015_1"})
    Effects::loadArmature("ani_rskill_rskill" + skill);
  ImagePreLoader::addAllImageFile(
      "skillimage",
      {"armatures/ani_effect_ef005.png", "armatures/ani_effect_ef016.png", "armatures/ani_effect_ef031.png"});
}
}  // namespace

GameControllBattleBase::GameControllBattleBase() { m_nOverTime = 60; }

// ---- setting up

void GameControllBattleBase::initData(const Table& sceneFile, HXUIElement& mapContainer) {
  ChatProcess::pauseAutoDownLoadChatAudio();
  loadSomeBattleArmature();
  if constexpr (GOLBLE_SWITCH::DEBUG_BULLET_TEST) BattleUtil::initTempBulletData();
  if constexpr (GOLBLE_SWITCH::DEBUG_OPEN_ANALYSE) battleProfile.startRecord();
  GameControllBase::initData(sceneFile, mapContainer);
  world().loot.formatLootData();
  BattleReport::turnPage(BattleReport::pageOf(world().mode()));
  if (m_bNewTeaching) return;
  after(this, 8, [this] {  // whatever has become of the opening
    if (isRunning() && !isPlayerOut() && !m_bBattleEnd) setControlsVisible(true);
  });
}

void GameControllBattleBase::initSprites() {
  GameControllBase::initSprites();
  m_nAllEnemyCount = world().file.enemyNum;
  if constexpr (GOLBLE_SWITCH::DEBUG_ENMEY_TEST) DeveloperAids::createTestMonster();
  initGoldEnemyGroupID();
}

void GameControllBattleBase::initFinish() {
  roleFaceToEnemy();
  world().role->setVisible(false);  // until he appears
}

void GameControllBattleBase::leaveScene() {
  if constexpr (GOLBLE_SWITCH::DEBUG_OPEN_ANALYSE) battleProfile.stopRecord();
  BattleReport::endPage();
  Director::setRunSpeed(0);
  if (isHeld()) KScpAudio::resumeAllEffects();
  ChatProcess::resumeAutoDownLoadChatAudio();
  GameControllBase::leaveScene();
}

/// One of the groups before the third main one.
void GameControllBattleBase::initGoldEnemyGroupID() {
  int last = 1;
  const auto& groups = spawns.all();
  for (int group = 1, mains = 0; groups.contains(group); ++group) {
    if (groups.at(group).bMainConjure && ++mains >= 3) break;
    last = group;
  }
  m_nGoldGroupID = BattleTeachManager::isGoldMonsterGuide() ? 1 : Random::whole(1, last);
}

void GameControllBattleBase::roleFaceToEnemy() {
  Role& role = *Role::current();
  for (const auto& [group, entry] : spawns.all()) {
    if (!entry.startsAtOnce) continue;
    role.setFaceAngle(BattleUtil::GetAngleBetweenPoint(role.m_position, entry.position));
    return role.m_tPetManager.setFaceAngle(role.m_nFaceAngle);
  }
}

// ---- the opening

void GameControllBattleBase::showRoleAni() { world().role->initAppearAni(); }

void GameControllBattleBase::showBattleBeginAni() {
  isOpening_ = true;
  hud().showFight(callback<&GameControllBattleBase::onFightBannerEnd>(this));
}

void GameControllBattleBase::onFightBannerEnd() {
  endOpening();
  fightActionEnd();
}

void GameControllBattleBase::fightActionEnd() { setControlsVisible(true); }

void GameControllBattleBase::setControlsVisible(bool visible) {
  hud().setOperationVisible(visible);
  hud().setCompassVisible(visible);
  hud().setNavigatorVisible(visible);
}

void GameControllBattleBase::hideCompassAndOper() {
  hud().setOperationVisible(false);
  hud().setCompassVisible(false);
}

// ---- a frame

void GameControllBattleBase::update(double clock) {
  if (!m_bBattleEnd) {
    m_nCosumeTime = clock;
    updateTimeOut(clock);
  }
  GameControllBase::update(clock);
  expireKillCount(clock);
  constexpr int MONSTER_SOUND_DELAY_FRAME = 10;
  if (++m_nFrameCounter % MONSTER_SOUND_DELAY_FRAME == 0) playMonsterBellow(clock);
  monsterGuideArrowLogic();
  delayShowKoProcess();
  world().loot.update();
}

void GameControllBattleBase::updateOwn(double clock) {
  world().bullets.update(clock);
  GlobalFuncOrder::chkRecordBattle();
}

/// Damage numbers finish their flight after a time-out and during a talk.
void GameControllBattleBase::updateStill(double seconds) {
  if (!isHeld()) AttackEffect::runOn(seconds);
}

void GameControllBattleBase::pause() {
  isPausedByPlayer_ = true;
  applyHold();
}

void GameControllBattleBase::resume() {
  isPausedByPlayer_ = false;
  applyHold();
}

void GameControllBattleBase::setWaitsForServer(bool waits) {
  if (std::exchange(waitsForServer_, waits) != waits) applyHold();
}

void GameControllBattleBase::applyHold() {
  const bool held = isHeld();
  if (held) Director::setRunSpeed(0);
  // What was switched off in the pause goes on, too, unheard; else its rest would come later.
  if (!held || AudioMgr::getIsEffectOpened())
    held ? KScpAudio::pauseAllEffects() : KScpAudio::resumeAllEffects();
  if (!held || AudioMgr::getIsMusicOpened())
    held ? KScpAudio::pauseBackgroundMusic() : KScpAudio::resumeBackgroundMusic();
  hud().setPaused(held);
  if (!hasWorld()) return;
  HXUIElement& map = world().map.getMapContainer();
  held ? map.pauseAllChildSchedulerAndActions() : map.resumeAllChildSchedulerAndActions();
}

/// What still loads, or waits for the server, would go on without him.
void GameControllBattleBase::applicationWillResignActive() {
  const bool goesOnByItself = isOpening_ || waitsForServer_ || !isPaused();
  if (goesOnByItself && !isPausedByPlayer_ && !m_bBattleEnd) hud().openPauseWindow();
}

void GameControllBattleBase::shakeScreen(double seconds, double distance) {
  Effects::shake(world().map.getMapContainer(), seconds, distance);
}

void GameControllBattleBase::showBossWarnning() {
  if (std::exchange(m_bIsShowingWarn, true)) return;
  AudioMgr::stopBackgroundMusic();
  AudioMgr::playEffectMusic(Sound::FIGHT_BOSS_WARNNING, false);
  hud().showBossWarnning(callback<&GameControllBattleBase::onBossWarnningEnd>(this));
}

void GameControllBattleBase::onBossWarnningEnd() {
  AudioMgr::playBackGroudMusic(Sound::BG_FIGHT_BOSS, true);
  m_bIsShowingWarn = m_bIsShowBossWarnning = false;
}

void GameControllBattleBase::playMonsterBellow(double clock) {
  if (world().design.MonsterSount || m_nEnemyNum <= 0 || !world().sprites.m_bExistHumenEnemy) return;
  const int second = static_cast<int>(clock);
  if (second - m_nOldBellowTime < m_nIntervalRandom) return;
  m_nOldBellowTime = second;
  m_nIntervalRandom = Random::whole(5, 10);
  world().playSound(m_nIntervalRandom % 2 ? Sound::FIGHT_BEHIT_BELLOW02 : Sound::FIGHT_BEHIT_BELLOW01);
}

// ---- counting

void GameControllBattleBase::addSpriteToMap(GameSprite& sprite) { m_nEnemyNum += isEnemy(sprite); }

void GameControllBattleBase::spriteDie(GameSprite& sprite) {
  if (&sprite == world().role) return battleEnd(BT_END_ROLE_DIE);
  if (!isEnemy(sprite)) return;
  if (isLastMonster(sprite)) m_bToShowKoAni = true;
  --m_nEnemyNum;
  updateEnemyNum(-1);
}

bool GameControllBattleBase::isLastMonster(const GameSprite& sprite) const {
  return m_bIsLastMonster && isEnemy(sprite);
}

void GameControllBattleBase::updateEnemyNum(int more) {
  if (more < 0 && m_nAllEnemyCount > 0) m_nAllEnemyCount += more;
}

void GameControllBattleBase::writeEnemyOff() {
  if (m_bIsLastMonster && m_nEnemyNum == 0) m_bToShowKoAni = true;
  updateEnemyNum(-1);
}

void GameControllBattleBase::spriteDieDo(const AttInf& hit, Actor& victim) {
  if (victim.m_nCamp != CAMP_MONSTER || !victim.m_bIsElite) return;
  if (hit.nAttType == ATT_TYPE_SKILL) world().statistics.recordKillBossSkillId(hit.nSkillId);
  if (hit.nAttType == ATT_TYPE_NORMAL) world().statistics.m_bKillBossByGun = true;
}

void GameControllBattleBase::addKillCount() {
  ++killCount_;
  if (killCount_ == 1) return;
  m_nLastKillCountStamp = world().clock;
  hud().showEvenKillString(killCount_);
  world().statistics.recordMaxDoubleKill(killCount_);
}

void GameControllBattleBase::expireKillCount(double clock) {
  if (killCount_ < 2 || clock - m_nLastKillCountStamp <= 3) return;
  killCount_ = 0;
  hud().HideEvenKillString();
}

void GameControllBattleBase::addLootItemToPickList(int itemId, int itemNum, int) {
  int& picked = m_tPickUpItem[itemId];
  picked = wholeOf(double(picked) + itemNum);
  ++world().statistics.m_nAllPick;
}

// ---- where the monsters are

std::optional<Point> GameControllBattleBase::getNextMainEnemyPoint() const {
  return spawns.nextPlace(world().role->m_position);
}

/// Points at a monster while none is in sight, and at the next spawn point while there is none.
void GameControllBattleBase::monsterGuideArrowLogic() {
  if (!m_bIsShowGuideArrow) return;
  if (m_bBattleEnd) return hud().hideMonsterGuide();
  const World& w = world();
  auto pointAt = [&](Point place) {
    hud().showMonsterGuide(
        360 - BattleUtil::toDegrees(BattleUtil::GetAngleBetweenPoint(w.role->m_position, place)));
  };
  if (m_nEnemyNum > 0) {
    const auto& monsters = w.sprites.getActiveMonsterList();
    auto inSight = [&](const Actor* one) {
      return w.camera.checkActiveBoxInCamera(one->m_tActiveBox, one->m_position);
    };
    if (std::ranges::any_of(monsters, inSight)) return hud().hideMonsterGuide();
    if (!monsters.empty()) pointAt(monsters.front()->m_position);
    return;
  }
  if (const SpawnGroup* next = spawns.advance()) pointAt(next->centre);
}
