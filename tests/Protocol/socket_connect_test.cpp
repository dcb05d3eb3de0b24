/*
 * Connects SocketConnect to a TestServer and compares the outcomes its callback hears with the
 * connection status and the reconnect flags. Nothing moves by itself: game.run has to pass time
 * before a cut, a retry or a heartbeat shows any effect. The status and the flags are global, so a
 * test that runs through several cases has to set them anew for each one.
 */
#include "Protocol/SocketConnect.h"

#include <gtest/gtest.h>

#include "Global/Config/Config.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "core/error.h"
#include "platform/io/files.h"
#include "tests/support/files.h"
#include "tests/support/scene.h"
#include "tests/support/server.h"

using namespace GlobalDefine::ConnectStatus;
using SocketConnect::Outcome;
using Outcomes = std::vector<Outcome>;

namespace {

TEST(SocketConnect, TellsHowTheConnectionFares) {
  TestServer game;
  game.connect();
  EXPECT_EQ(game.outcomes, Outcomes{Outcome::Success});
  EXPECT_EQ(SocketConnect::_getConnectStatus(), CONNECTED);
  game.cut();
  game.run();
  EXPECT_EQ(game.outcomes, (Outcomes{Outcome::Success, Outcome::FailTimeOut}));
  EXPECT_EQ(SocketConnect::_getConnectStatus(), DISCONNECT);
  EXPECT_TRUE(NetGlobalData.m_bReConnect);
}

/// What the player was doing decides who hears of a failure and whether the login is to be repeated.
TEST(SocketConnect, FailuresByPlace) {
  // With lost the connection is up before it is cut; without it the attempt itself fails. That is
  // why the lost cases begin with a Success.
  const struct {
    bool lost, loginScene, bossBattle, takenOver;
    Outcomes told;
    bool reconnect;
    int status;
  } cases[] = {
      {false, true, false, false, {Outcome::Fail}, false, DISCONNECT},
      {false, false, false, false, {Outcome::Fail}, true, DISCONNECT},
      {false, false, true, false, {Outcome::FailSpecil}, false, DISCONNECT},
      {false, false, false, true, {}, false, DISCONNECT},
      {true, false, false, false, {Outcome::Success, Outcome::FailTimeOut}, true, DISCONNECT},
      {true, false, true, false, {Outcome::Success, Outcome::FailSpecil}, false, DISCONNECT},
      {true, false, false, true, {Outcome::Success}, false, CONNECTED},  // the next request must not fight
                                                                         // for the role
  };
  for (const auto& c : cases) {
    TestServer game;
    // The reset comes first because it would otherwise wipe the m_bNoReConnect set on the next
    // line.
    NetGlobalData = {};
    NetGlobalData.m_bNoReConnect = c.takenOver;
    showScene(c.loginScene ? "SceneLogin" : "SceneTown");
    if (c.lost) {
      game.connect();
      // A failure uses this flag up, as the last check of the loop confirms, so it is set right
      // before the connection is cut.
      GlobalData.m_bSpeciDealDisConnext = c.bossBattle;
      game.cut();
      game.run();
    } else {
      GlobalData.m_bSpeciDealDisConnext = c.bossBattle;
      // This attempt is meant to fail, so the address leads to port 1 of the same machine instead
      // of the test server.
      NetGlobalData.m_tLastLoginInfo = table({{"address", "127.0.0.1"}, {"port", "1"}});
      SocketConnect::connectSocket(
          callback([&](int outcome) { game.outcomes.push_back(static_cast<Outcome>(outcome)); }));
      game.run(0.3);
    }
    EXPECT_EQ(game.outcomes, c.told);
    EXPECT_EQ(NetGlobalData.m_bReConnect, c.reconnect);
    EXPECT_EQ(SocketConnect::_getConnectStatus(), c.status);
    EXPECT_FALSE(GlobalData.m_bSpeciDealDisConnext);
  }
}

TEST(SocketConnect, RetriesSilentlyWhenConfigured) {
  std::string config = HXFileUtil::getFileContent("config.json").value();
  // The text must occur in config.json exactly like this: if find misses it, replace throws
  // std::out_of_range.
  const std::string none = "\"m_RetryConnectTime\": 0";
  config.replace(config.find(none), none.size(), "\"m_RetryConnectTime\": 2");
  putFile("config.json", config);
  ASSERT_EQ(Config::get("m_RetryConnectTime"), Value(2));

  TestServer game;
  game.connect();
  game.cut();
  // A short run is enough to notice the cut, but ends before the retry has connected again.
  game.run(0.02);
  EXPECT_EQ(SocketConnect::_getConnectStatus(), DISCONNECT);
  game.run();
  // The callback hears a second Success with no failure in between, and the status remains
  // RECONNECTING even though the retry has worked.
  EXPECT_EQ(game.outcomes, (Outcomes{Outcome::Success, Outcome::Success}));
  EXPECT_EQ(SocketConnect::_getConnectStatus(), RECONNECTING);
}

TEST(SocketConnect, TheLastRequestCounts) {
  TestServer game;
  bool firstHeard = false;
  // The connect that follows takes this request's place while it is under way, so this callback
  // must stay silent and the new one hears exactly one outcome.
  SocketConnect::connectSocket(callback([&](int) { firstHeard = true; }));
  game.run(0.06);
  game.connect();
  EXPECT_FALSE(firstHeard);
  EXPECT_EQ(game.outcomes.size(), 1u);

  game.connect();
  SocketConnect::connectSocket(callback([&](int) { firstHeard = true; }));
  SocketConnect::_closeConnect();  // also calls off an attempt that hasn't begun
  game.run(1);
  EXPECT_FALSE(firstHeard);
}

TEST(SocketConnect, SendsAHeartbeatAfterElevenQuietSeconds) {
  TestServer game;
  game.connect();
  game.run(2);
  game.take();  // the first one goes out at once
  game.reply(ProtocolDefine::SYSTEM_ShakeHands);
  // The quiet time counts from the reply: after 9.8 seconds nothing is due, after 9.8 + 2 = 11.8
  // seconds the eleven have passed and one heartbeat is out.
  game.run(9.8);
  EXPECT_TRUE(game.take().empty());
  game.run(2);
  auto requests = game.take();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].message, ProtocolDefine::SYSTEM_ShakeHands);
  EXPECT_EQ(requests[0].fields->get("nCode"), Value(0));
}

}  // namespace
