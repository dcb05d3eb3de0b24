// The boss of the war in which all guilds of a server take part.
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Scenes/Modes/GameControllBattleBoss.h"

class GameControllBattleWarBoss : public GameControllBattleBoss {
  SCP_CLASS(GameControllBattleWarBoss, GameControllBattleBoss)

  MessageId hurtReply() const override { return ProtocolDefine::WARBOSS_SubmitWarBossHurtOk; }

  void _sendAttackToServer(const Ref<Table>& fields) override {
    fields->set("nBossId", world().battleData()["nBossId"].integerOr(0));
    fields->set("vsPlayerProperty", getBattleCheckInf());
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::WARBOSS_SubmitWarBossHurt, fields, false);
  }

  void showSettlement(Table& reply) override {
    reply["nBossStatus"] == STATUS_SETTLED ? showResultPanel(&reply) : correctBossHp(reply["nHp"]);
  }
};

SCP_METHODS(GameControllBattleWarBoss)
BATTLE_MODE(BT_MODE_CONSORTI_WARBOSS, GameControllBattleWarBoss)
