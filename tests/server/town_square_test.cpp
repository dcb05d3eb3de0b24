// What players of one town see of each other, also when one reads, walks, or loses his connection.
#include "server/TownSquare.h"

#include "Battle/Player/OtherRole.h"
#include "Battle/Player/Role.h"
#include "Battle/Player/TownCrowd.h"
#include "Battle/World/World.h"
#include "Protocol/Stages/StageStart.h"
#include "Records/Record.h"
#include "platform/device/clock.h"
#include "server/Bag.h"
#include "server/Items.h"
#include "tests/support/finger.h"
#include "tests/support/peer.h"

namespace {
using namespace ProtocolDefine;
// The values that go out as nAct: 0, 1 and 2 in this order.
enum { enters, leaves, moves };

// Reports a step in scene 1 and expects it to be accepted. The id goes out as 0 and the name
// empty, yet the tests find the figure under the peer's real id, so the server has to fill in who
// is speaking.
void step(Peer& peer, int act, int x = 500) {
  const std::string refusal = peer.ask(MAP_Move, {{"nPlayerId", 0},
                                                  {"sPlayerName", ""},
                                                  {"nPlayerSex", 0},
                                                  {"sPlayerTitleIcon", ""},
                                                  {"sClientAnimationIndexCode", ""},
                                                  {"vnData", list({x, 200})},
                                                  {"nAct", act},
                                                  {"nScenesId", 1},
                                                  {"sClientPetList", ""},
                                                  {"sPlayerMedalIcon", ""}});
  EXPECT_EQ(refusal, "");
}

/// Somebody who hears of the others, like everybody outside the tests of battles.
struct Townsman : Fight {
  Townsman() { server.setReply(MAP_MoveOk, table()); }
  // Null as long as no figure stands for the peer, so a test has to assert sees before it uses the
  // position. The crowd is the client's current one, which changes with the scene.
  static const OtherRole* figureOf(const Peer& peer) {
    return TownCrowd::current()->figureOf(peer.role["nPlayerId"].integer());
  }
  static bool sees(const Peer& peer) { return figureOf(peer) != nullptr; }
};

TEST(TownSquare, WhoReadsOrWalksSeesAfterwardsWhoHasComeAndWhereHeIs) {
  Townsman anna;
  Peer bert(anna.server, "bert"), carl(anna.server, "carl");
  // Does the work while a window covers the scene, and gives the client time both before and after
  // it is closed. What happens behind the window has to be caught up with afterwards.
  const auto whileSheReads = [&](const std::function<void()>& work) {
    GlobalFunc::setOpenWndOptimize(true, Cover::Scene);
    work();
    anna.run(3);
    GlobalFunc::setOpenWndOptimize(false, Cover::Scene);
    anna.run(3);
  };
  whileSheReads([&] {
    // Bert comes at 500 and walks on to 700, both behind the window. He must then stand at 700 and
    // not where he entered.
    step(bert, enters);
    anna.run(1);
    step(bert, moves, 700);
  });
  ASSERT_TRUE(anna.sees(bert));
  EXPECT_NEAR(anna.figureOf(bert)->m_position.x, 700, 10);
  // This time his figure exists already and only its place is out of date.
  whileSheReads([&] { step(bert, moves, 900); });
  EXPECT_NEAR(anna.figureOf(bert)->m_position.x, 900, 10);

  // While she walks, somebody else comes in. He must be there at the latest when she has stood
  // still for a while.
  Role::current()->move(0);
  anna.run(0.2);
  step(carl, enters);
  anna.run(0.2);
  Role::current()->stand();
  anna.run(3);
  EXPECT_TRUE(anna.sees(carl));
}

TEST(TownSquare, WhoReconnectsIsSeenInTheTownOnlyWhileHeIsThere) {
  Townsman anna;
  Peer bert(anna.server, "bert");
  step(bert, enters);
  StageStart::request(1, 1001, nullptr);
  // Goes on in small frames, for 100 * 0.04 = 4 seconds at most, to stop just when the scene is
  // being left. A longer step could run past that moment.
  for (int frame = 0; frame < 100 && !GlobalFunc::isSceneLeaving(); ++frame) anna.run(0.04);
  ASSERT_TRUE(GlobalFunc::isSceneLeaving());
  anna.server.cut();  // before she can say that she leaves
  ASSERT_TRUE(anna.awaitBattle());
  Peer carl(anna.server, "carl");
  step(carl, enters);
  anna.ask();
  ASSERT_TRUE(anna.runUntil(LoginFlow::isConnected, 15));
  anna.run(1);
  // She is connected again but in a battle, so carl in the town must not be told that she has
  // come.
  EXPECT_TRUE(carl.take(MAP_Move).empty());

  // She comes back to town without a connection. Carl hears nothing until her next request
  // restores it, and then exactly one message, not one for each connection.
  SocketConnect::_closeConnect();
  GlobalFunc::returnSceneTown();
  ASSERT_TRUE(anna.runUntil([&] { return anna.isInTown(); }, 15));
  EXPECT_TRUE(carl.take(MAP_Move).empty());
  anna.ask();
  EXPECT_TRUE(anna.runUntil([&] { return anna.sees(carl); }, 15));
  EXPECT_EQ(carl.take(MAP_Move).size(), 1u);
}

TEST(TownSquare, WhoReconnectsSeesWhoHasComeAndLeftAndIsSeen) {
  Townsman anna;
  Peer bert(anna.server, "bert"), carl(anna.server, "carl");
  step(bert, enters);
  ASSERT_TRUE(anna.runUntil([&] { return anna.sees(bert); }, 10));

  SocketConnect::_closeConnect();
  anna.run(0.5);
  // Empties what bert has heard so far; the same is done for carl after he has entered. The one
  // message counted at the end can then only come from anna's return.
  bert.take(MAP_Move);
  step(bert, leaves);
  step(carl, enters);
  carl.take(MAP_Move);
  anna.ask();
  // Both halves count: carl, who came while she was away, must appear, and bert, who left unheard,
  // must not stay behind as a figure.
  EXPECT_TRUE(anna.runUntil([&] { return anna.sees(carl) && !anna.sees(bert); }, 15));
  const auto heard = carl.take(MAP_Move);
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_EQ(heard[0]->get("nAct"), int(enters));
  EXPECT_EQ(heard[0]->get("nPlayerId"), anna.role()["nPlayerId"]);
}

TEST(TownSquare, WhoMovesWithoutEndIsHeardNowAndThen) {
  PracticeServer server;
  Peer bert(server, "bert"), carl(server, "carl");
  step(bert, enters);
  // The clock stands still, so 20 of the 100 steps are passed on and the others are swallowed
  // without a refusal, as step expects none. Once time has passed, a step is heard again.
  for (int i = 0; i < 100; ++i) step(carl, moves, 500 + i);
  EXPECT_EQ(bert.take(MAP_Move).size(), 20u);
  Clock::advance(2);
  step(carl, moves, 700);
  EXPECT_EQ(bert.take(MAP_Move).size(), 1u);
}

TEST(TownSquare, TheNextLoginLeadsToTheTownWhereHeWas) {
  Finger anna([](Table& role) { role.set("nCurrChapterId", 2); });
  // Each pair holds the town he is in and the one the next login leads to. With chapter 2 reached,
  // town 3 falls back to 2, while town 1, which lies behind him, is kept.
  for (const auto& [town, next] : {std::pair(2, 2), {3, 2}, {1, 1}}) {  // he hasn't reached the third
    GlobalFunc::returnSceneTown(town);
    anna.run(5);
    ASSERT_EQ(world().inf.m_nSceneId, town);
    anna.logInAgain();
    EXPECT_EQ(world().inf.m_nSceneId, next);
  }
}

TEST(TownSquare, WhoReconnectsCarriesTheGunThatHeHasPutOnElsewhere) {
  Fight anna;
  const auto isGun = [](const Value& item) {
    return Items::ofKind(item["id"])->get("type") == GlobalDefine::ItemType::GUN;
  };
  // The list is kept in a variable because the iterator found in it has to stay valid. Its rows
  // are the role's own, so setting the id through gun changes what the server holds.
  const auto worn = Bag::worn(anna.role()).items();
  Table& gun = std::ranges::find_if(worn, isGun)->table();
  const auto kinds = Items::kinds().items();
  // Any other kind of gun will do, as long as its id differs; with the same one the check at the
  // end would pass without an update.
  const Value other = (*std::ranges::find_if(kinds, [&](const Value& kind) {
    return kind["type"] == GlobalDefine::ItemType::GUN && kind["id"] != gun["id"];
  }))["id"];
  SocketConnect::_closeConnect();
  // Changed while the client is cut off, as if on another device. Only the login that follows can
  // bring the new gun to the client's record.
  gun.set("id", other);
  anna.ask();
  ASSERT_TRUE(anna.runUntil([] { return LoginFlow::isConnected(); }, 15));
  const Record* carried = Record::from(playerRecord("PlayerInfo").get("ChgGunInfoList")[1]);
  EXPECT_EQ(carried->get("ItemId"), other);
}
}  // namespace
