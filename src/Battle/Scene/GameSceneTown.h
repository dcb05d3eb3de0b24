// The town, where the player walks between battles, with its controls.
#pragma once

#include "Battle/Scene/GameSceneBase.h"

class OtherRole;

class GameSceneTown : public GameSceneBase {
  SCP_CLASS(GameSceneTown, GameSceneBase)

 public:
  /// Where the next visit leads.
  static void setSceneInf(const Value& record);
  /// The frame of the next visit, for GlobalFunc::replaceScene.
  static Ref<HXUIElement> createElement();
  /// The town that runs, or null.
  static GameSceneTown* getInstance();

  /// Opens the chapter map.
  static void createMap();
  /// The soldier walks to the NPC of a key such as "1_98", the town's id and the NPC's.
  void goToNpc(std::string_view key);
  /// The portal to the stages, or to other towns, opens when he arrives there, even if he never left it.
  void armPortal(bool toOtherTowns);
  /// He has come out of the portal to the stages.
  void placeAtPortal();
  /// Over the player beside whom he stands, if there is one; a tap on it opens that player's information.
  void showNearMarker(const OtherRole* near);
  /// Shows or hides the advertising banner.
  static void isShowIad(bool show);

  GameSceneTown();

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
