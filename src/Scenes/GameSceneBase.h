// What towns and battles have in common: how their scenes load, play and are left. A scene object lives for
// one visit.
//   The scene has been entered: loading window, pictures, then the controls and the map, each in a frame of
//   its own. When all is there the loading window ends, the soldier appears and the clock of play starts.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "Battle/World/GameControllBase.h"
#include "Global/Scene/SceneInf.h"
#include "UI/Window.h"

class WndLoading;

class GameSceneBase : public View, public SceneInf {
  SCP_CLASS(GameSceneBase, View)

 public:
  /// Gives the running scene, or null.
  static GameSceneBase* current();

  // Entrances by name to what enterScene takes: where the next scene leads, and its map.
  static void setSceneInf(const Value& record) { nextScene().inf = SceneInf::from(record); }
  static void setSceneSeverData(const Value& sceneFile) { nextScene().map = sceneFile.tableOrNull(); }

  /// Starts play. The loading window calls it when it is full.
  void showBattleBeginAni();
  /// Takes a key. Arrow keys and WASD steer the soldier where there is a keyboard; the others go to
  /// PlayerController.
  void onKeyboardClicked(HXUIElement& sender, int message, int key);

  double m_nTimeStamp = 0;         // seconds of play
  bool m_bInitGameFinish = false;  // the map is there

 protected:
  /// Takes up what enterScene was given.
  GameSceneBase() : SceneInf(nextScene().inf), m_sceneFile(nextScene().map) {}

  /// Makes the scene's controller. Gives null when the mode has none.
  virtual Ref<GameControllBase> newController() = 0;
  /// Gives what shows the battle beside its map; null: nothing does.
  virtual BattleHud* battleHud() { return nullptr; }
  /// Gives the map; nil when there is none.
  virtual Value readSceneFile() const { return m_sceneFile; }
  /// Builds the controls.
  virtual void initUI() = 0;
  virtual std::string_view backgroundMusic() const = 0;
  /// Is called when everything is there and the loading window has gone.
  virtual void onStartOfPlay() {}
  /// Is called when the soldier stands on the map and the clock starts.
  virtual void onPlay() {}
  /// Tells whether the player is a tester, who gets the menu "conTestMenu".
  static bool isTester();
  void setProgressTo(double percent);

  void onOpen() override;
  void onClosed() override;

  Ref<GameControllBase> m_tGameCtrl;

 private:
  void onIntoTest();
  void onIntoSceneBattle();
  void onCloseTeach();
  void addPreLoadData();
  void doChkPreLoad();
  void onLoading();
  void buildWorld();
  void giveUp();
  void waitForEndLoading();
  void waitForRole();
  void scheduleUpdate(HXUIElement& root, double seconds);
  void steerByKeys() const;

  std::set<int> m_heldKeys;  // of this visit: a key let go while the next one loads is never heard of
  Ref<Table> m_sceneFile;
  Weak<WndLoading> m_tWndLoading;
  std::vector<std::string> m_tDelayPreAddImg;  // pictures whose turn comes after the map's
};
