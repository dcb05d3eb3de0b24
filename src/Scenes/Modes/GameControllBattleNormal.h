// A stage of the story: spawn points bring their monsters, and the last of them wins it. The elite stages,
// the limits, the mines and the bio-base are fought in the same way and settled in their own.
#pragma once

#include "Battle/Modes/GameControllBattleBase.h"

class GameControllBattleNormal : public GameControllBattleBase {
  SCP_CLASS(GameControllBattleNormal, GameControllBattleBase)

 public:
  void beginBattleProcess() override;
  void fightActionEnd() override;
  void update(double clock) override;
  void updateEnemyNum(int more) override;
  bool isFriendHelpExist() const override;
  void setIsCallFri(bool called) override { m_bIsCallFriend = called; }
  void goToResultPanel(bool cleared, bool late) override;
  void roleDisappearCallback() override;

 protected:
  void init() override;
  void initSprites() override;
  void battleWinProcess() override;
  void showTimeOutResult() override;
  /// Shows the result of a win. A defeat needs no reply.
  void showSettlement(Table& reply) override;

  /// Gives the kind of star window that shows the result, see WndBattleResultStarType.
  virtual std::string_view resultKind() const { return "NORMAL"; }
  /// Sends the win.
  virtual void requestPassPointInfo(bool late);
  /// Sends these fields as the win of a stage of the story or an elite one.
  void sendPassPoints(const Ref<Table>& fields);
  /// Gives what these modes' settlements have in common: nPointsId, nHp, nConsumeTime, the kills, what was
  /// picked up, the check array.
  Ref<Table> passFields(bool late) const;
  /// Gives the seconds that the battle took, at most the limit.
  int timeUsed(bool late) const;

 private:
  /// Tells whether this is a developer's map, of which the server knows nothing.
  bool isLocal() const { return inf().m_tBattleData->get("bNotDebug").truthy(); }
  void beginLesson();
  void releaseControls();

  bool m_bIsCallFriend = false;
  bool m_bAwaitsLesson = false;
  std::string_view m_sLesson;  // until it begins
};
