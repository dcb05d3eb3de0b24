// The dodge mode: barrels roll along four lanes, wave after wave. Those that are shot leave coins.
#include <algorithm>
#include <deque>

#include "Battle/Modes/BattleReport.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/CallEnemyTD.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/Util/Timer.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Results/WndBattleResultCharType.h"
#include "core/random.h"

namespace {
class GameControllBattleRoll : public GameControllBattleBase {
  SCP_CLASS(GameControllBattleRoll, GameControllBattleBase)

 public:
  void update(double clock) override;
  void addLootItemToPickList(int itemId, int itemNum, int wave) override;
  void goToResultPanel(bool cleared, bool late) override;

 private:
  struct RollWave {
    double nTime;                // after the wave before, at the latest
    std::map<int, int> barrels;  // templates by spawn point
  };

  void init() override { m_nOverTime = 0; }
  void initSprites() override;
  void addGroup(const Table& rows);
  void startWave(double clock);
  void battleWinProcess() override;
  void showSettlement(Table& reply) override { WndBattleResultCharType::onOpenWnd(&reply, "ROLL"); }

  std::deque<RollWave> m_tWaves;  // still to come, in their order
  int m_nWaveCount = 0;
  double m_nWaveStamp = 0;
};

void GameControllBattleRoll::initSprites() {
  Super::initSprites();
  for (const Value& group : world().battleData()["m_tCallEnemyData"].table().items()) addGroup(group.table());
  int barrels = 0;
  for (const RollWave& wave : m_tWaves) barrels += std::ssize(wave.barrels);
  hud().initTongCount(barrels);
  hud().setRollCoinCount(0);
}

/// Its waves come in any order; only the first of all keeps its place.
void GameControllBattleRoll::addGroup(const Table& rows) {
  const int firstFree = std::max<int>(1, m_tWaves.size());
  for (const Value& row : rows.items()) {
    RollWave wave{row["nTime"].numberOr(0), {}};
    for (int point = 0; const Value& barrel : row["tMonsterIdList"].table().items())
      if (++point; barrel != -1) wave.barrels[point] = barrel.integerOr(0);
    if (wave.barrels.empty()) continue;
    const int end = static_cast<int>(m_tWaves.size());
    m_tWaves.insert(m_tWaves.begin() + Random::whole(std::min(firstFree, end), end), std::move(wave));
  }
}

void GameControllBattleRoll::update(double clock) {
  Super::update(clock);
  if (m_bBattleEnd) return;
  hud().updateLeftTime(static_cast<int>(clock));
  if (m_tWaves.empty()) {
    if (m_nEnemyNum == 0) battleEnd(BT_END_BATTLE_WIN);
  } else if (m_nEnemyNum == 0 || clock - m_nWaveStamp >= m_tWaves.front().nTime) {
    startWave(clock);
  }
}

void GameControllBattleRoll::startWave(double clock) {
  for (auto [group, templateId] : m_tWaves.front().barrels)
    if (CallEnemyTD* point = CallEnemyTD::find(group); !point || !point->conjureEnemyRoll(templateId))
      hud().setLeftTongCount(-1);
  m_tWaves.pop_front();
  m_nWaveStamp = clock;
  ++m_nWaveCount;
}

/// Nothing but coins is picked up here.
void GameControllBattleRoll::addLootItemToPickList(int itemId, int itemNum, int wave) {
  Super::addLootItemToPickList(itemId, itemNum, wave);
  if (!m_bResultShowed) hud().setRollCoinCount(m_tPickUpItem[itemId]);
}

// ---- the end

void GameControllBattleRoll::battleWinProcess() {
  after(this, 2, [this] {  // the last coins are still on their way
    if (isRunning()) goToResultPanel(true, false);
  });
}

void GameControllBattleRoll::goToResultPanel(bool cleared, bool) {
  Super::goToResultPanel(cleared);
  BattleReport::ended(cleared);
  auto ids = list(), counts = list();
  addPicked(m_tPickUpItem, *ids, *counts);
  sendSettlement(ProtocolDefine::TDDEKARON_FinishDodgeDekaron,
                 table({{"nWaveCount", m_nWaveCount}, {"vnShopItemIds", ids}, {"vnShopItemNums", counts}}),
                 ProtocolDefine::TDDEKARON_FinishDodgeDekaronOk);
}
}  // namespace

SCP_METHODS(GameControllBattleRoll)
BATTLE_MODE(BT_MODE_ROLL, GameControllBattleRoll)
