// The guards of a mine. The server may put other monsters at its spawn points, and hears of every end.
#include "Battle/Modes/BattleReport.h"
#include "Battle/Monsters/CallEnemy.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Protocol/ProtocolDefine.h"
#include "Scenes/Modes/GameControllBattleNormal.h"
#include "UI/Results/WndBattleFailed.h"

namespace {
// Settles each end, won or lost, in goToResultPanel(), and on the way there swaps in the monsters
// that the battle data names.
class GameControllBattleMinePvE : public GameControllBattleNormal {
  SCP_CLASS(GameControllBattleMinePvE, GameControllBattleNormal)

 public:
  void goToResultPanel(bool cleared, bool late) override;
  /// A defeat has had its window already.
  void showSettlement(Table& reply) override {
    if (m_bIsCleared) Super::showSettlement(reply);
  }

 private:
  void initSprites() override;
  int _resetCallEnemyData();
  std::string_view resultKind() const override { return "ELITE"; }
  void showTimeOutResult() override { goToResultPanel(false, false); }
  void exitBattleDo() override;

  // goToResultPanel() sets it before the settlement goes out, and showSettlement() reads it when
  // the reply comes.
  bool m_bIsCleared = false;
};

void GameControllBattleMinePvE::initSprites() {
  const int monsters = _resetCallEnemyData();
  Super::initSprites();
  // Set after Super, which derives m_bIsLastMonster from its own count. With 1 monster left to
  // come, the first is already the last.
  m_nAllEnemyCount = monsters;
  m_bIsLastMonster = monsters == 1;
}

/// Gives how many monsters the spawn points have now.
int GameControllBattleMinePvE::_resetCallEnemyData() {
  // Without this table the span below is empty: the points keep their own monsters and are still
  // counted.
  const Table* rows = world().battleData()["tResetCallEnemyData"].tableOrNull();
  int monsters = 0;
  world().sprites.forEach<CallEnemy>([&](CallEnemy& point) {
    for (const Value& row : rows ? rows->items() : std::span<const Value>())
      if (row["groupId"].toNumber() == point.groupID) point.resetCallEnemyData(row.table());
    monsters += point.m_nAllEnemyCount;
  });
  return monsters;
}

// Normal's version would send a win as a stage's and a defeat by another way, so its parent is
// called directly.
void GameControllBattleMinePvE::goToResultPanel(bool cleared, bool late) {
  // NOLINTNEXTLINE(bugprone-parent-virtual-call): it settles unlike a stage
  GameControllBattleBase::goToResultPanel(cleared);
  BattleReport::ended(cleared);
  m_bIsCleared = cleared;
  const Ref<Table> fields = passFields(late);
  // After a timeout or an exit he may still have health, and passFields() has read it. A defeat
  // goes out with 0.
  if (!cleared) fields->set("nHp", 0);
  for (auto picked : {"vnItemId", "vnItemNum"}) fields->set(picked, list());
  sendSettlement(ProtocolDefine::TREASURE_PassMine, fields, ProtocolDefine::TREASURE_PassMineOk);
  if (!cleared && !isPlayerOut()) WndBattleFailed::onOpenWnd();
}

// Leaving counts as a defeat, settled before Super takes the battle down.
void GameControllBattleMinePvE::exitBattleDo() {
  goToResultPanel(false, false);
  Super::exitBattleDo();
}
}  // namespace

SCP_METHODS(GameControllBattleMinePvE)
BATTLE_MODE(BT_MODE_MINE_PVE, GameControllBattleMinePvE)
