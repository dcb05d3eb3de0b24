// The endless mode: wave after wave from the corners of one map, each against the clock. Whatever ends the
// run, it pays for the waves reached.
#include <algorithm>

#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Modes/BattleReport.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/CallEnemyTD.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "UI/Results/WndBattleResultCharType.h"

namespace {
constexpr int mostWaves = 21, corners = 4, bossPoint = 5, updatesPerMonster = 4;
constexpr double bannerSeconds = 1, countdownSeconds = 5;

class GameControllBattleTD : public GameControllBattleBase {
  SCP_CLASS(GameControllBattleTD, GameControllBattleBase)

 public:
  void update(double clock) override;
  void spriteDie(GameSprite& sprite) override;
  void addLootItemToPickList(int itemId, int itemNum, int wave) override {
    m_tPicked[wave][itemId] += itemNum;
  }
  void goToResultPanel(bool cleared, bool late) override;

 private:
  enum class Phase { Fight, Banner, Countdown };

  const Table& rows() const { return inf().m_tBattleData->get("m_tCallEnemyData").table(); }
  int waveCount() const { return std::min(rows().length(), mostWaves); }
  bool isServed() const { return m_nOrdinaryLeft == 0 && m_wave.tBoss.empty(); }
  bool isFinalWave() const { return m_nCurWave >= waveCount(); }

  void initSprites() override;
  void startWave();
  void serve();
  void fight(double clock);
  void supplyLastMonster() const;
  void exitBattleDo() override { goToResultPanel(false, false); }
  void showSettlement(Table& reply) override;

  int m_nCurWave = 0;
  Wave m_wave;  // what is left of it
  int m_nOrdinaryLeft = 0, m_nNextPoint = 1, m_nUpdates = 0;
  Phase m_phase = Phase::Countdown;
  double m_nPhaseEnd = 0;
  std::map<int, std::map<int, int>> m_tPicked;  // counts by wave and item
};

std::vector<int> templatesOf(std::vector<int> numbers) {
  std::erase_if(numbers, [](int id) { return id <= 0; });
  return numbers;
}

// ---- waves

void GameControllBattleTD::initSprites() {
  Super::initSprites();
  check(waveCount() > 0, "the endless mode has no waves");
}

void GameControllBattleTD::startWave() {
  const Table& row = rows()[++m_nCurWave].table();
  std::vector<int> ordinary = splitNumbers(row["sGroupTemplateId"]);  // its last digit: how many a corner
  m_nOrdinaryLeft = ordinary.empty() ? 0 : corners * (std::max(0, ordinary.back()) % 10);
  if (!ordinary.empty()) ordinary.pop_back();
  m_wave = {templatesOf(ordinary),
            templatesOf(splitNumbers(row["sBoss"])),
            row["nLevel"].integerOr(1),
            row["nNormalPro"].integerOr(0),
            row["nEliteProType"].integerOr(0),
            row["nFetureCount"].integerOr(0),
            parseFeatureSkills(row["sFeatureList"])};
  m_nNextPoint = 1;
  m_phase = Phase::Fight;
  world().loot.m_nCurWave = m_nCurWave;
  setTimeLimit(row["nWaveGapTime"].integerOr(0));
  hud().showObjective(LangMgr::format("BATTLE_WAVE", m_nCurWave, waveCount()), false);
}

/// The corners in turn, and after each round a boss. One that can't be made counts as served.
void GameControllBattleTD::serve() {
  const bool isBoss = !m_wave.tBoss.empty() && (m_nNextPoint == bossPoint || m_nOrdinaryLeft == 0);
  if (isBoss || m_nNextPoint == bossPoint) m_nNextPoint = isBoss ? bossPoint : 1;
  if (CallEnemyTD* point = CallEnemyTD::find(m_nNextPoint))
    point->conjureEnemy(m_wave, isBoss);
  else if (isBoss)
    m_wave.tBoss.erase(m_wave.tBoss.begin());
  m_nOrdinaryLeft -= !isBoss;
  m_nNextPoint = m_nNextPoint % bossPoint + 1;
}

void GameControllBattleTD::update(double clock) {
  Super::update(clock);
  if (m_bBattleEnd || m_bResultShowed) return;
  if (m_phase == Phase::Fight) return fight(clock);
  if (clock < m_nPhaseEnd) return;
  if (m_phase == Phase::Countdown) return startWave();
  m_phase = Phase::Countdown;
  m_nPhaseEnd = clock + countdownSeconds;
  hud().showCountdown(true);
  world().factory.releaseTDEnemy();
}

void GameControllBattleTD::fight(double clock) {
  if (!isServed() && ++m_nUpdates % updatesPerMonster == 0) serve();
  if (!isServed()) return;
  m_bIsLastMonster = isFinalWave() && m_nEnemyNum == 1;
  if (m_nEnemyNum > 0) return;
  if (isFinalWave()) {
    m_bToShowKoAni = true;  // also where no last monster was there to fall
    return;
  }
  m_phase = Phase::Banner;
  m_nPhaseEnd = clock + bannerSeconds;
  setTimeLimit({});
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::FIGHT_KO, false);
  hud().showKO({});
}

void GameControllBattleTD::spriteDie(GameSprite& sprite) {
  const int before = m_nEnemyNum;
  Super::spriteDie(sprite);
  if (before != 2 || m_nEnemyNum != 1 || !isServed()) return;
  m_bIsLastMonster = isFinalWave();
  if (!m_bIsLastMonster) supplyLastMonster();
}

/// He leaves what the soldier needs for the next wave.
void GameControllBattleTD::supplyLastMonster() const {
  for (const Actor* monster : world().sprites.getActiveMonsterList()) {
    if (monster->m_nState == ST_DEAD || monster->m_bExEnemy) continue;
    world().loot.lootMedikit(*monster);
    return world().loot.lootBulletBox(*monster);
  }
}

// ---- the end

void GameControllBattleTD::goToResultPanel(bool cleared, bool) {
  Super::goToResultPanel(cleared);
  BattleReport::ended(cleared);
  if (m_phase == Phase::Countdown) hud().showCountdown(false);
  const bool isWavePassed = cleared || (m_nCurWave > 0 && isServed() && m_nEnemyNum == 0);
  m_nCurWave = std::max(1, m_nCurWave);
  const Table* drops = world().battleData()["TDLootItemData"].tableOrNull();
  auto waves = list(), entries = list(), ids = list(), counts = list(), passed = list();
  for (int wave = 1; wave <= m_nCurWave; ++wave) {
    const int before = ids->length();
    if (drops) addExperience(drops->get(wave), *ids, *counts);
    addPicked(m_tPicked[wave], *ids, *counts);
    waves->append(wave);
    entries->append(ids->length() - before);
    passed->append(wave < m_nCurWave || isWavePassed);
  }
  sendSettlement(ProtocolDefine::TDDEKARON_FinishEndlessDekaron,
                 table({{"vnWaveCount", waves},
                        {"vnShopItemCount", entries},
                        {"vnShopItemIds", ids},
                        {"vnShopItemNums", counts},
                        {"vbIsPass", passed}}),
                 ProtocolDefine::TDDEKARON_FinishEndlessDekaronOk);
}

void GameControllBattleTD::showSettlement(Table& reply) {
  // With the reply's level and experience: the player's own have the gain already.
  const Ref<Table> result = BattleEntry::dataOf(reply);
  result->set("tFallItem", ProtocolProcessorBattleRelate::processMoreStronger(reply));
  ProtocolProcessorBattleRelate::setNumberLine(*result, "jishaboshu", m_nCurWave);
  WndBattleResultCharType::onOpenWnd(result, "TD");
}
}  // namespace

SCP_METHODS(GameControllBattleTD)
BATTLE_MODE(BT_MODE_TOWERDEFENSE, GameControllBattleTD)
