// Who stands still in the town while his connection is lost and restored.
#include "server/TownSquare.h"

#include "Battle/Player/TownCrowd.h"
#include "Records/Record.h"
#include "server/Bag.h"
#include "server/Items.h"
#include "tests/support/fight.h"
#include "tests/support/peer.h"

namespace {
using namespace ProtocolDefine;
enum { enters, leaves, moves };

void step(Peer& peer, int act) {
  const std::string refusal = peer.ask(MAP_Move, {{"nPlayerId", 0},
                                                  {"sPlayerName", ""},
                                                  {"nPlayerSex", 0},
                                                  {"sPlayerTitleIcon", ""},
                                                  {"sClientAnimationIndexCode", ""},
                                                  {"vnData", list({500, 200})},
                                                  {"nAct", act},
                                                  {"nScenesId", 1},
                                                  {"sClientPetList", ""},
                                                  {"sPlayerMedalIcon", ""}});
  EXPECT_EQ(refusal, "");
}

TEST(TownSquare, WhoReconnectsSeesWhoHasComeAndLeftAndIsSeen) {
  Fight anna;
  anna.server.setReply(MAP_MoveOk, table());  // as the server has it
  Peer bert(anna.server, "bert"), carl(anna.server, "carl");
  step(bert, enters);
  const auto sees = [&](const Peer& peer) {
    return TownCrowd::current()->figureOf(peer.role["nPlayerId"].integer()) != nullptr;
  };
  ASSERT_TRUE(anna.runUntil([&] { return sees(bert); }, 10));

  SocketConnect::_closeConnect();
  anna.run(0.5);
  bert.take(MAP_Move);
  step(bert, leaves);
  step(carl, enters);
  carl.take(MAP_Move);
  anna.ask();
  EXPECT_TRUE(anna.runUntil([&] { return sees(carl) && !sees(bert); }, 15));
  const auto heard = carl.take(MAP_Move);
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_EQ(heard[0]->get("nAct"), int(enters));
  EXPECT_EQ(heard[0]->get("nPlayerId"), anna.role()["nPlayerId"]);
}

TEST(TownSquare, WhoReconnectsCarriesTheGunThatHeHasPutOnElsewhere) {
  Fight anna;
  const auto isGun = [](const Value& item) {
    return Items::ofKind(item["id"])->get("type") == GlobalDefine::ItemType::GUN;
  };
  const auto worn = Bag::worn(anna.role()).items();
  Table& gun = std::ranges::find_if(worn, isGun)->table();
  const auto kinds = Items::kinds().items();
  const Value other = (*std::ranges::find_if(kinds, [&](const Value& kind) {
    return kind["type"] == GlobalDefine::ItemType::GUN && kind["id"] != gun["id"];
  }))["id"];
  SocketConnect::_closeConnect();
  gun.set("id", other);
  anna.ask();
  ASSERT_TRUE(anna.runUntil([] { return LoginFlow::isConnected(); }, 15));
  const Record* carried = Record::from(playerRecord("PlayerInfo").get("ChgGunInfoList")[1]);
  EXPECT_EQ(carried->get("ItemId"), other);
}
}  // namespace
