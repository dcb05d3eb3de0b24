// Other players and robots in the town.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include "Battle/Pets/Pet.h"
#include "Battle/Player/OtherRole.h"
#include "Battle/Player/Role.h"
#include "Battle/Player/TownCrowd.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "Global/Save/SaveFile.h"
#include "Protocol/Stages/TownPresence.h"
#include "tests/support/hostile.h"
#include "tests/support/play.h"
#include "tests/support/server.h"
#include "tests/support/town.h"

namespace {
using namespace ProtocolDefine;
enum { enters, leaves, moves };

TownCrowd& crowd() { return *TownCrowd::current(); }

template <class Class>
std::vector<Class*> all() {
  std::vector<Class*> found;
  world().sprites.forEach<Class>([&](Class& sprite) { found.push_back(&sprite); });
  return found;
}

std::string wearing(const char* slot, const std::string& animation) {
  return Util::serialize(table({{slot, table({{"m_sDressAni", animation}})}}));
}

std::string withPets(std::initializer_list<int> kinds) {
  auto pets = list();
  for (int kind : kinds)
    pets->append(table({{"m_nItemId", kind}, {"m_nNpcType", kind}, {"m_sItemName", "猪"}}));
  return Util::serialize(table({{"m_tPetList", pets}}));
}

Ref<Table> step(int act, Point place, Fields more = {}) {
  auto fields = table({{"nAct", act}, {"vnData", list({int(place.x), int(place.y)})}, {"nScenesId", 1}});
  for (const auto& [name, value] : more) fields->set(name, value);
  return fields;
}

/// A town whose server says only what the test tells it to.
struct Crowd : testing::Test {
  Town town;
  TestServer server;

  Crowd() {
    playerRecord("PlayerInfoBase").set("PlayerId", 1000);
    server.connect();
    ProtocolProcessorCommon::regAllProcessors();
    town.enter();
  }
  void hear(int id, int act, Point place, Fields more = {}) {
    const Ref<Table> fields = step(act, place, more);
    fields->set("nPlayerId", id);
    server.push(MAP_Move, fields);
    server.run(0.2);
  }
  /// Their ids count from 1, the players first.
  static Ref<Table> listOf(int players, int robots) {
    auto rows = list();
    for (int id = 1; id <= players + robots; ++id)
      rows->append(table({{"nPlayerId", id},
                          {"nPlayerSex", 0},
                          {"bIsMachine", id > players},
                          {"place", list({table({{"nData", 40 * id}}), table({{"nData", 150}})})}}));
    return serverRecord(MAP_MoveOk, {{"players", rows}});
  }
  void hearOf(int players, int robots) {
    ProtocolProcessorCommon::dispatch(MAP_MoveOk, listOf(players, robots));
    server.run(0.2);
  }
  void walk(double seconds) {
    Role::current()->move(0);
    server.run(seconds);
    Role::current()->stand();
  }
  std::vector<int> actsSent() {
    server.run(0.2);
    std::vector<int> acts;
    for (const Ref<Table>& sent : server.received(MAP_Move)) acts.push_back(sent->get("nAct").integer());
    return acts;
  }
  static bool markerShows() {
    return getRunningFrame()->getChildElement("imgNearPlayer_SceneTown")->getVisible();
  }
};
}  // namespace

TEST_F(Crowd, OnlyWhoComesWalksOrGoesIsHeardOf) {
  server.run(3);
  EXPECT_EQ(actsSent(), (std::vector<int>{enters}));
  playerRecord("PlayerInfoBase").set("PlayerTitleIcon", "title/new.png");
  walk(2.5);
  EXPECT_EQ(actsSent(), (std::vector<int>{enters, moves, moves}));
  EXPECT_EQ(server.received(MAP_Move).back()->get("sPlayerTitleIcon"), "") << "as when he entered";
  EXPECT_TRUE(server.received(MAP_GetMoveOk).empty()) << "the server has not said how often";

  GlobalData.m_tSysSetUp->set("nGetMoveOkTime", 2);
  hearOf(2, 0);
  walk(0.5);
  ASSERT_EQ(server.received(MAP_GetMoveOk).size(), 1u);
  EXPECT_EQ(server.received(MAP_GetMoveOk)[0]->get("nCurrCount"), 2);

  server.forgetReceived();
  town.enter();
  EXPECT_EQ(actsSent(), (std::vector<int>{leaves, enters}));
  EXPECT_EQ(server.received(MAP_Move).back()->get("sPlayerTitleIcon"), "title/new.png");
  EXPECT_EQ(crowd().count(), 0);
}

TEST_F(Crowd, FiguresComeOneByOneWhileThePlayerStands) {
  hearOf(3, 0);
  walk(3);
  EXPECT_TRUE(all<OtherRole>().empty());
  server.run(1.5);
  EXPECT_EQ(all<OtherRole>().size(), 1u);
  hear(3, leaves, {});
  hearOf(2, 0);
  server.run(6);
  EXPECT_EQ(all<OtherRole>().size(), 2u) << "nobody twice, and nobody who left while he waited";
}

TEST_F(Crowd, WhoComesAtTheWrongTimeIsNotTakenUp) {
  hear(1000, enters, {500, 200});
  Role::current()->move(0);
  hear(1, enters, {500, 200});
  Role::current()->stand();
  EXPECT_EQ(crowd().count(), 0) << "oneself, and one who came during a walk";

  hear(2, enters, {500, 200});
  GlobalFunc::setOpenWndOptimize(true, Cover::Scene);
  hear(3, enters, {500, 200});
  hear(2, leaves, {});
  GlobalFunc::setOpenWndOptimize(false, Cover::Scene);
  EXPECT_EQ(crowd().count(), 0) << "behind a window only leaving counts";

  hearOf(35, 0);
  EXPECT_EQ(crowd().count(), 30);
  hear(101, enters, {500, 200});
  hear(102, enters, {500, 200});
  EXPECT_EQ(crowd().count(), 31);
}

TEST_F(Crowd, AFigureArrivesWhateverLiesOnItsWay) {
  hear(1, enters, {600, 80});
  hear(1, moves, {1000, 80});  // past the wreck
  server.run(3);
  const OtherRole& figure = *crowd().figureOf(1);
  EXPECT_NEAR(figure.m_position.x, 1000, 10);
  hear(1, moves, {-2000000000, 80});
  server.run(6);
  EXPECT_NEAR(figure.m_position.x, 0, 10);
  EXPECT_EQ(figure.m_nState, ST_STAND);
}

TEST_F(Crowd, PetsAreBuiltWhenTheyChangeAndGoWithTheirOwner) {
  hear(1, enters, {500, 200}, {{"sClientPetList", withPets({2001, 1001, 1})}});
  ASSERT_EQ(all<Pet>().size(), 1u) << "a monster and a soldier are no pets";
  const Weak<Pet> first = all<Pet>()[0];
  hear(1, moves, {900, 200}, {{"sClientPetList", withPets({2001, 1001, 1})}});
  hear(1, moves, {900, 200});
  server.run(5);
  ASSERT_TRUE(first);
  EXPECT_NEAR(first->m_position.x, 900 - 140, 20);
  hear(1, moves, {900, 200}, {{"sClientPetList", withPets({2001, 2001})}});
  EXPECT_FALSE(first);
  EXPECT_EQ(all<Pet>().size(), 2u);
  hear(1, leaves, {});
  EXPECT_TRUE(all<Pet>().empty());
}

TEST_F(Crowd, TheMarkerStaysWithTheFirstAndOpensHisInformation) {
  const Point own = world().role->m_position;
  hear(3, enters, own + Point{50, 0});
  EXPECT_FALSE(markerShows());
  hear(2, enters, own + Point{49, 49});
  hear(1, enters, own);
  EXPECT_TRUE(Driver::tap("imgNearPlayer_SceneTown"));
  server.run(0.2);
  EXPECT_EQ(server.received(FRIEND_GetFriendInfo).at(0)->get("nFriendId"), 2);
  hear(2, leaves, {});
  EXPECT_EQ(crowd().m_tNear.get(), crowd().figureOf(1));
  walk(1);
  EXPECT_FALSE(markerShows());
}

TEST_F(Crowd, WhoComeToTheSameSpotStandBesideEachOtherAndCanAllBeReached) {
  Role& own = *Role::current();
  for (const Point spot : {own.m_position, Point{1550, 270}}) {  // after a login, and after a battle
    own.resetPosition(spot);
    for (int id = 1; id <= 30; ++id) hear(id, enters, spot);
    std::vector<Point> places = {spot};
    for (const OtherRole* figure : all<OtherRole>()) places.push_back(figure->m_position);
    for (const Point one : places) {
      EXPECT_FALSE(world().map.IsBarrier(one));
      const auto coversHisName = [one](Point other) {
        return std::abs(other.x - one.x) < 90 && std::abs(other.y - one.y) < 25;
      };
      EXPECT_EQ(std::ranges::count_if(places, coversHisName), 1) << one.x << " " << one.y;
    }
    for (int id = 1; id <= 30; ++id) hear(id, moves, spot);  // as each list says again
    for (const OtherRole* figure : all<OtherRole>()) {
      EXPECT_EQ(figure->m_position, figure->m_initPosition);
      own.resetPosition(figure->m_position);
      server.run(0.1);
      EXPECT_EQ(crowd().m_tNear.get(), figure);
    }
    for (int id = 1; id <= 30; ++id) hear(id, leaves, {});
  }
}

TEST_F(Crowd, RobotsFillTheTownUpToTenAndStroll) {
  hearOf(2, 12);
  server.run(11);
  std::map<int, Point> before;
  for (const OtherRole* figure : all<OtherRole>()) before[figure->m_nId] = figure->m_position;
  for (int i = 0; i < 6; ++i) hear(1000, moves, {}), server.run(10);  // a silent server would be given up
  ASSERT_EQ(all<OtherRole>().size(), 10u);
  int strolled = 0;
  for (const auto& [id, place] : before)
    if (crowd().figureOf(id)->m_position != place) {
      EXPECT_GT(id, 2) << "players walk by themselves";
      ++strolled;
    }
  EXPECT_GT(strolled, 0);
}

TEST_F(Crowd, TwoRobotsDontWalk) {
  hearOf(0, 2);
  server.run(5);
  ASSERT_EQ(all<OtherRole>().size(), 2u);
  crowd().moveRobotPlayerRandom();
  server.run(3);
  for (const OtherRole* robot : all<OtherRole>()) EXPECT_EQ(robot->m_position, robot->m_initPosition);
}

TEST_F(Crowd, SpotsAreApartAndEndWhereThereIsNoRoom) {
  StandingSpots spots;
  const Point onWreck{760, 60};
  spots.setAllPosition(world().map, {{90, 260}, onWreck, {1650, 260}});
  ASSERT_EQ(spots.m_tAllPosition.size(), 20u);
  EXPECT_EQ(spots.m_tAllPosition[1].place, (Point{1690, 240}));
  for (const auto& one : spots.m_tAllPosition) {
    EXPECT_FALSE(world().map.IsBarrier(one.place));
    EXPECT_EQ(std::ranges::count_if(spots.m_tAllPosition,
                                    [&](const auto& other) {
                                      const Point way = other.place - one.place;
                                      return std::max(std::abs(way.x), std::abs(way.y)) <= 50;
                                    }),
              1);
  }

  spots.setAllPosition(world().map, {{90, 260}, {130, 200}});
  const auto first = spots.take(1), second = spots.take(1);
  EXPECT_NE(first, second);
  EXPECT_EQ(spots.take(2), first) << "he gave it up";
  EXPECT_FALSE(spots.take(3));
}

TEST_F(Crowd, HalfOfAllRobotsAreDressedUpForBeginners) {
  auto dressedUp = [](const std::vector<FigureData>& players) {
    return std::ranges::count(players, "ani_chara_boy005",
                              [](const FigureData& one) { return one.look.body; });
  };
  EXPECT_EQ(dressedUp(FigureData::listOf(*listOf(2, 33), true)), 17);
  EXPECT_EQ(dressedUp(FigureData::listOf(*listOf(2, 33), false)), 0);
}

// ---- those who mean harm

TEST_F(Crowd, OnlyNamesPicturesAndClothesAreTakenFromOthers) {
  auto read = [](const char* field, const std::string& text) {
    return FigureData::of(*serverRecord(MAP_Move, {{field, text}}));
  };
  EXPECT_EQ(read("sPlayerName", "a\nb\x01" + std::string(500, 'W')).sName, "ab" + std::string(18, 'W'));
  EXPECT_EQ(read("sPlayerTitleIcon", "title/t_1.png").sTitle, "title/t_1.png");
  for (const char* file : {"../save/a.png", "/etc/a.png", "C:\\a.png", "http://a/b.png", "players.json"})
    EXPECT_EQ(read("sPlayerMedalIcon", file).sBadgeIcon, "") << file;

  auto look = [&](const char* slot, const std::string& animation) {
    return read("sClientAnimationIndexCode", wearing(slot, animation)).look;
  };
  EXPECT_EQ(look("m_tWingDressed", "WndShop^ani_effect_par045_1&1,2,3").wings,
            (std::vector<std::string>{"", "ani_effect_par045_1&1,2,3"}));
  EXPECT_EQ(look("m_tVehicleDressed", "ani_/../x").vehicle, "");
  EXPECT_TRUE(look("m_tGunDressed", "../x").dressedList.empty());
  for (const char* body : {"ani_chara_monboss001", "ani_effect_ef009", "", "ani_chara_../x"})
    EXPECT_EQ(look("m_tWholeOutfit", body).body, "ani_chara_boy001") << body;
}

TEST_F(Crowd, NoMessageRaisesAnError) {
  Random::seed(Hostile::setting("SEED", 1));
  auto anyOf = [](std::initializer_list<const char*> fields) {
    auto made = table();
    for (const char* field : fields) made->set(field, Hostile::once(2) ? Hostile::json() : Hostile::text());
    return Hostile::once(4) ? Hostile::json() : made;
  };
  for (int i = 0; i < 300; ++i) {
    auto dressed = table();
    for (const char* slot :
         {"m_tWholeOutfit", "m_tGunDressed", "m_tWingDressed", "m_tVehicleDressed", "m_tGeneDressed"})
      dressed->set(slot, anyOf({"m_sDressAni", "m_sDressPart", "m_sGun_index", "m_sShootSpeed"}));
    const Value pet = anyOf({"m_nItemId", "m_sItemName", "m_nItemQuality", "m_nItemQualityLevel"});
    if (pet.isTable()) pet.table().set("m_nNpcType", 2001);
    hear(Random::whole(1, 5), Random::whole(-1, 3), {double(Hostile::number()), double(Hostile::number())},
         {{"sPlayerName", Hostile::text()},
          {"sClientAnimationIndexCode", Util::serialize(dressed).substr(0, 30000)},
          {"sClientPetList", Util::serialize(table({{"m_tPetList", list({pet})}})).substr(0, 30000)}});
    ProtocolProcessorCommon::dispatch(MAP_Move, Hostile::message(*ProtocolSToC::get(MAP_Move), nullptr));
    if (i > 200)
      ProtocolProcessorCommon::dispatch(MAP_MoveOk,
                                        Hostile::message(*ProtocolSToC::get(MAP_MoveOk), nullptr));
  }
  EXPECT_FALSE(all<OtherRole>().empty());
}

// ---- two on one server

namespace {
/// A second client, as far as the wire goes.
struct Guest {
  PacketStream stream{::socket(AF_INET, SOCK_STREAM, 0)};
  int id;

  explicit Guest(PracticeServer& server) : id(server.admit("bert")["nPlayerId"].integer()) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(server.gamePort()));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(::connect(stream.socket(), reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    fcntl(stream.socket(), F_SETFL, O_NONBLOCK);
  }
  void tell(const Ref<Table>& fields) {
    const MessageFormat& format = *ProtocolCToS::get(MAP_Move);
    Packet::write(stream.out(), format, *Replies::complete(format, {fields.get()}, nullptr));
    stream.flush();
  }
  /// Of those that came since the last call.
  Ref<Table> last(MessageId wanted) {
    Ref<Table> found;
    stream.receive();
    while (auto message = stream.next())
      if (message->id == wanted) found = Packet::read(*ProtocolSToC::get(wanted), message->fields);
    return found ? found : table();
  }
};
}  // namespace

TEST(TwoInTown, SeeEachOtherComeWalkChangeAndGo) {
  Play play;
  ASSERT_TRUE(play.runUntil([&] { return play.isInTown() && crowd().count() == 8; }, 60)) << play.state();
  play.server.memory().roleByName("anna", 1)->set("sPlayerMedalIcon", "badge/star.png");
  auto bert = std::make_unique<Guest>(play.server);
  const int id = bert->id;
  auto tell = [&](const Ref<Table>& fields, double seconds = 0.5) {
    bert->tell(fields);
    play.run(seconds);
  };
  tell(step(enters, {500, 200}, {{"nPlayerId", 900001}}));
  ASSERT_TRUE(crowd().figureOf(id)) << "as himself, whoever he says he is";
  const Ref<Table> there = bert->last(MAP_MoveOk);
  EXPECT_EQ(there->get("vsPlayerName")[1], "anna");
  EXPECT_EQ(there->get("vsPlayerMedalIcon")[1], "badge/star.png");

  tell(step(moves, {800, 200}, {{"sClientAnimationIndexCode", wearing("m_tWholeOutfit", "ani_chara_%s005")}}),
       2);
  EXPECT_NEAR(crowd().figureOf(id)->m_position.x, 800, 10);
  EXPECT_EQ(crowd().figureOf(id)->m_armature->getArmatureName(), "ani_chara_boy005");

  Role::current()->moveTo({900, 250});
  play.run(2);
  const Ref<Table> seen = bert->last(MAP_Move);
  EXPECT_EQ(seen->get("nAct"), int(moves));
  EXPECT_EQ(FigureData::of(*seen).look.dressedList, Role::current()->m_kit.look.dressedList);

  tell(step(moves, {800, 200}, {{"nScenesId", 2}}));
  EXPECT_FALSE(crowd().figureOf(id)) << "he is in another town";
  tell(step(enters, {500, 200}));
  EXPECT_TRUE(crowd().figureOf(id));
  bert.reset();
  play.run(0.5);
  EXPECT_FALSE(crowd().figureOf(id)) << "his connection has ended";
}
