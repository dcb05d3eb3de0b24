// One of a town's people. He stands still and offers a talk to whoever comes near.
#pragma once

#include "Battle/Player/NamePlate.h"
#include "Battle/Sprite/GameSprite.h"

class NPC : public GameSprite {
  SCP_CLASS(NPC, GameSprite)

 public:
  /// The state of his gesture.
  static constexpr int SMALL_ACTION = 100;
  enum class TaskMark { none, canAccept, canHandIn };

  void initAfterAddToMap() override;
  void initExtendParams(const Table& params) override;
  bool updateLogic(double clock) override;
  SpriteAction getActionId(int state, double) override { return {state == SMALL_ACTION}; }
  void playAction() override;
  void handleActionOver() override { setState(ST_STAND); }

  /// Gives the name by which tasks know the people of all towns: "3_15".
  const std::string& key() const { return key_; }
  void showTaskMark(TaskMark mark);

 private:
  void arrive();
  void offerTalk();
  void leave();

  std::string key_;
  Value m_tNpcTalk;
  bool isPlayerNear_ = false;
  NamePlate name_;
  Ref<HXArmature> m_armtureLight, taskMark_;
};
