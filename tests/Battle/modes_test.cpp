// All modes beside the story, from the town to each of their ends and back, against the practice server.
#include "Battle/Guns/Weapon.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/SceneFile.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Protocol/Stages/MapCache.h"
#include "UI/BattleHud/WndBiobaseGun.h"
#include "UI/Common/WndShowTip.h"
#include "platform/io/json.h"
#include "platform/ui/widgets.h"
#include "tests/support/answers.h"
#include "tests/support/errors.h"
#include "tests/support/finger.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

constexpr int level = 30;
using namespace Outcomes;
constexpr MessageId limits = TDDEKARON_FinishUltimate, bio = POINTS_PassBiochemistryPoints;

/// The automatic battle tries the spawn points of the limits at random, so it is given time.
struct Unhurried : Fight {
  // Set before enter(), because it is the reply to the request with which the limits begin.
  Unhurried() : Fight(level) { server.setReply(TDDEKARON_BeginUltimateOk, table({{"nFinishNum", 999}})); }
};

// What one end of a mode must lead to. The window is the name that awaitResult() has to return.
// The fields have three meanings: null means that no settlement may be sent, "{}" that one must be
// sent whatever it holds, and other JSON that it must also hold these values.
struct Outcome {
  const char* window = nullptr;  // none: the mode has no such end
  const char* fields = "{}";     // some of the settlement's
};
constexpr const char *unheard = nullptr, *noLife = R"({"nHp": 0})", *notPassed = R"({"bIsPass": false})",
                     *waveLost = R"({"vnWaveCount": [1], "vbIsPass": [false]})",
                     *guardStays = R"({"bResult": false})";

// One row for each mode, its ends in the order won, dead, timeOut, quit. An empty pair of braces,
// as for the time-out of "dodge", leaves that end out. The three flags that name a loss show how
// differently the modes report it: the mine sends nHp 0, the limits send bIsPass false, and
// "elite" sends no settlement at all.
const struct Mode {
  const char* name;
  MessageId settlement;
  Outcome won, dead, timeOut, quit;
  bool paysGoldForAWin = false;  // and for nothing else
} modes[] = {
    // clang-format off
    {"elite", POINTS_PassPoints, {stars, R"({"bIsSend": false, "nFriendId": 0, "bIsUseGun": false})"},
     {failed, unheard}, {failed, unheard}, {town, unheard}, true},
    {"mine", TREASURE_PassMine, {stars, R"({"nPointsId": 101, "vnItemId": []})"},
     {failed, noLife}, {failed, noLife}, {town, noLife}, true},
    {"limits", limits, {stars, R"({"nNumber": 0, "bIsPass": true})"},
     {failed, notPassed}, {failed, unheard}, {town, unheard}, true},
    {"endless", TDDEKARON_FinishEndlessDekaron, {typed, R"({"vbIsPass": [true, true, true, true, true, true, true]})"},
     {typed, waveLost}, {typed, waveLost}, {typed, waveLost}, true},
    {"dodge", TDDEKARON_FinishDodgeDekaron, {typed, R"({"nWaveCount": 16, "vnShopItemIds": [1003]})"},
     {typed, R"({"nWaveCount": 1})"}, {}, {town, unheard}, true},
    {"bio", bio, {typed, R"({"nPointsNum": 0, "bIsPass": true})"},
     {failed, notPassed}, {failed, unheard}, {failed, notPassed}},
    {"subboss", WARBOSS_FinishWarBossSub, {typed, R"({"bResult": true})"},
     {failed, guardStays}, {failed, guardStays}, {town, guardStays}},
    // clang-format on
    {"guildboss", CONSORTIA_SubmitBossHurt, {typed}, {typed}, {typed}, {typed}},
    {"warboss", WARBOSS_SubmitWarBossHurt, {typed}, {typed}, {typed}, {typed}},
    {"devil", DEVIL_SubmitDevilHurt, {typed}, {typed}, {typed}, {typed}},
    {"arena", ARENA_GameOver, {arena}, {arena}, {arena}, {town, unheard}},
    {"mineduel", TREASURE_FightMineOver, {stars}, {failed}, {failed}, {town}},
    {"warduel", WARBOSS_FightHoldOver, {typed}, {failed}, {failed}, {town}},
    {"crossarena", ARENA_ChallengeGameOver, {typed}, {failed}, {failed, unheard}, {town, unheard}},
    {"plunder", TREASURE_PlunderStarOver, {typed}, {failed}, {failed}, {town, unheard}},
};

// PrintToStringParamName() finds this and makes the mode's name the last part of the test's name.
// Names must therefore be unique and made of letters, digits or underscores.
void PrintTo(const Mode& mode, std::ostream* out) { *out << mode.name; }

class Ends : public testing::TestWithParam<Mode> {};
INSTANTIATE_TEST_SUITE_P(Modes, Ends, testing::ValuesIn(modes), testing::PrintToStringParamName());

// The ends are played one after another by the same role against the same server. Whatever an
// earlier round leaves behind that would bar or falsify the next is cleared at the head of the
// loop.
TEST_P(Ends, EachIsSettledOnceAndLeadsBackToTheTown) {
  const Mode& mode = GetParam();
  Unhurried play;
  for (auto [how, outcome] : {std::pair{End::Dead, mode.dead},
                              {End::TimeOut, mode.timeOut},
                              {End::Quit, mode.quit},
                              {End::Won, mode.won}}) {
    if (!outcome.window) continue;
    SCOPED_TRACE("end " + std::to_string(int(how)));
    for (auto rested : {"bio", "devils"}) play.role().remove(rested);  // no injury, no cool-down
    // The messages are counted further down, so those of the round before must be gone.
    play.server.forgetReceived();
    play.role().remove("arena");  // and its cool-down with it
    ASSERT_TRUE(play.enter(mode.name));
    // Read after entering, so that the comparison covers what the end pays and not what happened
    // on the way in.
    const double gold = play.role()["nPlayerGold"].number();
    // A death in the stage that settles with POINTS_PassPoints has a message of its own,
    // POINTS_FailPoints. Running out of time or quitting there sends neither.
    const bool failsStage = mode.settlement == POINTS_PassPoints && how == End::Dead;
    play.end(how);
    ASSERT_EQ(play.awaitResult(), outcome.window);
    ASSERT_TRUE(play.backToTown());
    play.run(1);
    if (mode.paysGoldForAWin) {
      // Holds in both directions: a win must raise the gold, and the other ends must not.
      EXPECT_EQ(play.role()["nPlayerGold"].number() > gold, how == End::Won);
    }
    EXPECT_EQ(play.settlements(POINTS_FailPoints).size(), size_t(failsStage));
    const auto sent = play.settlements(mode.settlement);
    // A comparison of pointers: unheard is null, so the expected number is 0 for it and 1 for
    // anything else, "{}" included.
    ASSERT_EQ(sent.size(), size_t(outcome.fields != unheard));
    if (sent.empty()) continue;
    // Just the fields named in the row are compared; the settlement may hold more. The parsed
    // value is named in the loop's head so that it lives as long as the loop over its table.
    for (const Value fields = parseJson(outcome.fields); auto [name, value] : fields.table())
      EXPECT_EQ(toJson(sent[0]->get(name)), toJson(value)) << name.toText();
    // Modes against another player report who has won. It must be the player's own id after a win
    // and somebody else's after any other end.
    if (sent[0]->has("vbyWinnerId")) {
      EXPECT_EQ(sent[0]->get("vbyWinnerId").toText() == play.role()["nPlayerId"].toText(), how == End::Won);
    }
  }
}

TEST_P(Ends, ALostConnectionLeavesNobodyInTheBattle) {
  const Mode& mode = GetParam();
  Unhurried play;
  ASSERT_TRUE(play.enter(mode.name));
  // Asked while the battle stands. In these two modes a lost connection ends the battle for the
  // player, who is led to the town without a settlement. The others play on alone and settle once
  // when they are won.
  const bool isShared = world().mode() == BT_MODE_CONSORTIA || world().mode() == BT_MODE_CONSORTI_WARBOSS;
  // Keeps the soldier from dying during the five seconds, which would end the battle in another
  // way than the one tested.
  world().role->m_bIsInvincible = true;
  play.server.cut();
  play.run(5);
  if (!isShared) play.end(End::Won);
  EXPECT_EQ(play.awaitResult(), isShared ? town : mode.won.window);
  EXPECT_EQ(play.settlements(mode.settlement).size(), isShared ? 0u : 1u);
  // The flag is global, so left set it would reach into whatever is played next.
  EXPECT_FALSE(GlobalData.m_bSpeciDealDisConnext);
}

// The parameters here are plain C strings. Printing them would put quotation marks into the test's
// name, which gtest does not accept, so the text itself is returned.
const auto modeName = [](const auto& info) { return info.param; };

/// All but the shared bosses, whose damage has been told during the fight.
std::vector<Mode> settledAtTheEnd() {
  std::vector<Mode> some;
  for (const Mode& mode : modes)
    if (mode.settlement != CONSORTIA_SubmitBossHurt && mode.settlement != WARBOSS_SubmitWarBossHurt &&
        mode.settlement != DEVIL_SubmitDevilHurt)
      some.push_back(mode);
  return some;
}

class Awaited : public testing::TestWithParam<Mode> {};
INSTANTIATE_TEST_SUITE_P(Modes, Awaited, testing::ValuesIn(settledAtTheEnd()),
                         testing::PrintToStringParamName());

TEST_P(Awaited, AReplyThatIsLostWithTheConnectionIsAskedForAgain) {
  const Mode& mode = GetParam();
  Unhurried play;
  ASSERT_TRUE(play.enter(mode.name));
  // Set after entering, so that it holds back the reply to the settlement and not those needed to
  // begin.
  play.server.setDelay(3);
  play.end(End::Won);
  // The connection may be cut only once the server has the settlement. The reply is then still
  // three seconds away and is lost, which is the case to be tested.
  ASSERT_TRUE(play.runUntil([&] { return !play.settlements(mode.settlement).empty(); }, 10));
  play.server.cut();
  play.server.setDelay(0);
  EXPECT_EQ(play.awaitResult(), mode.won.window);
  // The server has heard the settlement twice: the one whose reply was lost, and its repetition.
  // Once that is answered, the role keeps no record of the battle.
  EXPECT_TRUE(play.runUntil([&] { return play.settlements(mode.settlement).size() == 2; }, 20));
  EXPECT_TRUE(play.role()["battle"].isNil());
}

TEST_P(Awaited, AResultThatTheServerRefusesLeadsBackToTheTown) {
  expectErrors();
  const Mode& mode = GetParam();
  Unhurried play;
  // The refusal meets the settlement alone, so entering and winning go as usual and the last step
  // fails.
  play.server.refuse(mode.settlement, "refused");
  ASSERT_TRUE(play.enter(mode.name));
  play.end(End::Won);
  EXPECT_EQ(play.awaitResult(), town);
}

class Again : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(Modes, Again, testing::Values("elite", "mine", "limits"), modeName);

TEST_P(Again, LeadsIntoTheKeptLevelWhichIsWonWithoutAConnection) {
  Unhurried play;
  ASSERT_TRUE(play.enter(GetParam()));
  // Remembered now, because the second attempt brings a new world with its own battle data.
  const Value stage = world().battleData()["nPointsId"];
  play.end(End::Dead);
  ASSERT_EQ(play.awaitResult(), failed);
  play.run(2);
  ASSERT_TRUE(Driver::tap("btnAgain_WndBattleFailed"));
  ASSERT_TRUE(play.awaitBattle());
  EXPECT_EQ(world().battleData()["nPointsId"], stage);
  // Cut after the level has been entered again. The win must show its stars with nobody there to
  // answer.
  play.server.cut();
  play.end(End::Won);
  EXPECT_EQ(play.awaitResult(), stars);
}

TEST(Modes, ALevelThatTheDeviceHasLostComesAnew) {
  Fight play(level);
  for (auto [name, mode] :
       {std::pair{"Roll", BT_MODE_ROLL}, {"Mine", BT_MODE_MINE_PVE}, {"Elite", BT_MODE_ELITE}})
    for (int run = 0; run < 2; ++run) {
      ASSERT_TRUE(play.enter(mode == BT_MODE_ROLL    ? "dodge"
                             : mode == BT_MODE_ELITE ? "elite"
                                                     : "mine"))
          << name;
      // The key is the mode's name with the stage's number: stage 101 of the mine would be
      // "Mine101", and data without a number gives "Roll1".
      const std::string map = name + std::to_string(world().battleData()["nPointsId"].integerOr(1));
      play.end(End::Quit);
      ASSERT_EQ(play.awaitResult(), town);
      ASSERT_TRUE(MapProcess::_readGeneralPointInfo(map, mode).isTable()) << map;
      MapProcess::_writeGeneralPointInfo(Value::bytes("damaged"), map, mode);
      play.run(1);
    }
  // The dodge mode was entered twice and its level damaged, yet its configuration was asked for
  // once: it is kept apart from the level.
  EXPECT_EQ(play.server.received(TDDEKARON_GetDodgeDekaronConfig).size(), 1u);
}

TEST(Modes, WhoGivesUpDuringTheKnockOutHasWonAllTheSame) {
  Fight play(level);
  ASSERT_TRUE(play.enter("mine"));
  play.end(End::Won);
  // Makes sure that the player quits in the gap between the last kill and the result. The win
  // already stands there, and giving up must not turn it into a loss.
  ASSERT_FALSE(world().battle->m_bResultShowed);
  play.end(End::Quit);
  EXPECT_EQ(play.awaitResult(), stars);
  EXPECT_EQ(play.role()["mines"]["101"], true);
}

TEST(Modes, TheEndlessModesBarStartsWhereThePlayerWasBeforeItsGain) {
  Fight play(level);
  // The two figures must reach the label as the server sent them, 7 of 90, and not be mixed with
  // what the role already has.
  play.server.setReply(TDDEKARON_FinishEndlessDekaronOk, table({{"nCurExp", 7}, {"nUpgradeExp", 90}}));
  ASSERT_TRUE(play.enter("endless"));
  play.end(End::Quit);
  ASSERT_EQ(play.awaitResult(), typed);
  EXPECT_EQ(
      HXUILabel::scpTo(getRunningFrame()->getChildElement("txtExpProg_WndBattleResultCharType"))->getText(),
      "7/90");
}

TEST(Mine, HasTheMonstersThatTheServerPutsThere) {
  Fight play(level);
  ASSERT_TRUE(play.enter("mine"));
  // The kills are added, so that the sum also holds if the fight has begun by now. It must differ
  // from the number in the level's file, since the server decides here.
  const int monsters = world().battle->m_nAllEnemyCount + world().statistics.m_nKillMonsterNum;
  EXPECT_NE(monsters, world().file.enemyNum);
  play.end(End::Won);
  // A win must also settle the spawn points: none may have monsters left to send.
  EXPECT_EQ(world().battle->spawns.unfinished(), 0);
  EXPECT_EQ(world().battle->m_nEnemyNum, world().battle->m_nAllEnemyCount);
}

TEST(Limits, AVictoryWithoutItsObjectiveIsADefeat) {
  Fight play(level);
  ASSERT_TRUE(play.enter("limits"));
  // Takes the place of the stage's own objective after entering. A limit of 0 cannot be kept, so
  // the callback must not run, and the settlement says bIsPass false although the enemies are
  // beaten.
  world().statistics.setUlimateStatictis("passtime", 0, [] { FAIL(); });
  play.end(End::Won);
  EXPECT_EQ(play.awaitResult(), failed);
  EXPECT_EQ(play.server.received(limits).at(0)->get("bIsPass"), false);
  EXPECT_TRUE(play.backToTown());
}

TEST(Limits, TheObjectivesLineCountsAlong) {
  Fight play(level);
  ASSERT_TRUE(play.enter("limits"));
  const auto& line = *HXUILabel::scpTo(getRunningFrame()->getChildElement("txtObjective_CellNavigationBar"));
  EXPECT_NE(line.getText().find("110（目前"), std::string::npos) << line.getText();
  // A copy of the text, because the label goes on changing with the battle.
  const std::string before = line.getText();
  play.run(2);
  EXPECT_NE(line.getText(), before);
}

// ---- guns of the bio-base

ON_LOAD(addWindows({{"WndBiobaseGun", [] { WndBiobaseGun::open(1, Callback()); },
                     [] {
                       // The guns are given to the role before the list is answered, so that the
                       // window has cells to show.
                       AnsweredPlayer player;
                       for (int gun : {9002, 9003, 9012}) Roles::addItem(player.role(), gun, 1);
                       player.answer(POINTS_GetChangeGunList);
                     },
                     [] { WndBiobaseGun::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL); }}});)

struct BioFight : Fight {
  // The second gun must be owned before the battle begins, or there would be nothing to change to.
  // Pop-ups are made to wait for an answer only after entering; from then on the tests press the
  // buttons themselves.
  BioFight() : Fight(level) {
    Roles::addItem(role(), shotgun, 1);
    EXPECT_TRUE(enter("bio"));
    world().role->m_bIsInvincible = true;
    PopUp::unattended = false;
  }
  // Looked up on each call, because the tests change the gun in hand.
  static Weapon& gun() { return *Role::current()->gunInHand(); }
  // Takes away exactly what is loaded. The second that follows lets the battle notice the empty
  // gun and bring up the choice of guns.
  void runDry() {
    gun().updateBulletNum(-gun().m_nCurBulletNum);
    run(1);
  }
  void tap(const std::string& button) {
    EXPECT_TRUE(Driver::tap(button + "_WndBiobaseGun"));
    run(1);
  }
  void agree() {
    WndShowTip::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
    run(1);
  }
  static constexpr int shotgun = 9002;
};

TEST(BioBase, AnEmptyGunHoldsTheBattleUntilItIsFilled) {
  BioFight play;
  const double load = play.gun().m_nCurBulletNum;
  play.runDry();
  // The battle's clock shows whether it is held. It stands still through a refused start and moves
  // again after filling and beginning.
  const double clock = world().clock;
  EXPECT_EQ(play.server.received(POINTS_ChangeGun).at(0)->get("nBulletCount"), load);
  play.tap("btnBegin");
  play.agree();  // it has no bullets
  EXPECT_EQ(world().clock, clock);
  play.tap("btnFill");
  play.tap("btnBegin");
  EXPECT_GT(world().clock, clock);
  // The gun is full again except for what was fired in the second after the start, for which 20
  // bullets are allowed.
  EXPECT_GT(play.gun().m_nCurBulletNum, load - 20);
}

TEST(BioBase, WhoLeavesBeforeTheListOfGunsHasComeIsInTheTownWithoutAResult) {
  BioFight play;
  play.server.setDelay(3);
  play.runDry();
  static_cast<Window&>(*WndBiobaseGun::instance()).onClose();
  // Four seconds outlast the delay of three, so the list arrives while the question about leaving
  // is still open. It must fill the window without answering for the player.
  play.run(4);  // it comes before he has answered
  EXPECT_TRUE(Finger::shows("CellBiobaseGun"));
  play.agree();
  play.server.setDelay(0);
  EXPECT_EQ(play.awaitResult(), town);
  EXPECT_TRUE(play.server.received(bio).empty());
}

TEST(BioBase, WhoGivesUpBetweenGunsReportsEachThatHeHasEmptied) {
  BioFight play;
  const double first = play.gun().m_nCurBulletNum;
  const int firstGun = play.gun().m_row.id;
  play.runDry();
  // Switched on for this one tap: the window then answers itself and closes, which is checked
  // below.
  PopUp::unattended = true;
  play.tap("btnFill");  // ... and takes the fullest
  PopUp::unattended = false;
  ASSERT_FALSE(WndBiobaseGun::isExist());
  play.runDry();
  ASSERT_TRUE(Driver::tap("CellBiobaseGun"));
  play.tap("btnBegin");
  ASSERT_NE(play.gun().m_row.id, firstGun);
  // The full load and not the current one, since the gun has been firing for a second and those
  // bullets count as used too.
  const double second = play.gun().m_nBulletNumMax;
  play.runDry();
  WndBiobaseGun::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL);
  EXPECT_EQ(play.awaitResult(), failed);
  // A gun has run dry three times, yet two loads are reported, in the order in which they were
  // emptied.
  EXPECT_EQ(toJson(play.server.received(bio).at(0)->get("vnBulletCount")), toJson(list({first, second})));
  EXPECT_TRUE(play.backToTown());
}
}  // namespace
