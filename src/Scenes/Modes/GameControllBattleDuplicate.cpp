// A devil, whom his finder's friends fight, too. The damage is submitted after so many hits, and the battle
// waits for a lost connection.
#include <algorithm>

#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/SocketConnect.h"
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
  void connectStatusCallBack(bool connected) override {
    if (!connected) wasLost_ = true;
    Super::connectStatusCallBack(connected);
  }

  void sendConsortiaHpToServer(double damage) override {
    Super::sendConsortiaHpToServer(damage);
    if (damage <= 0 || m_bBattleEnd || ++hits_ != hitsInASubmission_) return;
    hits_ = 0;
    submit(SUBMIT_TYPE_BATTLEING);
  }

  MessageId hurtReply() const override { return ProtocolDefine::DEVIL_SubmitDevilHurtOk; }

  void _sendAttackToServer(const Ref<Table>& fields) override {
    const bool isEnd = fields->get("nSubmitType") == SUBMIT_TYPE_BATTLEEND;
    if (!isEnd) tellLostHurt(*fields);
    auto figures = list();
    for (const Ref<Table> texts = getBattleCheckInf(); const Value& text : texts->items())
      figures->append(text.toNumber().integerOr(0));
    fields->set("nPlayerDevilId", world().battleData()["nDevilId"].integerOr(0));
    fields->set("vnPlayerProperty", figures);
    const bool isUnheard = unanswered_++ >= GlobalData.m_tSysSetUp->get("nNetSubmitNum").integerOr(0);
    ProtocolProcessorCommon::sendRequest(
        {.message = ProtocolDefine::DEVIL_SubmitDevilHurt,
         .fields = fields,
         .showLoading = false,
         .noReconnect = isUnheard && !isEnd,
         .answered = isEnd ? callback(this, [this](const Table& reply) { showResult(reply); }) : Callback()});
  }

  /// Nobody knows which of the submissions that were unanswered when the connection went have arrived. The
  /// next one tells their damage again, and the whole, by which the server sees what it has counted.
  void tellLostHurt(Table& fields) {
    unansweredHurt_ += fields["nHurt"].number();
    if (!wasLost_) return;
    fields.set("nHurt", saturated(unansweredHurt_));
    fields.set("nTotalHurt", saturated(m_nAllBeAttackValue));
    wasLost_ = SocketConnect::_getConnectStatus() != GlobalDefine::ConnectStatus::CONNECTED;
  }

  /// After the end replies to earlier submissions may still come, which don't know of it.
  void showSettlement(Table& reply) override {
    unansweredHurt_ = unanswered_ = 0;
    if (reply["nDevilStatus"] == STATUS_SETTLED) {
      showResult(reply);
      _allMonsterDie();
    } else if (!m_bResultShowed) {
      correctBossHp(reply["nHp"]);
    }
  }

  void showResult(const Table& reply) {
    if (!hasWorld()) return;  // the player has left
    const Ref<Table> result = BossEntry::devilResultTexts(reply);
    const double hurt = std::min(m_nAllBeAttackValue, world().battleData()["nHp"].numberOr(0));
    ProtocolProcessorBattleRelate::setNumberLine(*result, "shuchushanghai", saturated(hurt));
    showResultPanel(result, "PVPCROSS");  // lines alone: his reward is claimed in the town
  }

  int hitsInASubmission_ = 0, hits_ = 0;
  int unanswered_ = 0;         // submissions
  double unansweredHurt_ = 0;  // theirs
  bool wasLost_ = false;       // the connection, and no submission has told the whole since
};

SCP_METHODS(GameControllBattleDuplicate)
BATTLE_MODE(BT_MODE_EVILGOD, GameControllBattleDuplicate)
