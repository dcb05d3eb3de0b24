#include <gtest/gtest.h>

#include "Global/Device/AudioMgr.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "UI/Login/SceneLogin.h"
#include "UI/SetUp/WndSetUp.h"
#include "platform/ui/driver.h"
#include "server/Bag.h"
#include "tests/support/finger.h"
#include "tests/support/login.h"
#include "tests/support/peer.h"
#include "tests/support/windows.h"

namespace {
ON_LOAD(addWindows({{"WndSetUp", WndSetUp::openWnd}});)

using SetUpTest = LoginFixture;

TEST_F(SetUpTest, WhatIsSwitchedHoldsAtTheNextStart) {
  AudioMgr::init();
  enterGame("anna");
  WndSetUp::openWnd();
  for (const char* box : {"checkAim_WndSetUp", "checkParticles_WndSetUp", "checkMusic_CellAudioSwitches"})
    ASSERT_TRUE(Driver::tap(box));
  GlobalFunc::writeWaitingFiles();

  GlobalData.m_tPlayerSysSetUp = {};
  AudioMgr::setMusicOpen(true);
  GlobalFunc::readPlayerSysConf();
  GlobalFunc::readAudioConf();
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sShotMode, "MANU");
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sEffect, "SPEC");
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sParticly, "NORMAL");
  EXPECT_FALSE(AudioMgr::getIsMusicOpened());
}

TEST(GiftCode, IsTypedInTheSettingsAndPaysOnceByMail) {
  Finger player(20);
  const auto exchange = [&](std::string_view code) {
    player.tap("fieldCode_WndSetUp");
    Driver::type(code);
    player.tap("btnExchange_WndSetUp");
    return player.agree();
  };
  player.tapMenu("SetUp");
  EXPECT_EQ(exchange("NOTHING"), "礼包码不正确");
  player.closeWindows();
  player.tapMenu("SetUp");
  EXPECT_EQ(exchange("WELCOME"), "兑换成功，礼包已发送到您的邮箱");
  EXPECT_EQ(exchange("WELCOME"), "这个礼包码已经使用过了");
  player.closeWindows();
  player.tapMenu("Mail");
  player.tap("CellMail");
  const int owned = Bag::countOf(player.role(), 3001);
  player.tap("btnTake_WndMailbox");
  EXPECT_EQ(Bag::countOf(player.role(), 3001), owned + 2);
}

TEST(LogOut, LeavesTheDeviceToSomebodyElse) {
  Finger player;
  player.tapMenu("SetUp");
  player.picture("WndSetUp");
  player.tap("btnLogOut_WndSetUp");
  player.agree();
  for (int frame = 0; frame < 60; ++frame) Director::frame(1.0 / 30);  // nobody signs in by himself
  ASSERT_TRUE(GlobalFunc::isSceneRunning("SceneLogin"));
  EXPECT_FALSE(SceneLogin::isRegistered());
  NetGlobalData = {};  // the program starts anew
  NetGlobalData.setGlobalA();
  EXPECT_FALSE(SceneLogin::isRegistered());
}

TEST(LogOut, WhoIsSignedInElsewhereIsNoLongerSignedInHere) {
  Finger player;
  player.server.push(ProtocolDefine::ACCOUNT_RoleActorRepeat, table({{"sMessage", "elsewhere"}}));
  player.run(1);
  EXPECT_FALSE(SceneLogin::isRegistered());
}

TEST(LogOut, WhoIsSignedInElsewhereIsToldSoInEveryScene) {
  Finger player;
  PopUp::unattended = true;
  ASSERT_TRUE(player.enterStage(1001));
  player.end(End::Won);
  const std::string result = player.awaitResult();
  player.run(8);
  PopUp::unattended = false;
  Driver::tap("btnBackTown_" + result);
  Peer phone(player.server, player.player);
  phone.ask(ProtocolDefine::ACCOUNT_RoleActorLogin, {{"sPlayerName", player.player}});
  player.ask();  // the server refuses it
  player.run(10);
  ASSERT_TRUE(GlobalFunc::isSceneRunning("SceneTown")) << player.state();
  player.server.forgetReceived();
  player.ask();
  player.run(1);
  EXPECT_TRUE(player.server.received().empty());
  EXPECT_EQ(player.agree(), "您的账号在别处登录");
  EXPECT_TRUE(GlobalFunc::isSceneRunning("SceneLogin")) << player.state();
}
}  // namespace
