// A pet: it keeps to its place beside its owner, over any wall, and in a battle attacks whom he aims at.
// Nothing hits it. Its owner's PetManager makes it.
#pragma once

#include "Battle/Guns/BarrageManager.h"
#include "Battle/Pets/PetSkillManager.h"
#include "Battle/Sprite/Actor.h"

class PetManager;

class Pet : public Actor {
  SCP_CLASS(Pet, Actor)

 public:
  enum Behavior { BEHAVIOR_WAIT = 1, BEHAVIOR_TRACE = 3, BEHAVIOR_ATTACK = 4 };
  static constexpr double m_nMaxAnger = 100;

  // ---- coming to be, and following: Pet.cpp
  Pet();
  void initAni() override;
  /// Makes it the pet of a PetInfo record. Its place lies at `offset` from its owner; slots count from 1.
  void initPetData(PetManager& manager, const Record& record, Point offset, int slot);
  bool updateLogic(double clock) override;
  void updateMove(double clock) override;
  void updateZOrder(double clock) override;
  void dead() override;
  Point getTargetPoint() const { return m_tOwner->m_position + m_offset; }
  bool isPlayers() const { return m_nCamp == CAMP_PET; }

  SpriteAction getActionId(int state, double faceAngle) override;
  void playAction() override;
  void handleActionOver() override;

  bool canBeAttack() const override { return false; }
  bool canUseSkill() const override { return false; }
  bool immuneControl() const override { return true; }
  void setHideSwitch(bool) override {}
  /// A pet gains all its speed by acceleration, so no state gives it any.
  double _getCurSpeedByState(int) const override { return 0; }

  // ---- fighting: PetCombat.cpp
  void addAnger(double more) override;
  // Its skills call these.
  void startSkill(const PetSkill& skill);
  void createBuff(const PetSkill& skill);

  Behavior m_nBehavior = BEHAVIOR_WAIT;
  double m_nAnger = 0;
  double m_nNaturalAngerRate = 1, m_nAttackAngerRate = 1;  // in a second; for an attack
  double m_nAttackInterval = 1;                            // seconds

 private:
  enum TraceStep { TRACE_STEP_NO_DEFINE = -1, TRACE_STEP_UP, TRACE_STEP_DOWN, TRACE_STEP_UNIFORM };

  void _setShowInf(const Record& record);
  void setBehavior(Behavior behavior);
  void updateTraceStep();
  void setTraceStep(TraceStep step);

  void initForBattle(const Record& record);
  void updateCombat(double clock);
  void attackIfReady(double clock);
  void attackkeyFrameCallBack(const Value& bone, const Value& event);
  void shoot(const PetSkill& skill, std::string_view event);

  PetManager* m_tPetManager = nullptr;  // its owner's
  Point m_offset;
  int m_nPetIndex = 1;
  TraceStep m_nTraceStep = TRACE_STEP_NO_DEFINE;
  bool m_bSetToTargetPos = false;  // it has arrived, and sticks to its place
  double m_nStartMoveStamp = 0, m_nZOrderStamp = -1;

  std::optional<PetSkillManager> m_tPetSkillManager;  // in a battle
  BarrageManager m_tBarrageManager;
  const PetSkill* m_tCurSkill = nullptr;
  double m_nFindTargetStamp = 0, m_nAddAngerStamp = 0;
};
