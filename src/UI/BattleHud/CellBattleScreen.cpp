#include "UI/BattleHud/CellBattleScreen.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Player/Role.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/Tutorial/BattleTeachManager.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/BattleMode.h"
#include "UI/BattleHud/CellBattleChangeGun.h"
#include "UI/BattleHud/CellBossHpBar.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/BattleHud/CellNavigationBar.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Teach/CellBattleTeach.h"
#include "core/random.h"

using namespace Effects;

SCP_METHODS(CellBattleScreen)

CellBattleScreen::CellBattleScreen() = default;
CellBattleScreen::~CellBattleScreen() = default;

void CellBattleScreen::onOpen() {
  auto addHidden = [this](auto built) {
    built.element->setVisible(false);
    child("conControls").addChild(built.element);
    return built.view;
  };
  m_compass = addHidden(CellCompass::createElement());
  m_pad = addHidden(CellOperation::createElement());
  m_bar = addHidden(CellNavigationBar::createElement());
}

// ---- what the controls show

void CellBattleScreen::initRoleInformation(std::string_view icon, double maxHp) {
  m_bar->initRoleInformation(icon, maxHp);
}
void CellBattleScreen::bulletNumUpdate(double bullets, double magazine) {
  m_bar->bulletNumUpdate(bullets, magazine);
}
void CellBattleScreen::initUIChangeGun(std::span<const std::string> icons) { m_pad->initUIChangeGun(icons); }
void CellBattleScreen::doChangeGun(size_t inHand) {
  if (auto* guns = CellBattleChangeGun::getInstance()) guns->doChangeGun(inHand);
}
void CellBattleScreen::chageCompassButton() { m_pad->chageCompassButton(); }
void CellBattleScreen::resetSkillIcon(int slot, std::string_view icon) { m_pad->resetSkillIcon(slot, icon); }
void CellBattleScreen::setSkillImgVisible(bool visible) { m_pad->setSkillImgVisible(visible); }
void CellBattleScreen::initPetAnger(int slot, std::string_view image) { m_bar->initPetAnger(slot, image); }
void CellBattleScreen::updatePetAnger(int slot, double anger, double full) {
  m_bar->updatePetAnger(slot, anger, full);
}
void CellBattleScreen::removePetAnger(int slot) { m_bar->removePetAnger(slot); }
Point CellBattleScreen::getImgTreasurePos() const { return m_bar->getImgTreasurePos(); }
void CellBattleScreen::setTreasureCount(int more) { m_bar->setTreasureCount(more); }
void CellBattleScreen::setRollCoinCount(int total) { m_bar->setRollCoinCount(total); }
void CellBattleScreen::initTongCount(int total) { m_bar->initTongCount(total); }
void CellBattleScreen::setLeftTongCount(int more) { m_bar->setLeftTongCount(more); }
void CellBattleScreen::showObjective(std::string_view text, bool isMet) { m_bar->showObjective(text, isMet); }
void CellBattleScreen::updateLeftTime(int elapsed) { m_bar->updateLeftTime(elapsed); }

void CellBattleScreen::setCompassVisible(bool visible) { m_compass->root().setVisible(visible); }
void CellBattleScreen::setOperationVisible(bool visible) {
  m_pad->root().setVisible(visible);
  showScreenRedFlash();
}
void CellBattleScreen::setNavigatorVisible(bool visible) { m_bar->root().setVisible(visible); }
void CellBattleScreen::openPauseWindow() { WndBattlePause::openWnd(); }

void CellBattleScreen::setPaused(bool paused) {
  HXUIElement& banners = child("conBanners");
  paused ? banners.pauseAllChildSchedulerAndActions() : banners.resumeAllChildSchedulerAndActions();
}

// ---- the soldier is hurt

void CellBattleScreen::updateRoleHP(double hp, double maxHp) {
  m_bar->updateRoleHP(hp, maxHp);
  m_isNearDeath = hp > 0 && hp <= 0.2 * maxHp;
  showScreenRedFlash();
}

/// It warns a player who can still do something about it.
void CellBattleScreen::showScreenRedFlash() {
  const bool on = m_isNearDeath && m_pad->root().getVisible();
  HXUIElement& flash = child("ScreenRedFlash");
  if (flash.getVisible() == on) return;
  flash.setVisible(on);
  flash.stopAllActions();
  flash.setOpacity(0);
  if (on) flash.runUIAction(forever(fadeTo(0.3, 255), fadeTo(0.5, 0)));
}

void CellBattleScreen::roleHurtScreenEffect() {
  showSceneBloodstain();
  showScreenScale();
}

void CellBattleScreen::showSceneBloodstain() {
  auto& stain = child<HXArmature>("aniAttackEffect");
  if (stain.hasActions()) return;
  auto either = [](int most) { return (Random::whole(0, 1) ? 1.0 : -1.0) * Random::whole(10, most); };
  stain.setPosition(Point{480, 320} + Point{either(300), either(150)});
  stain.setOpacity(255);
  stain.play(0);
  stain.runUIAction(fadeTo(2, 0));
}

/// The map flinches.
void CellBattleScreen::showScreenScale() {
  if (std::exchange(m_bScreenScaling, true)) return;
  auto shrink = HXUIActionScaleBy::create(0.05, 0.995);
  world().map.getMapContainer().runUIAction(sequence(
      shrink, shrink->reverse(), Effects::call(callback(this, [this] { m_bScreenScaling = false; }))));
}

// ---- bosses

namespace {
/// A boss is called as in the list from which the player has chosen him.
std::string nameOf(const Actor& boss) {
  const Value& chosen = world().battleData()["sBossName"];
  return boss.m_row->IsBoss == 1 ? chosen.textOr(boss.m_row->NpcName) : boss.m_row->NpcName;
}

/// The opponent in a duel has one bar, whatever his level.
Built<CellBossHpBar> createBarOf(const Actor& boss) {
  if (auto* opponent = dynamic_cast<const Role*>(&boss))
    return CellBossHpBar::createElement(1, opponent->m_kit.level, opponent->m_kit.name);
  const int level = world().mode() == BT_MODE_BIO
                        ? world().battleData()["nMonsterLevel"].integerOr(boss.m_nNpcLevel)
                        : boss.m_nNpcLevel;
  return CellBossHpBar::createElement(CellBossHpBar::_getHpBarTotalNum(world().mode(), level), level,
                                      nameOf(boss));
}
}  // namespace

CellBossHpBar& CellBattleScreen::showBarOf(const Actor& boss) {
  Ref<CellBossHpBar>& bar = m_bossBars[boss.m_nTag];
  if (!bar) {
    auto built = createBarOf(boss);
    child("conControls").addChild(built.element);
    bar = built.view;
  }
  for (const auto& [tag, other] : m_bossBars) other->root().setVisible(other == bar);
  bar->updateBossHp(boss.getPro(PRO_HP), boss.getPro(PRO_MAX_HP));
  return *bar;
}

void CellBattleScreen::updateBossHp(const Actor& boss) { showBarOf(boss); }

void CellBattleScreen::updateBossShield(const Actor& boss, double full, double left, AttributeType element) {
  CellBossHpBar& bar = showBarOf(boss);
  bar.updateBossAttributeValue(full, left, element);
  HXUIElement& ground = *bar.root().getChildElement("imgBg_CellBossHpBar");
  if (left <= 0) return BattleTeachManager::removeTeach(ground);
  if (BattleTeachManager::isPowerSheildGuide())
    BattleTeachManager::createTeachById(BattleTeachManager::TEACH_POWERSHEILD,
                                        {ground.getContentSize().w / 2, 0}, ground);
}

void CellBattleScreen::removeBossHpBar(const Actor& boss) {
  if (auto gone = m_bossBars.extract(boss.m_nTag)) gone.mapped()->root().removeFromParentAndCleanup();
}

// ---- the course of the battle

void CellBattleScreen::showEvenKillString(int count) {
  setText("labelAtlasKillCount", count);
  HXUIElement& counter = child("killCountContainer");
  counter.stopAllActions();
  counter.setVisible(true);
  for (const auto& label : counter.getChildren()) {
    label->stopAllActions();
    label->setOpacity(255);
  }
  counter.setScales({0.3, 0.6});
  counter.setPosition(0, 0);
  auto stretch = [](double x, double y) {
    auto action = scaleTo(0.1, x);
    action->setScaleY(y);
    return action;
  };
  counter.runUIAction(sequence(together(moveBy(0.1, {-96, 0}), stretch(1.3, 0.4)), stretch(0.73, 1.2),
                               stretch(1.03, 0.9), stretch(1, 1)));
}

void CellBattleScreen::HideEvenKillString() {
  for (const auto& label : child("killCountContainer").getChildren()) label->runUIAction(fadeTo(0.5, 0));
}

void CellBattleScreen::showMonsterGuide(double rotation) {
  show("conGuideArrow");
  child("armatureArrow").setRotation(rotation);
}

void CellBattleScreen::showHint(const BattleHint& hint, Point place, HXUIElement& parent) {
  CellBattleTeach::openWnd(place, hint, parent);
}

void CellBattleScreen::hideMonsterGuide() { show("conGuideArrow", false); }

HXUIElement& CellBattleScreen::showBanner(std::string_view layout, double seconds, const Callback& over) {
  Ref<HXUIElement> banner = addLayout(child("conBanners"), layout, {480, 320});
  banner->runUIAction(sequence(delay(seconds), Effects::call(over), removeSelfAction()));
  return *banner;
}

void CellBattleScreen::showFight(const Callback& over) {
  runAfter(showBanner("CellBattleFight", 1.9, over), 0.4,
           callback([] { AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::FIGHT_FIGHTWORD, false); }));
}

void CellBattleScreen::showBossWarnning(const Callback& over) { showBanner("CellBattleWarnning", 3, over); }
void CellBattleScreen::showKO(const Callback& over) { showBanner("ani_effect_par014_1", 1, over); }

void CellBattleScreen::showCountdown(bool show) {
  if (m_countdown) m_countdown->removeFromParentAndCleanup();
  if (show) m_countdown = &showBanner("ani_effect_par032_1", 7);
}
