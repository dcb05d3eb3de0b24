// A boss whom many players wear down: the server holds its life. The damage is submitted now and then and
// once at the end, and only the server's word that all is settled opens the result.
#pragma once

#include "Global/View/Tips.h"
#include "Scenes/Modes/GameControllBattleOneBoss.h"

class GameControllBattleBoss : public GameControllBattleOneBoss {
  SCP_CLASS(GameControllBattleBoss, GameControllBattleOneBoss)

 public:
  enum SubmitType { SUBMIT_TYPE_BATTLEING = 1, SUBMIT_TYPE_BATTLEEND };
  /// The status of a reply after which the battle is over.
  static constexpr int STATUS_SETTLED = 2;

  void update(double clock) override;
  void fightActionEnd() override;
  void leaveScene() override;
  void setEveryAttackHurt(double damage) override { m_nEveryAttackHurt = damage; }
  void sendConsortiaHpToServer(double damage) override;
  void goToResultPanel(bool cleared, bool late) override;
  /// Takes the reply to a submission, which comes at any time of the fight, also unasked.
  void takeSettlement(MessageId reply, Table& result) override;
  void sendProtocolFailedProcess() override;
  void dealErrorProtocol(std::string_view cause) override;

 protected:
  void init() override;
  void initSprites() override;
  int choosePoint(int count) const override;
  void battleFailedProcess(BattleEndType) override { goToResultPanel(false, false); }

  /// Tells whether the battle waits for a lost connection. Otherwise that ends it.
  virtual bool outlastsConnection() const { return false; }
  /// Gives the id of the reply to the mode's submissions.
  virtual MessageId hurtReply() const = 0;
  /// Adds the mode's own fields to nHurt, nSubmitType and nTotalHurt, and sends them.
  virtual void _sendAttackToServer(const Ref<Table>& fields) = 0;
  void submit(SubmitType type);
  /// Cuts a sum of damage to what a number of a message can hold.
  static int saturated(double damage);

  // These carry out what replies say.
  /// Corrects the boss's life by what the server had left of it when the last submission came.
  void correctBossHp(const Value& left);
  /// Ends the battle, if it still goes on.
  void showResultPanel(const Ref<Table>& data, std::string_view windowType = "CONSORTIA");
  void _allMonsterDie();

  double m_nConBossBeAttackHp = 0;  // dealt since the last submission
  double m_nAllBeAttackValue = 0;
  double m_nSubmitTime = 0;  // seconds between submissions; 0: only at the end

 private:
  void leaveAfterMessage(Tips::Kind kind, std::string_view text, bool locked);

  double m_nEveryAttackHurt = 0;  // of the last hit
  double m_tTempStampForSubmit = 1;
  bool settled_ = false, isLost_ = false;
};
