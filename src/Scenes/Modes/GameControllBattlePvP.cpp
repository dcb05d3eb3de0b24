#include "Scenes/Modes/GameControllBattlePvP.h"

#include <algorithm>

#include "Battle/Modes/BattleReport.h"
#include "Battle/Player/PvPPlayer.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Player/PlayerPictures.h"
#include "Records/Record.h"
#include "UI/Talk/WndTalking.h"
#include "core/random.h"
#include "platform/device/audio.h"

SCP_METHODS(GameControllBattlePvP)

double arenaCombatPress(double combat, double otherCombat, const Value& vnArenaRate) {
  // Gives the stronger side's extra hurt rate as a fraction, and 0 to the weaker or equal one.
  constexpr double ARENA_CRIT_RATE_ADD_MOD = 1.5;
  if (!vnArenaRate.isTable() || otherCombat <= 0 || combat <= otherCombat) return 0;
  // Entry 1 is a threshold in percent. With 105, a combat of 410000 against 400000 stays below
  // 420000 and gains nothing.
  if (combat <= otherCombat * vnArenaRate[1].numberOr(0) / 100) return 0;
  // Entry 2 caps the gain, also in percent. With 30, 440000 against 400000 gives 0.1 * 1.5 = 0.15;
  // 600000 would give 0.75 and gets 0.3.
  return std::min(vnArenaRate[2].numberOr(0) / 100,
                  (combat - otherCombat) / otherCombat * ARENA_CRIT_RATE_ADD_MOD);
}

void GameControllBattlePvP::init() {
  if (const int seconds = inf().m_tBattleData->get("nBattleTime").integerOr(0); seconds > 0)
    m_nOverTime = seconds;
  m_bCheckTimeOut = m_bIsLastMonster = true;
  m_nDelayShowKoFrame = 10;
}

void GameControllBattlePvP::initSprites() {
  Super::initSprites();
  // From here on the opponent is used without a null test.
  check(world().pvpRole, "the scene file has no place for the opponent");
  initCombatPress();
  initCameraPos();
}

void GameControllBattlePvP::initCombatPress() {
  constexpr double ARENA_RATE_LIMIT = 300000;
  const double own = ThePlayer::combat(), other = world().battleData()["nCompetitorCombat"].numberOr(0);
  // A soldier below the limit, or a first arena fight, leaves both rates untouched, however strong
  // the opponent is.
  if (own < ARENA_RATE_LIMIT || PvPPlayer::current()->m_bFirstArena) return;
  const Value& rates = GlobalData.m_tSysSetUp->get("vnArenaRate");
  // The two calls mirror each other, and at most one of them gives more than 0.
  world().role->m_nArenaCombatPressHurtRate = arenaCombatPress(own, other, rates);
  world().pvpRole->m_nArenaCombatPressHurtRate = arenaCombatPress(other, own, rates);
}

// ---- the opening

/// It shows both until the fight begins.
void GameControllBattlePvP::initCameraPos() {
  World& w = world();
  // Otherwise the soldier would draw the camera to himself. It is centred across the map instead:
  // a map 1000 wider than the design width gives x 500.
  w.role->m_bUpdateCamera = false;
  w.camera.setNextCameraPos({(w.map.getMapSize().w - Camera::DESIGN_WIDTH) / 2, 80});
  w.camera.update();
}

void GameControllBattlePvP::initFinish() {
  Super::initFinish();
  // He stays hidden until his entrance in showRoleAni().
  world().pvpRole->setVisible(false);
}

void GameControllBattlePvP::showRoleAni() {
  Super::showRoleAni();
  world().pvpRole->initAppearAni();
}

void GameControllBattlePvP::showBattleBeginAni() {
  constexpr int talks = 4;
  // One number picks both lines, so that the answer fits what was said.
  const std::string talk = std::to_string(Random::whole(1, talks));
  const RoleKit& opponent = PvPPlayer::current()->m_kit;
  GlobalData.m_tNPCTalkInfo = {"", opponent.name, PlayerProcess::getHalfBodyImg(opponent.isMan ? 0 : 1), nil};
  // The controls are hidden for the talk. talkingEnd() must run to bring them back and to let the
  // opening go on.
  GlobalFunc::getControlParentNode().setVisible(false);
  WndTalking::open(
      Talk{.lines = {{true, LangMgr::get("ARENA_TALK_PLAYER" + talk)},
                     {false, LangMgr::get("ARENA_TALK_OPPONENT" + talk)}},
           .ended = [done = callback<&GameControllBattlePvP::talkingEnd>(this)](bool) { done(); },
           .looks = Talk::Looks{Role::current()->m_kit.look, opponent.look}});
}

void GameControllBattlePvP::talkingEnd() {
  GlobalFunc::getControlParentNode().setVisible(true);
  GlobalData.m_tNPCTalkInfo.reset();
  Super::showBattleBeginAni();
}

void GameControllBattlePvP::fightActionEnd() {
  Super::fightActionEnd();
  world().role->m_bUpdateCamera = true;
  hud().updateBossHp(*world().pvpRole);
}

// ---- the fight

/// No duel drags on: again and again the soldier's defence halves and the opponent's attack doubles.
void GameControllBattlePvP::update(double clock) {
  constexpr double crazyTime = 20;
  Super::update(clock);
  if (m_bBattleEnd || clock - m_nCrazyStamp < crazyTime) return;
  // The next step is counted from this one. Defence 400 goes to 200 and then 100, while an attack
  // of 100 goes to 200 and then 400.
  m_nCrazyStamp = clock;
  Actor &soldier = *world().role, &opponent = *world().pvpRole;
  soldier.changePro(PRO_DEF, -soldier.getPro(PRO_DEF) / 2);
  // changePro() takes a difference, so adding the present attack doubles it.
  opponent.changePro(PRO_ATT, opponent.getPro(PRO_ATT));
}

void GameControllBattlePvP::spriteDie(GameSprite& sprite) {
  Super::spriteDie(sprite);
  // Only the opponent's fall is a win here; the soldier's own is left to Super.
  if (&sprite != world().pvpRole) return;
  world().role->m_tTarget = nullptr;
  battleEnd(BT_END_BATTLE_WIN);
}

// ---- the end

void GameControllBattlePvP::goToResultPanel(bool cleared, bool) {
  Super::goToResultPanel(cleared);
  BattleReport::ended(cleared);
  m_bPlayerWin = cleared;
  // After a defeat or a timeout he still stands, and would go on shooting behind the result.
  if (!world().pvpRole->isDying()) PvPPlayer::current()->ceaseFire();
  if (isRoleDie()) KScpAudio::pauseBackgroundMusic();
  const std::string own = playerRecord("PlayerInfoBase").get("PlayerId").toText(),
                    other = world().battleData()["nCompetitorId"].toText();
  // Whatever is not cleared, a timeout included, names the opponent as winner and the player as
  // loser.
  settle(table({{"vbyPlayerId", own},
                {"vbyWinnerId", cleared ? own : other},
                {"vbyLoserId", cleared ? other : own},
                {"vsPlayerProperty", getBattleCheckInf()}}));
}

// Leaving early counts as a defeat. It is settled first, while the world that goToResultPanel()
// reads is still there.
void GameControllBattlePvP::settleAndLeave() {
  goToResultPanel(false, false);
  roleDisappearCallback();
}
