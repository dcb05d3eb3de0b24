// Runs a town or a battle: builds its world and steps it. Each scene makes one of its own.
#pragma once

#include <memory>

#include "Battle/BattleDefine.h"
#include "Global/Scene/Playing.h"
#include "Global/Scene/SceneInf.h"

class BattleHud;
class Bindable;
class GameSprite;
class HXUIElement;
class World;

class GameControllBase : public SceneController {
  SCP_CLASS(GameControllBase, SceneController)

 public:
  GameControllBase();
  ~GameControllBase() override;

  /// Makes this the running controller, before its map is built. The HUD is optional.
  void start(const SceneInf& inf, BattleHud* hud = nullptr);
  /// Builds the world and its sprites from the scene file. A file that is no good is a script error.
  virtual void initData(const Table& sceneFile, HXUIElement& mapContainer);
  /// Runs one frame of play; the clock counts seconds of play.
  virtual void update(double clock);
  /// Runs one frame in which the clock of play stands still.
  virtual void updateStill(double /*seconds*/) {}
  /// Is called when the scene is being left. Code that is running may finish its frame.
  virtual void leaveScene();

  // ---- events of the world
  /// These are called when a sprite has been created, and when one has died.
  virtual void addSpriteToMap(GameSprite&) {}
  virtual void spriteDie(GameSprite&) {}

  /// Tells whether the clock of play stands still.
  virtual bool isPaused() const { return false; }

  // ---- events from outside, which a town ignores
  virtual void pause() {}
  virtual void resume() {}
  /// Ends the battle because the player gives up.
  virtual void exitBattle() {}
  int battleMode() const final { return inf_.m_nBattleMode; }
  bool isBattle() const final { return !inf_.m_bIsTown; }
  void setAllSpriteVisible(bool visible) override;
  void setRoleStand() override;
  /// The first hides the controls when a result window opens; the second leads from that window to the town.
  virtual void hideCompassAndOper() {}
  virtual void onClickBackTownPro() {}
  /// Is called when the player has followed a hint of the scripted first battle, or read a window of it.
  virtual void endLesson() {}
  /// Tells whether a friend waits to be called into this battle.
  virtual bool isFriendHelpExist() const { return false; }
  /// Records whether the player has called his friend into this battle.
  virtual void setIsCallFri(bool /*called*/) {}

  Weak<Bindable> m_tGameScene;  // the scene's view; none in tests of the world alone
  bool m_bNewTeaching = false;  // the scripted first battle
  bool m_bHideSpirteWhenDialogShowed = false;
  bool m_bShowGunArmature = false;  // a window of the town shows a gun that fires
  BattleType m_nBattleType = BT_TYPE_HANDY;
  int m_nOverTime = 0;  // seconds that the battle may take; 0: any time

  const SceneInf& inf() const { return inf_; }
  BattleHud& hud() const { return *hud_; }

 protected:
  /// Reads the mode's own settings from inf(). There is no world yet.
  virtual void init() {}
  /// Is called when all sprites of the scene file exist, before any is active.
  virtual void initSprites();
  /// Is called when the first sprites have been activated.
  virtual void initFinish() {}
  /// Runs the mode's own part of a frame, after the sprites and the camera and before the pop-ups that towns
  /// and battles share.
  virtual void updateOwn(double /*clock*/) {}
  /// Tells whether the controller's scene is still running.
  bool isRunning() const;
  bool hasWorld() const { return bool(world_); }

 private:
  SceneInf inf_;
  BattleHud* hud_ = nullptr;
  std::unique_ptr<World> world_;
};
