// A challenge of the limits mode: a stage that counts as won only when its objective is met, too.
#include "Battle/Modes/BattleReport.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/World.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/ProtocolDefine.h"
#include "Scenes/Modes/GameControllBattleNormal.h"
#include "UI/Results/WndBattleFailed.h"

namespace {
class GameControllBattleUltimate : public GameControllBattleNormal {
  SCP_CLASS(GameControllBattleUltimate, GameControllBattleNormal)

 public:
  void goToResultPanel(bool cleared, bool late) override;
  void showSettlement(Table& reply) override {
    m_bIsReached&& isChallengeWin() ? Super::showSettlement(reply) : WndBattleFailed::onOpenWnd();
  }

 private:
  void initSprites() override;
  void passPointStatisticsReach();
  void showObjective() const;
  std::string_view resultKind() const override { return "EXTREME"; }

  bool m_bIsReached = false;
};

void GameControllBattleUltimate::initSprites() {
  Super::initSprites();
  const Table& data = world().battleData();
  world().statistics.setUlimateStatictis(data["sFinishConditions"].textOr(""),
                                         data["nFinishNum"].integerOr(0),
                                         [this] { passPointStatisticsReach(); });
  showObjective();
}

void GameControllBattleUltimate::passPointStatisticsReach() {
  m_bIsReached = true;
  showObjective();
}

void GameControllBattleUltimate::showObjective() const {
  const Table& data = world().battleData();
  const Value& type = data["sFinishConditions"];
  const bool isCount = type != "killbyskill" && type != "killbygun";  // those name a skill, and a gun's slot
  hud().showObjective(data["sFinishRemark"].textOr("") + (isCount ? data["nFinishNum"].toText() : "") + "  " +
                          LangMgr::get(m_bIsReached ? "TEXT_STATE_FINISHED" : "TEXT_STATE_UNFINISHED"),
                      m_bIsReached);
}

void GameControllBattleUltimate::goToResultPanel(bool cleared, bool late) {
  GameControllBattleBase::goToResultPanel(cleared);
  const Ref<Table> fields = passFields(late);  // first: its look at the gun may meet the objective
  fields->set("nNumber", world().battleData()["nNumber"]);
  fields->set("bIsPass", cleared && m_bIsReached);
  BattleReport::ended(cleared && m_bIsReached);
  sendSettlement(ProtocolDefine::TDDEKARON_FinishUltimate, fields,
                 ProtocolDefine::TDDEKARON_FinishUltimateOk);
}
}  // namespace

SCP_METHODS(GameControllBattleUltimate)
BATTLE_MODE(BT_MODE_ULTIMATE, GameControllBattleUltimate)
