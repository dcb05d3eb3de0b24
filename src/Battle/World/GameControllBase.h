// Runs a town or a battle: builds its world and steps it. Each scene makes one of its own.
#pragma once

#include <memory>

#include "Battle/BattleDefine.h"
#include "Battle/World/SceneInf.h"
#include "Global/Scene/Playing.h"

class BattleHud;
class GameSceneBase;
class GameSprite;
class HXUIElement;
class World;

class GameControllBase : public SceneController {
  SCP_CLASS(GameControllBase, SceneController)

 public:
  GameControllBase();
  ~GameControllBase() override;

  /// Makes this the running controller; nothing of its map is there yet. Without a HUD nothing of one shows.
  void start(const SceneInf& inf, BattleHud* hud = nullptr);
  /// Builds the world and its sprites from the scene file. A file that is no good is a script error.
  virtual void initData(const Table& sceneFile, HXUIElement& mapContainer);
  /// One frame of play; the clock counts seconds of play.
  virtual void update(double clock);
  /// One frame in which the clock of play stands still.
  virtual void updateStill(double /*seconds*/) {}
  /// The scene is being left. What is running may finish its frame.
  virtual void leaveScene();

  // ---- what the world tells
  /// A sprite has been made; one is gone.
  virtual void addSpriteToMap(GameSprite&) {}
  virtual void spriteDie(GameSprite&) {}

  // ---- what comes from outside; a town goes on whatever happens
  virtual void pause() {}
  virtual void resume() {}
  /// The player gives up.
  virtual void exitBattle() {}
  int battleMode() const final { return inf_.m_nBattleMode; }
  bool isBattle() const final { return !inf_.m_bIsTown; }
  void setAllSpriteVisible(bool visible) override;
  void setRoleStand() override;
  /// A result window opens; the player leaves it for the town.
  virtual void hideCompassAndOper() {}
  virtual void onClickBackTownPro() {}
  /// The player has followed a hint of the scripted first battle, or read a window of it.
  virtual void endLesson() {}
  /// Whether a friend waits to be called into this battle.
  virtual bool isFriendHelpExist() const { return false; }
  /// He has been called.
  virtual void setIsCallFri(bool /*called*/) {}

  Weak<GameSceneBase> m_tGameScene;  // none in tests of the world alone
  bool m_bPause = false;             // the clock of play stands still
  bool m_bNewTeaching = false;       // the scripted first battle
  bool m_bHideSpirteWhenDialogShowed = false;
  bool m_bShowGunArmature = false;  // a window of the town shows a gun that fires
  BattleType m_nBattleType = BT_TYPE_HANDY;
  int m_nOverTime = 0;  // seconds that the battle may take; 0: any time

  const SceneInf& inf() const { return inf_; }
  BattleHud& hud() const { return *hud_; }

 protected:
  /// The mode's own settings, from inf(). There is no world yet.
  virtual void init() {}
  /// All sprites of the scene file stand, none is active yet.
  virtual void initSprites();
  /// The first of them are active.
  virtual void initFinish() {}
  /// In each frame, after the sprites and the camera, before the pop-ups that towns and battles share.
  virtual void updateOwn(double /*clock*/) {}
  /// Its scene hasn't been left.
  bool isRunning() const;
  bool hasWorld() const { return bool(world_); }

 private:
  SceneInf inf_;
  BattleHud* hud_ = nullptr;
  std::unique_ptr<World> world_;
};
