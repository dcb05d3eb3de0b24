/*
 * Checks which server tables a login requests, by comparing the update times the server announces
 * with the copies at hand. The fixture holds the connection in a state where requests collect in
 * LoginFlow::flow.waiting, and the tests read them there. A login starts TableSync, supplies the
 * times, raises the settings flag and runs frames until the requests are out. The last test does
 * the same over a real connection to the practice server.
 */
#include "Protocol/Login/TableSync.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "ClientData/Tables/ServerTables.h"
#include "Global/Config/Config.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Protocol/Login/LoginFlow.h"
#include "Protocol/Login/ProtocolProcessorSYSTEM.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/SocketConnect.h"
#include "platform/io/files.h"
#include "platform/ui/director.h"
#include "server/GameTables.h"
#include "server/LocalData.h"
#include "server/PracticeServer.h"

namespace {

using Types = std::vector<int>;
// Table 13 is missing here because it is requested for players above level 10.
const Types all{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};

/// The connection is being restored, so that requests wait.
class TableSyncTest : public testing::Test {
 protected:
  TableSyncTest() {
    LoginFlow::flow.stage = LoginFlow::Stage::InGame;
    LoginFlow::flow.road = LoginFlow::Road::Directory;
    // Types count from 1 but the vector from 0, so the time of type 7 is times[6].
    for (int type = 1; type <= Tables::count; ++type) times.push_back(Tables::updateTime(type));
  }
  void login(const std::vector<std::string>& announced, bool newPlayer = false) {
    TableSync::start(newPlayer);
    // The times must be in place before the flag goes up; together the two lines stand in for the
    // settings reply, which brings both.
    GlobalData.m_tResourceUpdateTime = announced;
    TableSync::setReady(TableSync::bSYSTEM_GetIslandState);
    run();
  }
  static void run() {
    // 100 frames of 0.02 seconds make two seconds, since the requests are spread over several
    // frames.
    for (int i = 0; i < 100; ++i) Director::frame(0.02);
  }
  /// The tables that were asked for since the last call.
  static Types takeAsked() {
    Types asked;
    // The exchange empties the queue, so no request is counted twice; other messages in it are
    // dropped.
    for (const Request& request : std::exchange(LoginFlow::flow.waiting, {}))
      if (request.message == ProtocolDefine::SYSTEM_GetResource)
        asked.push_back(request.fields->get("nResourceType").integer());
    return asked;
  }
  /// Of the tables that a login waits for.
  static Types ready() {
    Types types;
    // The flags of the first eight tables have the same numbers as their types, which makes the
    // cast possible.
    for (int type = 1; type <= 8; ++type)
      if (TableSync::isReady(static_cast<TableSync::Flag>(type))) types.push_back(type);
    return types;
  }

  std::vector<std::string> times;
};

}  // namespace

TEST_F(TableSyncTest, AsksForWhatItHasNoCurrentCopyOf) {
  const std::string writable = KEngine::getWritablePath(), game = KEngine::getPackagePath(),
                    built = KEngine::getBuiltPath();
  const std::string none = writable + "none/", copies = writable + "copies/", damaged = writable + "damaged/";
  for (const std::string& folder : {none, copies, damaged}) std::filesystem::create_directories(folder);
  // The writable path decides where make puts its copies, so it is switched to this folder first
  // and to the damaged one afterwards.
  KEngine::setPaths(copies, game);
  const auto made = LocalData::make();
  KEngine::setPaths(damaged, game);
  // Puts text that isn't a table under the same file names, so the files exist but can't be used.
  for (const auto& [type, copy] : made)
    Util::writeStringToFile("damaged", Config::getSaveFileInfo(type)->sFileName, "SaveData");

  const std::vector<std::string> other(Tables::count, "another time");
  const Types battle{1, 2, 3, 4, 5, 6, 7, 8};
  struct {
    const char* name;
    std::string device, package;
    const std::vector<std::string>& announced;
    bool newPlayer;
    Types ready, asked, later;
  } cases[] = {
      {"current copies", copies, none, times, false, battle, {9, 10, 12}, {}},
      {"outdated copies", copies, none, other, false, {}, all, {}},
      {"copies of the game", none, game, times, false, {1, 2, 3, 4, 5, 6, 8}, {7, 9, 10, 12}, {}},
      {"damaged copies", damaged, none, times, false, {}, all, {}},
      {"damaged, but the game has some",
       damaged,
       game,
       times,
       false,
       {1, 2, 3, 4, 5, 6, 8},
       {7, 9, 10, 12},
       {}},
      {"nothing", none, none, times, false, {}, all, {}},
      {"new player, copies of the game", none, game, times, true, battle, {}, {7, 9, 10, 12}},
      {"new player, outdated copies", none, game, other, true, battle, {}, all},
      {"new player, nothing", none, none, times, true, {}, {1, 2, 3, 4, 5, 6, 7, 8, 11}, {9, 10, 12}},
  };
  for (const auto& c : cases) {
    KEngine::setPaths(c.device, c.package);
    // The built path has to follow the package, or the cases without a game would still find its
    // tables there.
    KEngine::setBuiltPath(c.package == game ? built : none);
    login(c.announced, c.newPlayer);
    EXPECT_EQ(ready(), c.ready) << c.name;
    EXPECT_EQ(takeAsked(), c.asked) << c.name;
    // The queue was emptied just before, so what is found next was requested by this call. A new
    // player with the game's copies asks for nothing at login and for 7, 9, 10 and 12 here; with
    // no copies he asks for nine tables at login and the other three here.
    TableSync::fetchOutdated();
    EXPECT_EQ(takeAsked(), c.later) << c.name;
  }
}

TEST_F(TableSyncTest, TheDateOfALostCopyOfTheSkillsCountsForNothing) {
  times[6] = "newer than the game";
  // The date file claims that the skills are current although their copy is missing, so type 7
  // must still be requested.
  GlobalFunc::writeFile(table({{"m_sSkillListTime", times[6]}}), "SkillBuffDateFile");
  GlobalFunc::writeWaitingFiles();
  login(times);
  EXPECT_EQ(takeAsked(), (Types{7, 9, 10, 12}));
}

TEST_F(TableSyncTest, AnnouncedTablesOnly) {
  login({"x", "y", "z"});
  EXPECT_EQ(takeAsked(), (Types{1, 2, 3}));
  login({});
  EXPECT_EQ(takeAsked(), Types{});
  // Times beyond the known tables are ignored: 20 are announced and twelve tables requested.
  login(std::vector<std::string>(20, "x"));
  EXPECT_EQ(takeAsked(), all);
}

TEST_F(TableSyncTest, MineCaveOpensAboveLevelTen) {
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
  for (int level : {10, 11}) {
    GlobalData.m_tPlayerInfo->setIn("PlayerInfoBase", "PlayerLevel", level);
    login(std::vector<std::string>(13, "x"));
    // Requests go out in the order of types, so the last one shows whether 13 was included: not at
    // level 10, but at level 11.
    EXPECT_EQ(takeAsked().back(), level == 10 ? 12 : 13);
  }
}

TEST_F(TableSyncTest, GivenUpLoginAsksForNothingMore) {
  TableSync::start(false);
  GlobalData.m_tResourceUpdateTime = times;
  TableSync::setReady(TableSync::bSYSTEM_GetIslandState);
  // After 0.2 seconds some of the twelve requests are still to come, and stop must hold those
  // back.
  for (int i = 0; i < 10; ++i) Director::frame(0.02);
  EXPECT_LT(takeAsked().size(), 12u);
  TableSync::stop();
  run();
  EXPECT_EQ(takeAsked(), Types{});
}

TEST(TableSync, FetchesEverythingFromTheServerOnce) {
  PracticeServer server;
  server.admit("tester");
  NetGlobalData.m_tLastLoginInfo =
      table({{"address", "127.0.0.1"}, {"port", std::to_string(server.gamePort())}});
  SocketConnect::connectSocket(callback([](int) {}));
  auto run = [&](int frames) {
    for (int i = 0; i < frames; ++i) {
      Director::frame(0.05);
      server.pump();
    }
  };
  // One second for the connection to be made before anything is sent.
  run(20);
  Modules::call("ProtocolProcessorSYSTEM:regAll");
  auto login = [&] {
    // Forgetting the earlier requests makes the returned count belong to this login alone.
    server.forgetReceived();
    TableSync::start(false);
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::SYSTEM_GetIslandState, table(), false);
    run(600);  // with time for the files
    for (int type = 1; type <= 8; ++type)
      EXPECT_TRUE(TableSync::isReady(static_cast<TableSync::Flag>(type))) << type;
    return server.received(ProtocolDefine::SYSTEM_GetResource).size();
  };
  EXPECT_GT(login(), 0u);
  // The first login has saved the tables on the device, so the second finds current copies and
  // requests none.
  EXPECT_EQ(login(), 0u);
  EXPECT_TRUE(BattleUtil::npcTemplate(1001));
  SocketConnect::_closeConnect();
}
