// A new player's first battle. Its script is Tutorial/NewTeachingManage; this is the stage on which it plays.
#pragma once

#include "Battle/Modes/GameControllBattleBase.h"
#include "Scenes/Modes/NewTeachingManage.h"

class GameControllBattleNew : public GameControllBattleBase {
  SCP_CLASS(GameControllBattleNew, GameControllBattleBase)

 public:
  /// Gives the running first battle; null when another one runs.
  static GameControllBattleNew* current();

  void showRoleAni() override { endOpening(); }
  bool isPaused() const override;
  void showBattleBeginAni() override { m_script.setNextStep(); }
  void fightActionEnd() override { m_script.setNextStep(); }
  void endLesson() override { m_script.setNextStep(); }
  void update(double clock) override;
  void spriteDie(GameSprite& sprite) override;
  void goToResultPanel(bool cleared, bool late) override;
  void roleDisappearCallback() override;

  /// Gives the place to which the arrow on the screen points, if it shows.
  std::optional<Point> guideTarget() const;

  // ---- for the script. The end of each of these is the end of its step.
  /// These show words of the soldier and his pet. The battle waits for the first two; a cry goes by itself.
  void soldierSays(std::string_view text);
  void petSays(std::string_view text);
  void soldierCries(std::string_view text, double seconds);
  void announceLessons();
  void showFightBanner() { Super::showBattleBeginAni(); }
  void teachWalking();

  // These point at a button. The battle waits until the player has used it; the step goes on.
  void teachShooting();
  void teachSkill();

  /// Makes the soldier stand and hold his fire.
  void holdSoldier();
  /// Gives the player the controls and the camera, or takes them.
  void canControl(bool can);
  /// Kills the zombies of a group with the pet's skill.
  void killHitbackPet(int group);
  /// These tell whether the soldier is where the lighthouse may fall, and where the boss shall come.
  bool checkLighthouseCanFallDown() const;
  bool checkBossShow() const;
  /// These show the energy around the dying boss, and blow him up.
  void showLightPower();
  void fighterBombProcess();

  NewTeachingManage m_script{*this};

 private:
  void init() override;
  void initSprites() override;
  void initFinish() override;
  void battleWinProcess() override { goToResultPanel(true, false); }
  /// Pauses the battle. The function that it gives lets it go on, with the next step.
  std::function<void()> holdForTalk();

  bool isTalking_ = false;  // and waits for the end of it
  Ref<HXUIElement> energyRing_;
};
