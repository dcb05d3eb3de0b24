// What all battles have in common: the opening, the frame, the time limit, the knock-out and the four ways to
// end. A mode says when it is won or lost, settles with the server, and opens its result window.
#pragma once

#include <map>
#include <optional>

#include "Battle/Monsters/SpawnGroups.h"
#include "Battle/World/GameControllBase.h"
#include "core/registry.h"

class Actor;
struct AttInf;

class GameControllBattleBase : public GameControllBase {
  SCP_CLASS(GameControllBattleBase, GameControllBase)

 public:
  GameControllBattleBase();
  void initData(const Table& sceneFile, HXUIElement& mapContainer) override;
  void leaveScene() override;

  // ---- the opening: the soldier appears, a banner shows, the clock starts
  virtual void showRoleAni();
  /// Begins the battle once the soldier has appeared.
  virtual void beginBattleProcess() { showBattleBeginAni(); }
  virtual void showBattleBeginAni();
  /// Starts the clock of play when the opening banner has gone.
  void endOpening() { isOpening_ = false; }
  /// Shows the controls when the opening banner has gone.
  virtual void fightActionEnd();
  void hideCompassAndOper() override;

  // ---- the fight
  void update(double clock) override;
  void updateStill(double seconds) override;
  /// Tells whether the clock of play stands still: in a pause, while the server is awaited, before the fight
  /// begins and when the time is up.
  bool isPaused() const override { return isHeld() || isOpening_ || isTimeOut(); }
  void pause() override;
  void resume() override;
  void applicationWillResignActive() override;
  void shakeScreen(double seconds, double distance);
  /// Shows the boss warning, once in a battle. The last group spawns when it is over.
  void showBossWarnning();

  // ---- events and queries of sprites
  void addSpriteToMap(GameSprite& sprite) override;
  void spriteDie(GameSprite& sprite) override;
  /// Is called when an actor starts to die of a hit.
  virtual void spriteDieDo(const AttInf& hit, Actor& victim);
  /// Tells whether this sprite's death wins the battle.
  virtual bool isLastMonster(const GameSprite& sprite) const;
  /// Changes the number of monsters that are still to be killed.
  virtual void updateEnemyNum(int more);
  /// Takes a monster that could not be created off the count, so that the battle can be won.
  void writeEnemyOff();
  /// Counts a kill by the player.
  void addKillCount();
  int getKillCount() const { return killCount_; }
  /// Offers another gun when the one that the mode has handed out is empty.
  virtual void showChangeGunPanel() {}
  /// Records loot that the player has picked up. Honour has the id 0; `wave` is the endless mode's wave in
  /// which it dropped.
  virtual void addLootItemToPickList(int itemId, int itemNum, int wave);
  // These report damage in the modes in which many players fight one boss.
  virtual void setEveryAttackHurt(double /*damage*/) {}
  virtual void sendConsortiaHpToServer(double /*damage*/) {}

  // ---- spawn points
  SpawnGroups spawns;
  // Entrances to `spawns` by the names that the game has long had.
  void addCallEnemy(int groupId, const SpawnGroup& group) { spawns.add(groupId, group); }
  void updateCallEnemyIDList(int finishedGroupId) { spawns.finish(finishedGroupId); }
  std::optional<Point> getRandomEnemyPoint() const { return spawns.randomPlace(); }
  std::optional<Point> getNextMainEnemyPoint() const;

  // ---- the end
  /// Ends the battle. Only the first call counts.
  void battleEnd(BattleEndType type);
  void exitBattle() override;
  /// Ends the battle at once, for testers. A win collects all loot that would have dropped.
  void settleAtOnce(bool cleared, bool late = false);
  /// Settles with the server. `late`: a tester's win that shall miss the star for time.
  virtual void goToResultPanel(bool cleared, bool late = false);
  void takeSettlement(MessageId reply, Table& result) override;
  void onClickBackTownPro() override;
  /// Is called when the soldier's exit animation after a win has ended.
  virtual void roleDisappearCallback();
  bool isRoleDie() const { return m_nBattleEndType == BT_END_ROLE_DIE; }
  bool isTimeOut() const { return m_nBattleEndType == BT_END_TIME_OUT; }
  bool isChallengeWin() const { return m_nBattleEndType == BT_END_BATTLE_WIN; }
  bool isPlayerOut() const { return m_nBattleEndType == BT_END_PLAYER_OUT; }

  bool m_bBattleEnd = false;
  BattleEndType m_nBattleEndType = BT_END_BATTLE_WIN;
  double m_nCosumeTime = 0;      // seconds fought
  bool m_bResultShowed = false;  // the battle is settled, or being so

  int m_nEnemyNum = 0;        // monsters and opponents on the map, without the summoned
  int m_nAllEnemyCount = -1;  // still to be killed
  bool m_bIsLastMonster = false;
  bool m_bLastMonsterDieAni = false;
  bool m_bToShowKoAni = false;  // the soldier has died
  Weak<Actor> m_tRoleFriend;    // the friend, once he has been called

  int m_nGoldGroupID = 0;             // the spawn group that has the golden monster
  bool m_bUnConjure = false;          // all spawn points wait
  bool m_bIsShowBossWarnning = true;  // the boss warning is still to come
  bool m_bIsShowingWarn = false;

  /// What the player has picked up: counts by item id.
  std::map<int, int> m_tPickUpItem;

 protected:
  void initSprites() override;
  void initFinish() override;
  void updateOwn(double clock) override;

  virtual void battleWinProcess();
  virtual void battleFailedProcess(BattleEndType type);
  /// Shows the result when the time is up and the battle has stopped.
  virtual void showTimeOutResult() { goToResultPanel(false); }
  virtual void exitBattleDo();
  /// Sends the battle's settlement. That reply, and no other, then comes once to showSettlement. `answered`
  /// gets it in any case, even when the player has left.
  void sendSettlement(MessageId request, const Ref<Table>& fields, MessageId reply,
                      const Callback& answered = {});
  /// Opens the mode's result window with the server's reply.
  virtual void showSettlement(Table& /*result*/) {}
  /// Holds the battle for the server's sake, or lets it go on. The player's own pause stays as it is.
  void setWaitsForServer(bool waits);
  virtual void onBossWarnningEnd();
  virtual void showKO();
  void clearBeforeGoToResultPanel();
  /// Gives the 16 figures by which the server checks a settlement, as texts.
  Ref<Table> getBattleCheckInf() const;
  // These add to a settlement's lists of items.
  /// Adds what was picked up, but no more gold than the rows of loot have.
  static void addPicked(const std::map<int, int>& picked, Table& ids, Table& counts, const Value& loot = nil);
  /// Adds the experience among the rows of loot, which never drops on the map.
  static void addExperience(const Value& loot, Table& ids, Table& counts);
  void passPointFailedSendToServer() const;
  /// Sets the time limit in seconds from now. Without a value the clock stops.
  void setTimeLimit(std::optional<int> seconds);
  void setControlsVisible(bool visible);

  bool m_bCheckTimeOut = false;  // m_nOverTime counts, and shows
  bool m_bIsShowGuideArrow = false;
  bool m_bKOCallBack = false;  // the knock-out is over
  int m_nDelayShowKoFrame = 5;

 private:
  void initGoldEnemyGroupID();
  void roleFaceToEnemy();
  void updateTimeOut(double clock);
  void expireKillCount(double clock);
  void playMonsterBellow(double clock);
  void monsterGuideArrowLogic();
  void delayShowKoProcess();
  void showKoEnd();
  void battleEndProcess();
  void onFightBannerEnd();
  /// Tells whether the whole screen stands still, and not just the clock.
  bool isHeld() const { return isPausedByPlayer_ || waitsForServer_; }
  void applyHold();

  bool isPausedByPlayer_ = false, waitsForServer_ = false;
  bool isOpening_ = true;  // until the banner has gone
  std::optional<MessageId> awaitedReply_;
  int killCount_ = 0;
  double m_nLastKillCountStamp = 0;
  int m_nFrameCounter = 0;
  int m_nOldBellowTime = 0, m_nIntervalRandom = 2;
  bool m_bCountdown = false;
  int m_nDealyKo = 0;
};

/// Registers a controller class for a mode. Write it in the class's source file, once for each mode.
#define BATTLE_MODE(mode, Class)                \
  ON_LOAD(Factory<GameControllBattleBase>::add( \
              std::to_string(mode), []() -> Ref<GameControllBattleBase> { return make<Class>(); });)
