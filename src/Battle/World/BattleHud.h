// All that a battle shows outside its map. The battle scene hands in the real one; this one, which towns and
// tests get, shows nothing and lets nobody wait.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "Battle/BattleDefine.h"
#include "core/callback.h"
#include "platform/ui/units.h"

class Actor;
class HXUIElement;

/// A bubble for beginners.
struct BattleHint {
  std::string_view m_sTextTip;  // key of its text
  /// The size of the bubble's ground, as a factor. Below 0, the bubble lies to the left of the place, or
  /// below it.
  double m_nTextBgScalseX = 1, m_nTextBgScalseY = 1;
};

class BattleHud {
 public:
  virtual ~BattleHud() = default;

  // ---- the soldier
  virtual void initRoleInformation(std::string_view /*icon*/, double /*maxHp*/) {}
  /// Shows the soldier's life. The screen flashes red while little is left.
  virtual void updateRoleHP(double /*hp*/, double /*maxHp*/) {}
  virtual void roleHurtScreenEffect() {}
  virtual void bulletNumUpdate(double /*bullets*/, double /*magazine*/) {}
  /// Shows the guns he carries; turns them until that one, counted from 0, is in hand.
  virtual void initUIChangeGun(std::span<const std::string> /*icons*/) {}
  virtual void doChangeGun(size_t /*inHand*/) {}
  /// Shows fire as a button, or as a stick when the player aims for himself.
  virtual void chageCompassButton() {}

  // ---- skills and pets, by their slot from 1
  virtual void resetSkillIcon(int /*slot*/, std::string_view /*icon*/) {}
  virtual void setSkillImgVisible(bool /*visible*/) {}
  virtual void initPetAnger(int /*slot*/, std::string_view /*image*/) {}
  virtual void updatePetAnger(int /*slot*/, double /*anger*/, double /*full*/) {}
  virtual void removePetAnger(int /*slot*/) {}

  // ---- the controls
  virtual void setCompassVisible(bool /*visible*/) {}
  virtual void setOperationVisible(bool /*visible*/) {}
  virtual void setNavigatorVisible(bool /*visible*/) {}
  /// Stops what moves on the screen while the battle stands still.
  virtual void setPaused(bool /*paused*/) {}
  virtual void openPauseWindow() {}

  // ---- what is found
  /// Gives the place on the screen where chests fly to.
  virtual Point getImgTreasurePos() const { return {}; }
  virtual void setTreasureCount(int /*more*/) {}
  // The dodge mode's coins, and the barrels that are left.
  virtual void setRollCoinCount(int /*total*/) {}
  virtual void initTongCount(int /*total*/) {}
  virtual void setLeftTongCount(int /*more*/) {}

  // ---- elite monsters and bosses: the bar of the one told of last shows
  virtual void updateBossHp(const Actor& /*boss*/) {}
  virtual void updateBossShield(const Actor& /*boss*/, double /*full*/, double /*left*/, AttributeType) {}
  virtual void removeBossHpBar(const Actor& /*boss*/) {}

  // ---- the course of the battle
  virtual void updateLeftTime(int /*elapsed*/) {}
  /// Shows what a mode asks of the player now: its wave, its objective.
  virtual void showObjective(std::string_view /*text*/, bool /*isMet*/) {}
  /// Shows or hides the countdown of the last five seconds.
  virtual void showCountdown(bool /*show*/) {}
  virtual void showEvenKillString(int /*count*/) {}
  virtual void HideEvenKillString() {}
  /// Shows the arrow to the monsters, turned by so many degrees clockwise.
  virtual void showMonsterGuide(double /*rotation*/) {}
  virtual void hideMonsterGuide() {}
  /// Shows a hint at that place as a child named "CellBattleTeach".
  virtual void showHint(const BattleHint&, Point /*place*/, HXUIElement& /*parent*/) {}
  // Each of these banners calls back when it is over.
  virtual void showFight(const Callback& over) { over(); }
  virtual void showBossWarnning(const Callback& over) { over(); }
  virtual void showKO(const Callback& over) { over(); }
};
