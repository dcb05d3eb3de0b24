// The town, where the player walks between battles, with its controls.
#pragma once

#include "Battle/World/TownScene.h"
#include "Scenes/GameSceneBase.h"

class OtherRole;

class GameSceneTown : public GameSceneBase, public TownScene {
  SCP_CLASS(GameSceneTown, GameSceneBase)

 public:
  /// Builds the frame of the next visit, for GlobalFunc::replaceScene.
  static Ref<HXUIElement> createElement();
  /// Gives the running town, or null.
  static GameSceneTown* getInstance();

  /// Opens the chapter map.
  static void createMap();
  int townId() const override { return m_nSceneId; }
  void goToNpc(std::string_view key) override;
  void armPortal(bool toOtherTowns) override;
  void placeAtPortal() override;
  void showTaskMarks() override;
  void shakeScreen(double seconds, double distance) override;

  /// Shows a marker over the other player beside whom the player stands, if there is one. A tap on it opens
  /// that player's information.
  void showNearMarker(const OtherRole* near);
  /// Shows or hides the advertising banner.
  static void isShowIad(bool show);

 private:
  Ref<GameControllBase> newController() override;
  void initUI() override;
  std::string_view backgroundMusic() const override { return GlobalDefine::tAudioDefine::BG_TOWN; }
  void onOpen() override;
  void onStartOfPlay() override;
  void onPlay() override;
  void onClosed() override;

  void queueFirstWindows();
  void queueTaskHints();
  void onDebugMap();
  void onIntoSceneTown();
  void showErrorLog();
  void ssssTEST();
  void appStoreAdProcess();
  void _OpenPersonalInfo();

  Weak<HXUIElement> m_elementRoleImg;
};
