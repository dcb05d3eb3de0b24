// The modes against monsters, from the town to each of their ends and back, against the practice server.
#include "Battle/Guns/Weapon.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/SceneFile.h"
#include "Battle/World/World.h"
#include "Protocol/Stages/MapCache.h"
#include "UI/BattleHud/WndBiobaseGun.h"
#include "UI/Common/WndShowTip.h"
#include "platform/json.h"
#include "tests/support/answers.h"
#include "tests/support/fight.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

constexpr int level = 30;
constexpr const char *typed = "WndBattleResultCharType", *stars = "WndBattleResultStarType",
                     *failed = "WndBattleFailed", *town = "town";
constexpr MessageId nothing{}, endless = TDDEKARON_FinishEndlessDekaron, dodge = TDDEKARON_FinishDodgeDekaron,
                               limits = TDDEKARON_FinishUltimate, bio = POINTS_PassBiochemistryPoints;

const struct Ending {
  const char* mode;
  End how;
  MessageId request;
  const char* window;
  const char* fields = "{}";  // some of the request's
} endings[] = {
    {"elite", End::Won, POINTS_PassPoints, stars,
     R"({"bIsSend": false, "nFriendId": 0, "bIsUseGun": false})"},
    {"elite", End::Dead, POINTS_FailPoints, failed},
    {"elite", End::TimeOut, nothing, failed},
    {"elite", End::Quit, nothing, town},
    {"mine", End::Won, TREASURE_PassMine, stars, R"({"nPointsId": 101, "vnItemId": []})"},
    {"mine", End::Dead, TREASURE_PassMine, failed, R"({"nHp": 0})"},
    {"mine", End::TimeOut, TREASURE_PassMine, failed, R"({"nHp": 0})"},
    {"mine", End::Quit, TREASURE_PassMine, town, R"({"nHp": 0})"},
    {"limits", End::Won, limits, stars, R"({"nNumber": 0, "bIsPass": true})"},
    {"limits", End::Dead, limits, failed, R"({"bIsPass": false})"},
    {"limits", End::TimeOut, nothing, failed},
    {"limits", End::Quit, nothing, town},
    {"endless", End::Won, endless, typed, R"({"vbIsPass": [true, true, true, true, true]})"},
    {"endless", End::Dead, endless, typed, R"({"vnWaveCount": [1], "vbIsPass": [false]})"},
    {"endless", End::TimeOut, endless, typed, R"({"vbIsPass": [false]})"},
    {"endless", End::Quit, endless, typed, R"({"vbIsPass": [false]})"},
    {"dodge", End::Won, dodge, typed, R"({"nWaveCount": 16, "vnShopItemIds": [1003]})"},
    {"dodge", End::Dead, dodge, typed, R"({"nWaveCount": 1})"},
    {"dodge", End::Quit, nothing, town},
    {"bio", End::Won, bio, typed, R"({"nPointsNum": 0, "bIsPass": true})"},
    {"bio", End::Dead, bio, failed, R"({"bIsPass": false})"},
    {"bio", End::TimeOut, nothing, failed},
    {"bio", End::Quit, bio, failed, R"({"bIsPass": false})"},
};

void PrintTo(const Ending& ending, std::ostream* out) {
  constexpr const char* names[] = {"Won", "Dead", "TimeOut", "Quit"};
  *out << ending.mode << names[int(ending.how)];
}

class Endings : public testing::TestWithParam<Ending> {};
INSTANTIATE_TEST_SUITE_P(Modes, Endings, testing::ValuesIn(endings), testing::PrintToStringParamName());

TEST_P(Endings, AreSettledOnceAndLeadBackToTheTown) {
  const Ending& ending = GetParam();
  Fight play(level);
  ASSERT_TRUE(play.enter(ending.mode));
  const double gold = play.role()["nPlayerGold"].number();
  play.end(ending.how);
  ASSERT_EQ(play.awaitResult(), ending.window);
  ASSERT_TRUE(play.backToTown());
  for (MessageId request :
       {POINTS_PassPoints, POINTS_FailPoints, TREASURE_PassMine, limits, endless, dodge, bio})
    ASSERT_EQ(play.server.received(request).size(), size_t(request == ending.request)) << request.sub;
  for (const Value fields = parseJson(ending.fields); auto [name, value] : fields.table())
    EXPECT_EQ(toJson(play.server.received(ending.request)[0]->get(name)), toJson(value)) << name.toText();
  EXPECT_EQ(play.role()["nPlayerGold"].number() > gold, ending.how == End::Won);
}

const auto modeName = [](const auto& info) { return info.param; };

/// Those whose settlement is sent until it is answered.
class Awaited : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(Modes, Awaited, testing::Values("elite", "endless", "dodge", "bio"), modeName);

TEST_P(Awaited, AReplyThatIsLostWithTheConnectionIsAskedForAgainAndPaysOnce) {
  Fight play(level);
  ASSERT_TRUE(play.enter(GetParam()));
  play.end(End::Won);
  play.server.setDelay(3);
  ASSERT_TRUE(play.runUntil([] { return world().battle->m_bResultShowed; }, 10));
  play.run(0.5);
  play.server.cut();
  play.server.setDelay(0);
  EXPECT_EQ(play.awaitResult(), GetParam() == std::string("elite") ? stars : typed);
  EXPECT_TRUE(play.role()["battle"].isNil());
}

class Again : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(Modes, Again, testing::Values("elite", "mine", "limits"), modeName);

TEST_P(Again, LeadsIntoTheKeptLevelWhichIsWonWithoutAConnection) {
  Fight play(level);
  ASSERT_TRUE(play.enter(GetParam()));
  const Value stage = world().battleData()["nPointsId"];
  play.end(End::Dead);
  ASSERT_EQ(play.awaitResult(), failed);
  play.run(2);
  ASSERT_TRUE(Driver::tap("btnAgain_WndBattleFailed"));
  ASSERT_TRUE(play.awaitBattle());
  EXPECT_EQ(world().battleData()["nPointsId"], stage);
  play.server.cut();
  play.end(End::Won);
  EXPECT_EQ(play.awaitResult(), stars);
}

TEST(Modes, ALevelThatTheDeviceHasLostComesAnew) {
  Fight play(level);
  for (int run = 0; run < 2; ++run) {
    ASSERT_TRUE(play.enter("dodge"));
    play.end(End::Quit);
    ASSERT_EQ(play.awaitResult(), town);
    MapProcess::_writeGeneralPointInfo(Value::bytes("damaged"), "Roll1", BT_MODE_ROLL);
    play.run(1);
  }
  EXPECT_EQ(play.server.received(TDDEKARON_GetDodgeDekaronConfig).size(), 1u);
}

TEST(Mine, HasTheMonstersThatTheServerPutsThere) {
  Fight play(level);
  ASSERT_TRUE(play.enter("mine"));
  const int monsters = world().battle->m_nAllEnemyCount + world().statistics.m_nKillMonsterNum;
  EXPECT_NE(monsters, world().file.enemyNum);
  play.end(End::Won);
  EXPECT_TRUE(world().battle->m_tCallEnemyIDList.empty());
  EXPECT_EQ(world().battle->m_nEnemyNum, world().battle->m_nAllEnemyCount);
}

TEST(Limits, AVictoryWithoutItsObjectiveIsADefeat) {
  Fight play(level);
  ASSERT_TRUE(play.enter("limits"));
  world().statistics.setUlimateStatictis("passtime", 0, [] { FAIL(); });
  play.end(End::Won);
  EXPECT_EQ(play.awaitResult(), failed);
  EXPECT_EQ(play.server.received(limits).at(0)->get("bIsPass"), false);
  EXPECT_TRUE(play.backToTown());
}

// ---- guns of the bio-base

ON_LOAD(addWindows({{"WndBiobaseGun", [] { WndBiobaseGun::open(1, Callback()); },
                     [] {
                       AnsweredPlayer player;
                       for (int gun : {9002, 9003, 9012}) Roles::addItem(player.role(), gun, 1);
                       player.answer(POINTS_GetChangeGunList);
                     },
                     [] { WndBiobaseGun::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL); }}});)

struct BioFight : Fight {
  BioFight() : Fight(level) {
    Roles::addItem(role(), shotgun, 1);
    EXPECT_TRUE(enter("bio"));
    world().role->m_bIsInvincible = true;
    PopUp::unattended = false;
  }
  static Weapon& gun() { return *Role::current()->gunInHand(); }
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
  const double clock = world().clock;
  EXPECT_EQ(play.server.received(POINTS_ChangeGun).at(0)->get("nBulletCount"), load);
  play.tap("btnBegin");
  play.agree();  // it has no bullets
  EXPECT_EQ(world().clock, clock);
  play.tap("btnFill");
  play.tap("btnBegin");
  EXPECT_GT(world().clock, clock);
  EXPECT_GT(play.gun().m_nCurBulletNum, load - 20);
}

TEST(BioBase, WhoGivesUpBetweenGunsReportsEachThatHeHasEmptied) {
  BioFight play;
  const double first = play.gun().m_nCurBulletNum;
  const int firstGun = play.gun().m_row.id;
  play.runDry();
  PopUp::unattended = true;
  play.tap("btnFill");  // ... and takes the fullest
  PopUp::unattended = false;
  ASSERT_FALSE(WndBiobaseGun::isExist());
  play.runDry();
  ASSERT_TRUE(Driver::tap("CellBiobaseGun"));
  play.tap("btnBegin");
  ASSERT_NE(play.gun().m_row.id, firstGun);
  const double second = play.gun().m_nBulletNumMax;
  play.runDry();
  WndBiobaseGun::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL);
  EXPECT_EQ(play.awaitResult(), failed);
  EXPECT_EQ(toJson(play.server.received(bio).at(0)->get("vnBulletCount")), toJson(list({first, second})));
  EXPECT_TRUE(play.backToTown());
}
}  // namespace
