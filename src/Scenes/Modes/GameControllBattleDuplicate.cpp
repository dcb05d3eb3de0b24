// A devil, whom his finder's friends fight, too. The damage is submitted after so many hits, and the battle
// waits for a lost connection.
#include <algorithm>

#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/BossEntry.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "Scenes/Modes/GameControllBattleBoss.h"

class GameControllBattleDuplicate : public GameControllBattleBoss {
  SCP_CLASS(GameControllBattleDuplicate, GameControllBattleBoss)

  void init() override {
    Super::init();
    takeBattleTime();
    hitsInASubmission_ = GlobalData.m_tSysSetUp->get("nDevilSubmitNum").integerOr(0);
  }
  bool outlastsConnection() const override { return true; }

  void sendConsortiaHpToServer(double damage) override {
    Super::sendConsortiaHpToServer(damage);
    if (damage <= 0 || m_bBattleEnd || ++hits_ != hitsInASubmission_) return;
    hits_ = 0;
    submit(SUBMIT_TYPE_BATTLEING);
  }

  MessageId hurtReply() const override { return ProtocolDefine::DEVIL_SubmitDevilHurtOk; }

  void _sendAttackToServer(const Ref<Table>& fields) override {
    const bool isEnd = fields->get("nSubmitType") == SUBMIT_TYPE_BATTLEEND;
    if (!isEnd) fields->set("nHurt", saturated(unansweredHurt_ += fields->get("nHurt").number()));
    auto figures = list();
    for (const Ref<Table> texts = getBattleCheckInf(); const Value& text : texts->items())
      figures->append(text.toNumber().integerOr(0));
    fields->set("nPlayerDevilId", world().battleData()["nDevilId"].integerOr(0));
    fields->set("vnPlayerProperty", figures);
    const bool isUnheard = unanswered_++ >= GlobalData.m_tSysSetUp->get("nNetSubmitNum").integerOr(0);
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::DEVIL_SubmitDevilHurt, fields, false,
                                                    isUnheard && !isEnd);
  }

  /// The result tells only what the player has counted himself, so after the end any reply will do.
  void showSettlement(Table& reply) override {
    unansweredHurt_ = unanswered_ = 0;
    const bool isSettled = reply["nDevilStatus"] == STATUS_SETTLED;
    if (!isSettled && !m_bResultShowed) return correctBossHp(reply["nHp"]);
    const Ref<Table> result = BossEntry::devilResultTexts(reply);
    const double hurt = std::min(m_nAllBeAttackValue, world().battleData()["nHp"].numberOr(0));
    ProtocolProcessorBattleRelate::setNumberLine(*result, "shuchushanghai", saturated(hurt));
    showResultPanel(result, "PVPCROSS");  // lines alone: his reward is claimed in the town
    if (isSettled) _allMonsterDie();
  }

  int hitsInASubmission_ = 0, hits_ = 0;
  int unanswered_ = 0;         // submissions
  double unansweredHurt_ = 0;  // theirs, which the next one tells again
};

SCP_METHODS(GameControllBattleDuplicate)
BATTLE_MODE(BT_MODE_EVILGOD, GameControllBattleDuplicate)
