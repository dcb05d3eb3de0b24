// Pauses, lost connections and stray replies around the end of a battle, against the practice server.
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Util/Modules.h"
#include "Protocol/Stages/MapProcess.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Common/WndShowTip.h"
#include "platform/device/audio.h"
#include "tests/support/errors.h"
#include "tests/support/fight.h"
#include "tests/support/server.h"

namespace {
using namespace ProtocolDefine;
using namespace Outcomes;

constexpr int level = 30;
constexpr MessageId settlementReplies[] = {POINTS_PassPointsOk,
                                           POINTS_PassBiochemistryPointsOk,
                                           TDDEKARON_FinishEndlessDekaronOk,
                                           TDDEKARON_FinishDodgeDekaronOk,
                                           TDDEKARON_FinishUltimateOk,
                                           TREASURE_PassMineOk,
                                           TREASURE_FightMineOverOk,
                                           TREASURE_PlunderStarOverOk,
                                           ARENA_GameOverOk,
                                           ARENA_ChallengeGameOverOk,
                                           WARBOSS_FinishWarBossSubOk,
                                           WARBOSS_FightHoldOverOk};

// Hands a reply straight to the client's dispatcher, as if the server had sent it, without a
// request before it.
void push(MessageId reply, Fields fields = {}) {
  ProtocolProcessorCommon::dispatch(reply, serverRecord(reply, fields));
}

/// Frame by frame, up to the battle's controller, which has no world yet.
void startLoading(Fight& play, const std::string& mode) {
  Modules::call("Enter:" + mode);
  // Small steps catch the moment at which the battle is entered but its world is not ready, and
  // the wait ends after 300 frames, or 12 seconds.
  for (int frames = 0; frames < 300 && !GlobalFunc::isInBattle(); ++frames) play.run(0.04);
  ASSERT_TRUE(GlobalFunc::isInBattle());
}

TEST(Interruptions, APauseBeforeTheResultGivesWayToIt) {
  Fight play(level);
  ASSERT_TRUE(play.enter("mine"));
  // Opens a gap of two seconds between the shown end of the battle and the server's result, in
  // which the pause window can be opened.
  play.server.setDelay(2);
  play.end(End::Won);
  ASSERT_TRUE(play.runUntil([] { return world().battle->m_bResultShowed; }, 10));
  // Keeps the pop-up open until something closes it, so that it is the arriving result that does
  // so. It is switched back on for the way to the town.
  PopUp::unattended = false;
  WndBattlePause::openWnd();
  ASSERT_EQ(play.awaitResult(), stars);
  EXPECT_FALSE(WndBattlePause::isExist());
  PopUp::unattended = true;
  EXPECT_TRUE(play.backToTown());
}

TEST(Interruptions, SoundsThatAreSwitchedOffInThePauseGoOnWithTheBattle) {
  Fight play;
  ASSERT_TRUE(play.enterStage(1001));
  KScpAudio::playBackgroundMusic("march.mp3", true);
  KScpAudio::playEffect("engine.mp3", true);
  const auto isHeard = [] {
    return std::pair(KScpAudio::currentMusic() == "march.mp3", KScpAudio::loopingEffects().size() == 1);
  };
  WndBattlePause::openWnd();
  EXPECT_EQ(isHeard(), std::pair(false, false));
  // The first round switches both off inside the pause and then leaves it: nothing may be heard.
  // The second switches them on in the running battle, and the same music and looping effect must
  // come back without being started again.
  for (const bool on : {false, true}) {
    AudioMgr::setMusicOpen(on);
    AudioMgr::setEffectOpen(on);
    if (!on) WndBattlePause::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
    EXPECT_EQ(isHeard(), std::pair(on, on));
  }
}

TEST(Interruptions, AVictoryCountsThatIsAnsweredInTheTown) {
  Fight play;
  ASSERT_TRUE(play.enterStage(1001));
  play.end(End::Won);
  // The answer takes longer than the player needs to quit, so he is in the town before his victory
  // is confirmed.
  play.server.setDelay(7);
  ASSERT_TRUE(play.runUntil([] { return world().battle->m_bResultShowed; }, 10));
  play.end(End::Quit);
  ASSERT_EQ(play.awaitResult(), town);
  // Compared with true because the field may be missing before the stage is cleared.
  EXPECT_NE(MapProcess::getPoint(1, 1001)->get("IsClearance"), true);
  play.server.setDelay(0);
  play.run(15);
  EXPECT_EQ(MapProcess::getPoint(1, 1001)->get("IsClearance"), true);
  // The victory also opens the next stage, 1002 after 1001.
  EXPECT_EQ(playerRecord("MapSectionData").get("MapCurPoint"), 1002);
}

class StrayReplies : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(Interruptions, StrayReplies,
                         testing::Values("elite", "arena", "guildboss", "warboss"),
                         [](const auto& info) { return info.param; });

TEST_P(StrayReplies, NeitherEndNorHarmTheBattle) {
  Fight play(level);
  startLoading(play, GetParam());
  // Sent while the battle is still loading, when a handler that reaches for the world would find
  // none. The same replies come once more after the start.
  for (MessageId reply : settlementReplies) push(reply);
  push(CONSORTIA_SubmitBossHurtOk, {{"nBossStatus", 2}});
  push(WARBOSS_SubmitWarBossHurtOk, {{"nBossStatus", 2}});
  ASSERT_TRUE(play.awaitBattle());
  // Without this his own death could end the battle within the two seconds and look like the work
  // of a reply.
  world().role->m_bIsInvincible = true;
  for (MessageId reply : settlementReplies) push(reply);
  push(DEVIL_SubmitDevilHurtOk, {{"nDevilStatus", 2}});
  play.run(2);
  EXPECT_FALSE(world().isBattleEnd());
  for (const char* window : {typed, stars, failed, arena})
    EXPECT_FALSE(getRunningFrame()->getChildElement(window)) << window;
}

TEST(Interruptions, ADevilsSettlementIsSentAgain) {
  Fight play(level);
  ASSERT_TRUE(play.enter("devil"));
  play.server.setDelay(3);
  play.end(End::Quit);
  // Waits until the server has the request. With a delay of three seconds the connection is then
  // cut before the answer leaves.
  ASSERT_TRUE(play.runUntil([&] { return !play.settlements(DEVIL_SubmitDevilHurt).empty(); }, 10));
  play.server.cut();
  play.server.setDelay(0);
  EXPECT_EQ(play.awaitResult(), typed);
  // The first settlement and its repetition after the new login, and no third.
  EXPECT_EQ(play.settlements(DEVIL_SubmitDevilHurt).size(), 2u);
}

TEST(Interruptions, ADevilsDamageCountsOnceThoughRepliesAreLateOrLost) {
  Fight play(level);
  ASSERT_TRUE(play.enter("devil"));
  world().role->m_bIsInvincible = true;
  CellOperation::getInstance()->onChangeBattleMode();
  const Actor& devil = *world().sprites.getActiveMonsterList().front();
  const double life = devil.getPro(PRO_HP);
  const auto submissions = [&] { return play.server.received(DEVIL_SubmitDevilHurt); };
  // Waits for that many submissions more than there are at the time of the call, for at most 20
  // seconds. The ones a silent server ignores count as well.
  const auto await = [&](size_t more) {
    const size_t count = submissions().size() + more;
    return play.runUntil([&] { return submissions().size() >= count; }, 20).has_value();
  };
  const auto counted = [&] { return play.role()["battle"]["hurt"].number(); };
  // Replies now come later than the next submissions. If the same damage were sent and added
  // twice, the server would count more than the devil has lost.
  play.server.setDelay(10);
  ASSERT_TRUE(await(2));
  EXPECT_LE(counted(), life - devil.getPro(PRO_HP));
  // Two ways to lose a submission: in the first round the server counts it but its reply is cut
  // off, in the second it does not take it in at all. The client cannot tell them apart.
  for (const bool isHeard : {true, false}) {
    play.server.setSilent(!isHeard);
    ASSERT_TRUE(await(1));
    play.server.cut();
    play.server.setSilent(false);
    play.server.setDelay(0);
    ASSERT_TRUE(await(1));
    // The next submission carries the total of the damage, so what the server has counted must
    // equal it in both cases, with nothing doubled or missing.
    EXPECT_EQ(counted(), submissions().back()->get("nTotalHurt").number()) << isHeard;
  }
  EXPECT_FALSE(world().isBattleEnd());
}

TEST(Interruptions, ADevilWaitsForTheLoginAndThenForThePlayer) {
  Fight play(level);
  ASSERT_TRUE(play.enter("devil"));
  // Lets a second pass and compares the clock of the battle, so a call also takes up a second of
  // the login that is under way.
  const auto standsStill = [&] {
    const double clock = world().clock;
    play.run(1);
    return world().clock == clock;
  };
  const auto loseConnection = [&] {
    play.server.cut();
    play.run(0.5);
    play.ask();  // a loss is repaired when a request needs the server
  };
  // The login takes long enough for the battle to be seen waiting for it.
  play.server.setDelay(3);
  loseConnection();
  EXPECT_TRUE(standsStill());
  play.server.setDelay(0);
  play.run(5);
  EXPECT_FALSE(standsStill());

  PopUp::unattended = false;
  WndBattlePause::openWnd();
  loseConnection();
  play.run(3);
  ASSERT_TRUE(LoginFlow::isConnected());
  // The connection is back, but the pause belongs to the player: the new login must not end it for
  // him.
  EXPECT_TRUE(standsStill());
  WndBattlePause::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  EXPECT_FALSE(standsStill());
}

TEST(Interruptions, AGuildBossIsNotFoughtWithoutAConnection) {
  Fight play(level);
  startLoading(play, "guildboss");
  PopUp::unattended = false;
  // Closed during loading, so the battle has to stop at a message instead of going on without the
  // server. Confirming it leads back to the town.
  SocketConnect::_closeConnect();  // as after the last attempt to restore it
  ASSERT_TRUE(play.runUntil(WndShowTip::isExist, 20));
  EXPECT_TRUE(world().ctrl.isPaused());
  WndShowTip::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  EXPECT_EQ(play.awaitResult(), town);
}

TEST(Interruptions, ATownMapThatIsNoSceneIsNotKept) {
  expectErrors();
  Play play;
  // A number stands where the rows of the map should be, so the client gets a reply that it cannot
  // use.
  play.server.setReply(POINTS_GetChapterInfoOk, table({{"vbyChapterData", table({{"rows", 3}})}}));
  ASSERT_TRUE(play.runUntil([&] { return play.server.received(POINTS_GetChapterInfo).size() == 1; }, 20));
  // Gives the bad reply time to be worked off before the next one is set.
  play.run(0.2);
  play.server.setReply(POINTS_GetChapterInfoOk, table());
  EXPECT_TRUE(play.runUntil([&] { return play.isInTown(); }, 30)) << play.state();
  // The second request shows that the broken map was thrown away and asked for anew.
  EXPECT_EQ(play.server.received(POINTS_GetChapterInfo).size(), 2u);
}
}  // namespace
