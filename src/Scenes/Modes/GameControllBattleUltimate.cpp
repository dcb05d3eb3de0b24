// A challenge of the limits mode: a stage that counts as won only when its objective is met, too.
#include "Battle/Modes/BattleReport.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/ProtocolDefine.h"
#include "Scenes/Modes/GameControllBattleNormal.h"
#include "UI/Results/WndBattleFailed.h"
#include "core/whole.h"

namespace {
class GameControllBattleUltimate : public GameControllBattleNormal {
  SCP_CLASS(GameControllBattleUltimate, GameControllBattleNormal)

 public:
  void goToResultPanel(bool cleared, bool late) override;
  void showSettlement(Table& reply) override;

 private:
  void initSprites() override;
  void update(double clock) override;
  void passPointStatisticsReach();
  std::string progress() const;
  void showObjective();
  std::string_view resultKind() const override { return "EXTREME"; }

  bool m_bIsReached = false;
  std::string shownObjective_;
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

void GameControllBattleUltimate::update(double clock) {
  const bool wasOver = m_bBattleEnd;
  Super::update(clock);
  if (!wasOver) showObjective();
}

/// The objective's count, and how far the player is. Those that name a skill or a gun's slot have none.
std::string GameControllBattleUltimate::progress() const {
  const Table& data = world().battleData();
  const PassPointStatistics& counted = world().statistics;
  const Value& type = data["sFinishConditions"];
  if (type == "killbyskill" || type == "killbygun") return "";
  const Actor& role = *world().role;
  const int now = type == "behit"        ? counted.m_nBeHitNum
                  : type == "doublekill" ? counted.m_nMaxDoubleKill
                  : type == "lifepercent"
                      ? std::min(100, wholeOf(100 * role.getPro(PRO_HP) / role.getOriPro(PRO_HP)))
                      : static_cast<int>(world().clock);
  return data["nFinishNum"].toText() + LangMgr::format("TEXT_STATE_SOFAR", now);
}

void GameControllBattleUltimate::showObjective() {
  const std::string text = world().battleData()["sFinishRemark"].textOr("") + progress() + "  " +
                           LangMgr::get(m_bIsReached ? "TEXT_STATE_FINISHED" : "TEXT_STATE_UNFINISHED");
  if (text != std::exchange(shownObjective_, text)) hud().showObjective(text, m_bIsReached);
}

/// Who has beaten all monsters hears which objective he has missed.
void GameControllBattleUltimate::showSettlement(Table& reply) {
  if (!isChallengeWin()) return WndBattleFailed::onOpenWnd();
  if (m_bIsReached) return Super::showSettlement(reply);
  hud().showObjective("", false);  // it would shine through beside the window's words
  WndBattleFailed::onOpenWnd(shownObjective_);
}

void GameControllBattleUltimate::goToResultPanel(bool cleared, bool late) {
  // NOLINTNEXTLINE(bugprone-parent-virtual-call): it settles unlike a stage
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
