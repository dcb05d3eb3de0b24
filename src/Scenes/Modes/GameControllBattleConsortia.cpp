// The boss of a guild.
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "Scenes/Modes/GameControllBattleBoss.h"

class GameControllBattleConsortia : public GameControllBattleBoss {
  SCP_CLASS(GameControllBattleConsortia, GameControllBattleBoss)

  MessageId hurtReply() const override { return ProtocolDefine::CONSORTIA_SubmitBossHurtOk; }

  void _sendAttackToServer(const Ref<Table>& fields) override {
    const Table& data = world().battleData();
    fields->set("nConsortiaBossId", data["nConsortiaBossId"].integerOr(0));
    fields->set("sBossId", data["nBossId"].toText());
    fields->set("nBossQuality", data["nBossQuality"].integerOr(0));
    fields->set("bSingleSubmit", m_nSubmitTime <= 0);
    fields->set("vsPlayerProperty", getBattleCheckInf());
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::CONSORTIA_SubmitBossHurt, fields, false,
                                                    true);
  }

  void showSettlement(Table& reply) override {
    if (reply["nBossStatus"] != STATUS_SETTLED) return correctBossHp(reply["nHp"]);
    const auto result = table({{"nGoldBonus", reply["nGold"]}});
    ProtocolProcessorBattleRelate::setNumberLine(*result, "shuchushanghai", reply["nHurt"]);
    showResultPanel(result);
    if (!isRoleDie()) _allMonsterDie();
  }
};

SCP_METHODS(GameControllBattleConsortia)
BATTLE_MODE(BT_MODE_CONSORTIA, GameControllBattleConsortia)
