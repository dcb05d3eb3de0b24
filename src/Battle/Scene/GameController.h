// Runs what happens on the map of a town or a battle. Each scene makes one of its own.
#pragma once

#include "Battle/BattleDefine.h"
#include "core/object.h"

class GameSceneBase;
class HXUIElement;

class GameController : public Object {
  SCP_CLASS(GameController, Object)

 public:
  /// The scene has been entered; nothing of its map is there yet.
  virtual void init(GameSceneBase& scene);
  /// Builds the map from the scene file, which also holds the battle's data as "tBattleData". Ends with
  /// mapBuilt() of the scene.
  virtual void initData(const Ref<Table>& sceneFile, HXUIElement& mapContainer) = 0;
  /// One frame of play; the clock counts seconds of play.
  virtual void update(double clock) = 0;
  /// The scene is being left.
  virtual void leaveScene();

  // A town goes on whatever happens.
  virtual void pause() {}
  virtual void resume() {}
  /// The player gives up.
  virtual void exitBattle() {}
  /// The program leaves the foreground.
  virtual void applicationWillResignActive() {}
  /// The connection was lost, or is back.
  virtual void connectStatusCallBack(bool /*connected*/) {}
  /// A request could not be sent; the server refused something.
  virtual void sendProtocolFailedProcess() {}
  virtual void dealErrorProtocol(std::string_view /*cause*/) {}

  /// The result of a battle is about to show: the controls go. The player leaves it for the town.
  virtual void hideCompassAndOper() {}
  virtual void onClickBackTownPro() {}

  virtual void setAllSpriteVisible(bool visible) = 0;
  void setRoleStand();

  /// Whether a friend waits to be called into this battle.
  virtual bool isFriendHelpExist() const { return false; }
  /// He has been called.
  virtual void setIsCallFri(bool /*called*/) {}

  Weak<GameSceneBase> m_tGameScene;
  bool m_bPause = false;        // the clock of play stands still
  bool m_bNewTeaching = false;  // the scripted first battle
  int m_nBattleType = BattleType::BT_TYPE_HANDY;
  int m_nOverTime = 0;  // seconds that the battle may take; 0: any time
};
