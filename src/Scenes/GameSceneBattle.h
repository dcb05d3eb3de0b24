// The scene of every battle: it picks the mode's controller and hands it the HUD. Its layout makes it.
#pragma once

#include "Scenes/GameSceneBase.h"

class CellBattleScreen;
class GameControllBattleBase;

class GameSceneBattle : public GameSceneBase {
  SCP_CLASS(GameSceneBattle, GameSceneBase)

 public:
  GameSceneBattle();
  ~GameSceneBattle() override;

 private:
  Ref<GameControllBase> newController() override;
  BattleHud* battleHud() override;
  Value readSceneFile() const override;
  void initUI() override;
  std::string_view backgroundMusic() const override;
  void onOpen() override;
  void onPlay() override;
  void onClosed() override;
  GameControllBattleBase& battle() const;

  // For testers.
  void onQuickSucc() { askToSettle("TESTER_ASKTHREESTARS", true, false); }
  void onQuickSuccLater() { askToSettle("TESTER_ASKTWOSTARS", true, true); }
  void onQuickFail() { askToSettle("TESTER_ASKDEFEAT", false, false); }
  /// Settles the battle at once, if the tester agrees to the question with that key.
  void askToSettle(std::string_view question, bool cleared, bool late);
  void onShowDebugMsg();
  /// Shows the soldier's attack, and keeps it up to date.
  void showRoleBattleInf();

  Ref<CellBattleScreen> m_screen;
};
