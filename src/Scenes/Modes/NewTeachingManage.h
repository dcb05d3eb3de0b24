// The script of a new player's first battle. A step does its part, at once or after a while, and says what
// ends it: a condition, or else the end of what it has put on the screen, which calls setNextStep. All of it
// runs on the clock of play, so nothing happens in a pause. The town goes on:
// UI/Teach/CellTownIntroduction.h.
#pragma once

#include <functional>
#include <optional>

#include "platform/ui/units.h"

class GameControllBattleNew;

class NewTeachingManage {
 public:
  explicit NewTeachingManage(GameControllBattleNew& battle) : battle_(battle) {}

  void update();
  /// Begins the next step in the next frame of play.
  void setNextStep() { m_bExecute = true; }

  /// The running step, 1 to 28.
  int m_nStep = 0;
  /// Where the player is to go while no monster is about.
  std::optional<Point> m_goal;

 private:
  struct Step;
  static const Step steps[];

  void stepRoleAppear();
  void stepRoleTalking_Stroll();
  void stepRoleTalking_Radar();
  void stepTeachingStart();
  void stepCompassAppear();
  void stepCheckRoleInRect();
  void stepRoleInLocationToCallEnemy();
  void stepRoleTalking_TryMyAbility();
  void stepActionFight();
  void stepCellEnemy();
  void stepSkillMissile();
  void stepMissileTeaching();
  void stepLightDoorDestroy();
  void stepPetTalkSomething();
  void stepShowPet();
  void stepKillHitbackMonster();
  void stepLighthouseFallDown();
  void stepCheckBossCome();
  void stepShowWarnning();
  void stepBossComeToStage();
  void stepRoleStartVsBoss();
  void stepCameraZoomOut();
  void stepCameraForRoleSmooth();
  void stepShakeRoleTalk();
  void stepFighterBomb();

  using Work = std::function<void()>;
  using Condition = std::function<bool()>;
  /// Does the work once the condition holds. A step waits for one thing at a time; the work may wait again.
  void when(Condition holds, Work work);
  void after(double seconds, Work work);
  /// Ends the step once the condition holds, with this last work.
  void until(Condition holds, Work last = {});
  void untilSpawned(int group);

  GameControllBattleNew& battle_;
  bool m_bExecute = true;
  Condition awaited_;
  Work then_;
  double m_nZoomOutScale = 1;
};
