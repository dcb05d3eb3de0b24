// All that lies over the map of a battle: the controls, the bars, the banners and what the screen does when
// the soldier is hurt. The battle knows it as its BattleHud.
#pragma once

#include <map>

#include "Battle/World/BattleHud.h"
#include "UI/Window.h"

class CellBossHpBar;
class CellCompass;
class CellNavigationBar;
class CellOperation;

class CellBattleScreen : public View, public BattleHud {
  UI_VIEW(CellBattleScreen, View)

 public:
  CellBattleScreen();
  ~CellBattleScreen() override;

  void initRoleInformation(std::string_view icon, double maxHp) override;
  void updateRoleHP(double hp, double maxHp) override;
  void roleHurtScreenEffect() override;
  void bulletNumUpdate(double bullets, double magazine) override;
  void initUIChangeGun(std::span<const std::string> icons) override;
  void doChangeGun(size_t inHand) override;
  void chageCompassButton() override;

  void resetSkillIcon(int slot, std::string_view icon) override;
  void setSkillImgVisible(bool visible) override;
  void initPetAnger(int slot, std::string_view image) override;
  void updatePetAnger(int slot, double anger, double full) override;
  void removePetAnger(int slot) override;

  void setCompassVisible(bool visible) override;
  void setOperationVisible(bool visible) override;
  void setNavigatorVisible(bool visible) override;
  void setPaused(bool paused) override;
  void openPauseWindow() override;

  Point getImgTreasurePos() const override;
  void setTreasureCount(int more) override;
  void setRollCoinCount(int total) override;
  void initTongCount(int total) override;
  void setLeftTongCount(int more) override;

  void updateBossHp(const Actor& boss) override;
  void updateBossShield(const Actor& boss, double full, double left, AttributeType element) override;
  void removeBossHpBar(const Actor& boss) override;

  void updateLeftTime(int elapsed) override;
  void showObjective(std::string_view text, bool isMet) override;
  void showCountdown(bool show) override;
  void showEvenKillString(int count) override;
  void HideEvenKillString() override;
  void showMonsterGuide(double rotation) override;
  void hideMonsterGuide() override;
  void showHint(const BattleHint& hint, Point place, HXUIElement& parent) override;
  void showFight(const Callback& over) override;
  void showBossWarnning(const Callback& over) override;
  void showKO(const Callback& over) override;

 private:
  void onOpen() override;
  void showScreenRedFlash();
  void showSceneBloodstain();
  void showScreenScale();
  CellBossHpBar& showBarOf(const Actor& boss);
  /// Shows a layout for so many seconds.
  HXUIElement& showBanner(std::string_view layout, double seconds, const Callback& over = {});

  Ref<CellCompass> m_compass;
  Ref<CellOperation> m_pad;
  Ref<CellNavigationBar> m_bar;
  std::map<int, Ref<CellBossHpBar>> m_bossBars;  // by the sprite's tag
  Weak<HXUIElement> m_countdown;
  bool m_bScreenScaling = false, m_isNearDeath = false;
};
