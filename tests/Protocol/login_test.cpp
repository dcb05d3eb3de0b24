#include "tests/support/login.h"
#include "ClientData/Tables/SkillProcess.h"
#include "Global/Save/SaveFile.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginFlow.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "SDK/DeviceStart.h"
#include "UI/Login/SceneLogin.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"
#include "tests/support/files.h"

namespace {
using namespace ProtocolDefine;
using Steps = std::vector<std::string>;

class LoginTest : public LoginFixture {
 protected:
  static void send(MessageId message, const Ref<Table>& fields = table()) {
    ProtocolProcessorCommon::send_ProtocolProcessor(message, fields);
  }
  /// The result of a battle: must reach the server, once.
  static void sendResult(int waves) {
    send(TDDEKARON_FinishDodgeDekaron,
         table({{"nWaveCount", waves}, {"vnShopItemIds", list()}, {"vnShopItemNums", list()}}));
  }
  std::vector<int> receivedResults() {
    std::vector<int> waves;
    for (const auto& fields : server.received(TDDEKARON_FinishDodgeDekaron))
      waves.push_back(fields->get("nWaveCount").integer());
    return waves;
  }
  std::string playerName() {
    return GlobalData.m_tPlayerInfo
               ? GlobalData.m_tPlayerInfo->child("PlayerInfoBase")->get("PlayerName").toText()
               : "";
  }
};

TEST_F(LoginTest, AReturningPlayerReachesTheTown) {
  Roles::create(server.memory(), "anna", 1, "Anna", 1)->set("bIsNew", false);
  login("anna");
  EXPECT_EQ(sent(), "10/10 10/13 10/15 80/6 10/31 52/3 20/1 63/1 63/3 63/5 23/13 24/25 21/43 63/49");
  EXPECT_EQ(steps, Steps{"town"});
  EXPECT_TRUE(boxes.empty());
  EXPECT_TRUE(LoginProcess::m_bLoadXmlScpUIEnd && LoginProcess::m_bLoadXmlScpBattleEnd);
}

TEST_F(LoginTest, ANewRoleHasAFirstSkillOnThePad) {
  Roles::create(server.memory(), "anna", 1, "Anna", 1)->set("bIsNew", false);
  login("anna");
  const auto skills = SkillProcess::getPlayerSkill();
  ASSERT_EQ(skills.size(), 1);
  EXPECT_EQ(skills[0]->get("SkillIndex"), 1);
  EXPECT_EQ(skills[0]->get("SkillType"), 1);
  EXPECT_EQ(skills[0]->get("SkillIcon"), "skill/icon_skill_101.png");
}

TEST_F(LoginTest, ANewPlayerMakesARoleAndFightsFirst) {
  login("anna");
  ASSERT_EQ(steps, Steps{"role creation"});
  LoginProcess::createRole({"Anna", 1, 1});
  run(2);
  EXPECT_EQ(sent(), "10/10 10/13 10/12 10/15 80/6 23/13 24/25 21/43");
  ASSERT_EQ(steps, (Steps{"role creation", "battle"}));
  showScene("SceneBattle");

  for (int end = 0; end < 2; ++end) LoginProcess::goTownFromNewTeach();
  run(2);
  EXPECT_EQ(sent(), "10/31 52/3 20/1 63/1 63/3 63/5 63/49");
  EXPECT_EQ(steps, (Steps{"role creation", "battle", "first town"}));
}

TEST_F(LoginTest, ANewPlayerDoesNotWaitForBarragesThatNobodyAnnounces) {
  server.setReply(SYSTEM_GetIslandStateOk, table({{"vsResourceUpdateTime", listOf(Steps(10, "x"))}}));
  Roles::create(server.memory(), "anna", 1, "Anna", 1);
  login("anna");
  EXPECT_EQ(steps, Steps{"battle"});
}

TEST_F(LoginTest, ARoleThatGotLostOnTheWayIsNotMadeByItself) {
  login("anna");
  showScene("SceneCreateRole");
  server.setSilent(true);
  LoginProcess::createRole({"Anna", 1, 1});
  run(0.1);
  server.setSilent(false);
  loseConnection();
  sent();
  confirm();
  run(2);
  EXPECT_EQ(sent(), "10/10 10/13");
  EXPECT_TRUE(LoginProcess::isCreatingRole());
}

TEST_F(LoginTest, RoleCreationEndsWhenAnotherDeviceHasSignedIn) {
  login("anna");
  showScene("SceneCreateRole");
  server.accounts().signIn("anna", "secret");
  loseConnection();
  confirm();  // he wants to connect again
  run(2);
  steps.clear();
  confirm();
  run(1);
  EXPECT_EQ(steps, Steps{"login"});
}

TEST_F(LoginTest, ALossInTheFirstBattleIsRepairedOnTheWayToTheTown) {
  login("anna");
  LoginProcess::createRole({"Anna", 1, 1});
  run(2);
  showScene("SceneBattle");
  loseConnection();
  EXPECT_TRUE(boxes.empty());
  steps.clear();
  sent();
  LoginProcess::goTownFromNewTeach();
  run(3);
  EXPECT_TRUE(sent().starts_with("10/30 10/20 20/1 "));
  EXPECT_EQ(steps, Steps{"first town"});
}

TEST_F(LoginTest, TablesThatGetLostAfterTheFirstBattleAreAskedForAgain) {
  login("anna");
  LoginProcess::createRole({"Anna", 1, 1});
  run(2);
  showScene("SceneBattle");
  const auto tables = [this] {
    std::vector<int> asked;
    for (const auto& request : server.received(SYSTEM_GetResource))
      asked.push_back(request->get("nResourceType").integer());
    server.forgetReceived();
    return asked;
  };
  tables();
  server.setSilent(true);
  LoginProcess::goTownFromNewTeach();
  run(0.3);
  const auto asked = tables();
  EXPECT_FALSE(asked.empty());
  server.setSilent(false);
  loseConnection();
  confirm();
  run(2);
  EXPECT_EQ(tables(), asked);
}

TEST_F(LoginTest, WithoutAnAnswerTheLoginEnds) {
  Roles::create(server.memory(), "anna", 1, "Anna", 1)->set("bIsNew", false);
  server.refuse(ACCOUNT_GetAllStatus, "no");
  login("anna");
  run(10);
  EXPECT_EQ(boxes.size(), 1u);  // the server's words
  boxes.clear();
  run(5);
  ASSERT_EQ(boxes.size(), 1u);
  EXPECT_EQ(boxes[0].text, LangMgr::get("TEXT_BACKLOGIN"));
  EXPECT_TRUE(steps.empty());
  EXPECT_EQ(SocketConnect::_getConnectStatus(), GlobalDefine::ConnectStatus::DISCONNECT);
}

TEST_F(LoginTest, ASignInThatGotLostAtTheServerEndsToo) {
  signIn("anna");
  server.setSilent(true);
  LoginProcess::startGame();
  run(1);
  server.setSilent(false);  // it answers heartbeats again
  run(14);
  EXPECT_TRUE(boxes.empty());
  run(2);
  EXPECT_EQ(boxes.size(), 1u);
  EXPECT_EQ(SocketConnect::_getConnectStatus(), GlobalDefine::ConnectStatus::DISCONNECT);
}

TEST_F(LoginTest, WhoMustRestStaysOutside) {
  putFile("project.conf", "<project><NeedIndulge>1</NeedIndulge></project>");
  server.setReply(SYSTEM_GetIslandStateOk, table({{"bIsNeedIndulge", true}}));
  constexpr int hour = 3600;
  GlobalFunc::writeFile(table({{"nOnLineTime", 3 * hour},
                               {"nLastOnLineRecordTime", Clock::seconds()},
                               {"nLastOffLineRecordTime", Clock::seconds()}}),
                        "PlayerPreventIndulge");
  run(2);
  Roles::create(server.memory(), "anna", 1, "anna", 1)->set("bIsNew", false);
  login("anna");
  EXPECT_TRUE(steps.empty());
  EXPECT_EQ(SocketConnect::_getConnectStatus(), GlobalDefine::ConnectStatus::DISCONNECT);
  confirm();
  Clock::advance(5 * hour);
  enterGame("bert");
  EXPECT_EQ(playerName(), "bert");
}

TEST_F(LoginTest, AResultThatGotLostWithTheConnectionIsSentAgainOnce) {
  enterGame("anna");
  server.setSilent(true);
  sendResult(7);
  run(0.1);
  server.setSilent(false);
  loseConnection();
  sent();
  confirm();
  run(2);
  EXPECT_EQ(receivedResults(), std::vector{7});
  EXPECT_EQ(sent(), "10/30 10/20 20/1 66/15 52/3 10/31 23/13 24/25 21/43");
  EXPECT_EQ(playerName(), "anna");
  EXPECT_TRUE(steps.empty());  // the scene goes on
}

/// Nobody knows whether it was carried out: it is told as refused, and what shows is asked for anew.
TEST_F(LoginTest, AnOrderThatGotLostIsNotRepeated) {
  enterGame("anna");
  const auto window = make<Object>();
  std::vector<int> refused;
  ProtocolProcessorCommon::regOne(ERROR_ProtocolError, callback([&](const Table& refusal) {
                                    refused.push_back(refusal["nErrorSubType"].integer());
                                  }));
  ProtocolProcessorCommon::sendRequest(
      {.message = VIP_GetVipPreferential, .fields = table(), .view = window});
  send(ARENA_GetArenaInfo);  // no window shows this
  run(0.2);
  server.setSilent(true);
  send(TRATE_BuySingleItem, table({{"nShopItemType", 1}, {"nShopItemSubType", 0}}));
  send(PET_GetPetList);
  run(0.1);
  server.setSilent(false);
  loseConnection();
  sent();
  confirm();
  run(2);
  EXPECT_EQ(sent(), "10/30 10/20 20/1 52/1 24/1 52/3 10/31 23/13 24/25 21/43");
  EXPECT_EQ(refused, std::vector{TRATE_BuySingleItem.sub});
}

TEST_F(LoginTest, AfterALossTheClientKnowsWhatHasChanged) {
  enterGame("anna");
  const auto window = make<Object>();
  ProtocolProcessorCommon::sendRequest(
      {.message = VIP_GetVipPreferential, .fields = table(), .view = window});
  run(0.2);
  loseConnection();
  Table& role = *server.memory().roleByName("anna", 1);
  role.set("nPlayerLevel", 30);
  sent();
  send(SKILL_GetSkillListInfo);
  sendResult(1);
  run(2);
  EXPECT_EQ(sent(), "10/30 10/20 20/1 66/15 52/1 23/9 52/3 10/31 23/13 24/25 21/43")
      << "the screen is asked for after what changes it, and before what may belong to its lists";
  EXPECT_EQ(playerRecord("PlayerAttributebase").get("Attack"), role["nAttack"]);
}

TEST_F(LoginTest, AResultOutlastsASilentReconnect) {
  std::string config = HXFileUtil::getFileContent("config.json").value();
  const std::string none = "\"m_RetryConnectTime\": 0";
  config.replace(config.find(none), none.size(), "\"m_RetryConnectTime\": 2");
  putFile("config.json", config);
  enterGame("anna");
  server.setSilent(true);
  sendResult(7);
  run(0.1);
  server.setSilent(false);
  server.forgetReceived();
  loseConnection();
  run(2);
  EXPECT_TRUE(boxes.empty());
  EXPECT_EQ(receivedResults(), std::vector{7});
}

TEST_F(LoginTest, ALossThatNobodyNoticesIsRepairedByTheNextRequest) {
  enterGame("anna");
  loseConnection();
  EXPECT_TRUE(boxes.empty());
  sendResult(1);
  sendResult(2);
  sendResult(1);  // asked for twice
  run(2);
  EXPECT_TRUE(boxes.empty());
  EXPECT_EQ(receivedResults(), (std::vector{1, 2}));
}

TEST_F(LoginTest, ALossInTheBackgroundIsRepairedWhenHeComesBack) {
  enterGame("anna");
  GlobalFunc::applicationInBackGround(true);
  server.cut();
  run(2);
  EXPECT_TRUE(LoginFlow::isConnected());
  EXPECT_TRUE(boxes.empty());
}

TEST_F(LoginTest, WhoComesBackBeforeHisNetworkIsConnectedWithoutAQuestion) {
  enterGame("anna");
  GlobalFunc::applicationInBackGround(true);
  server.cut();
  isNetDown = true;
  GlobalFunc::applicationInBackGround(false);
  run(5);
  EXPECT_TRUE(boxes.empty());
  isNetDown = false;
  run(15);
  EXPECT_TRUE(LoginFlow::isConnected());
  EXPECT_TRUE(boxes.empty());
}

TEST_F(LoginTest, WhoNeedsTheServerWithoutANetworkIsAsked) {
  enterGame("anna");
  loseConnection();
  isNetDown = true;
  sendResult(1);
  run(1);
  isNetDown = false;
  confirm();
  run(2);
  EXPECT_EQ(receivedResults(), std::vector{1});
}

TEST_F(LoginTest, ASecondLossKeepsWhatWaits) {
  enterGame("anna");
  loseConnection();
  sendResult(1);
  server.setSilent(true);
  run(1);
  EXPECT_EQ(sent(), "10/30");
  sendResult(2);
  loseConnection();
  server.setSilent(false);
  confirm();
  run(2);
  EXPECT_EQ(receivedResults(), (std::vector{1, 2}));
}

TEST_F(LoginTest, AQuestionThatWentWithItsSceneHoldsUpNothing) {
  enterGame("anna");
  server.setSilent(true);
  sendResult(1);
  loseConnection();
  server.setSilent(false);
  ASSERT_EQ(boxes.size(), 1u);
  const Box old = std::exchange(boxes, {})[0];
  sendResult(2);
  run(2);
  EXPECT_EQ(receivedResults(), (std::vector{1, 2}));

  sent();
  old.answer(GlobalDefine::MsgBoxRet::RET_CONFIRM);  // it came up again in the next scene
  run(2);
  EXPECT_EQ(sent(), "");
}

TEST_F(LoginTest, NothingOfAPlayerIsLeftForTheNext) {
  enterGame("anna");
  GlobalData.m_tIsNew->set("bNewMail", true);
  loseConnection();
  sendResult(1);
  GlobalFunc::returnSceneLogin();
  run(1);
  ASSERT_EQ(std::exchange(steps, {}), Steps{"login"});
  showScene("SceneLogin");
  EXPECT_EQ(playerName(), "");
  sent();
  HXUISystem::loadLayouts(*HXFileUtil::getFileContent("layouts/SceneTown.xml"));  // in place of the bare one
  enterGame("bert");
  EXPECT_EQ(playerName(), "bert");
  EXPECT_TRUE(receivedResults().empty());
}

TEST_F(LoginTest, WhoStartsAgainAtOnceStartsFresh) {
  enterGame("anna");
  GlobalFunc::beforReturnSceneLogin();
  EXPECT_TRUE(GlobalData.m_tPlayerInfo);  // the town still fades
  signIn("bert");
  LoginProcess::startGame();
  EXPECT_FALSE(GlobalData.m_tPlayerInfo);
}

TEST_F(LoginTest, AFailedLoginLeavesNothingEither) {
  server.refuse(ACCOUNT_GetAllStatus, "no");
  Roles::create(server.memory(), "anna", 1, "anna", 1)->set("bIsNew", false);
  login("anna");
  EXPECT_EQ(playerName(), "anna");
  loseConnection();  // while the login scene still shows
  boxes.clear();
  server.refuse(ACCOUNT_GetAllStatus, "");
  enterGame("bert");
  EXPECT_EQ(playerName(), "bert");
}

TEST_F(LoginTest, AnotherDeviceTakesTheRole) {
  enterGame("anna");
  server.push(ACCOUNT_RoleActorRepeat, table({{"sMessage", "elsewhere"}}));
  run(0.1);
  loseConnection();
  sendResult(1);
  GlobalFunc::applicationInBackGround(false);  // he comes back to this one
  run(2);
  EXPECT_EQ(sent(), "");  // no login again
  ASSERT_EQ(boxes.size(), 1u);
  EXPECT_EQ(boxes[0].text, "elsewhere");
  confirm();
  run(1);
  EXPECT_EQ(steps, Steps{"login"});
}

TEST_F(LoginTest, AnAccountOfAnotherChannelIsCheckedFirst) {
  signIn("anna");
  NetGlobalData.m_tThirdAuthorizeInfo->set("thirdChannel", 1002);
  LoginProcess::startGame();
  run(1);
  EXPECT_EQ(sent(), "10/5 10/10 10/13");
  NetGlobalData.m_tThirdAuthorizeInfo->set("sessionId", "wrong");
  LoginProcess::startGame();
  run(1);
  EXPECT_EQ(sent(), "10/5");
  EXPECT_EQ(boxes.size(), 1u);
  EXPECT_FALSE(SceneLogin::isRegistered()) << "the SDK must sign in anew";
}

TEST_F(LoginTest, ARefusedSignInCanBeRepeated) {
  Roles::create(server.memory(), "anna", 1, "anna", 1)->set("bIsNew", false);
  signIn("anna");
  NetGlobalData.m_tThirdAuthorizeInfo->set("uuId", "wrong");
  LoginProcess::startGame();
  run(1);
  ASSERT_EQ(boxes.size(), 1u);
  EXPECT_EQ(SocketConnect::_getConnectStatus(), GlobalDefine::ConnectStatus::DISCONNECT);
  boxes.clear();
  enterGame("anna");
}

TEST_F(LoginTest, ARefusedReturnLeadsToTheLoginWhichAsksForThePassword) {
  enterGame("anna");
  server.accounts().signIn("anna", "secret");  // ends the old session
  loseConnection();
  sendResult(1);
  run(2);
  ASSERT_EQ(boxes.size(), 1u);
  confirm();
  run(1);
  EXPECT_EQ(steps, Steps{"login"});
  EXPECT_TRUE(receivedResults().empty());
  EXPECT_FALSE(SceneLogin::isRegistered());
}

TEST_F(LoginTest, ThePickedServerSurvivesAFailedConnection) {
  signIn("anna");
  LoginProcess::connectIpd(callback([] {}));
  run(1);
  Ref<Table> second = NetGlobalData._checkIsServerExist(2);
  const Value port = second->get("port");
  second->set("port", "1");
  NetGlobalData.chooseServer(second);
  LoginProcess::startGame();
  run(1);
  confirm();
  run(2);
  EXPECT_EQ(NetGlobalData.m_tLastLoginInfo->get("serviceId"), Value(2));
  EXPECT_EQ(NetGlobalData.m_tLastLoginInfo->get("port"), port);
  EXPECT_EQ(steps, Steps{"role creation"});
}

TEST_F(LoginTest, TheGameWaitsForTheEndOfAMaintenance) {
  enterGame("anna");
  server.push(SYSTEM_SendMaintenance, table({{"nTime", 60}}));
  GlobalData.m_nServRepairReConnect = Clock::seconds() + 60;
  auto setStatus = [this](int status) {
    for (const Value& one : server.directory()[1].table().items()) one.table().set("status", status);
  };
  std::string remark;
  Tips::screen().setLoadingRemark = [&](std::string_view text) { remark = text; };
  setStatus(0);
  loseConnection();
  requests.clear();
  sendResult(1);
  run(7);
  EXPECT_EQ(requests.size(), 4u);
  EXPECT_EQ(remark, "服务器维护中，约54秒后开放");
  EXPECT_TRUE(boxes.empty());
  setStatus(1);
  run(4);
  EXPECT_EQ(receivedResults(), std::vector{1});
}

TEST_F(LoginTest, TheAccountServerAnswers) {
  std::vector<std::string> answers;
  auto note = callback([&](bool success, std::string_view message, const Value&) {
    answers.push_back((success ? "yes " : "no ") + std::string(message));
  });
  auto ask = [&](std::string_view operation) {
    LoginProcess::connectAccount(operation, table({{"username", "anna"}, {"password", "secret"}}), note);
    run(0.1);
  };
  accountAnswer = R"({"code": 1})";
  ask("login");
  accountAnswer = R"({"code": 2, "message": "wrong password"})";
  ask("login");
  EXPECT_EQ(answers, (std::vector<std::string>{"yes ", "no wrong password"}));
  isNetDown = true;
  ask("info");
  EXPECT_TRUE(boxes.empty());
  ask("login");
  EXPECT_EQ(boxes.size(), 1u);
  EXPECT_EQ(answers.size(), 2u);
}

TEST_F(LoginTest, ARefusalTakesOnlyTheRequestThatItNames) {
  enterGame("anna");
  server.setSilent(true);
  sendResult(3);
  send(ARENA_GetArenaList, table({{"nPlayerRank", 0}, {"vnRodeoRank", list()}}));
  server.push(ERROR_ProtocolError,
              table({{"nErrorType", ARENA_GetArenaList.main}, {"nErrorSubType", ARENA_GetArenaList.sub}}));
  run(0.2);
  server.setSilent(false);
  server.forgetReceived();
  loseConnection();
  confirm();
  run(1);
  EXPECT_EQ(server.received(TDDEKARON_FinishDodgeDekaron).size(), 1u);
  EXPECT_EQ(server.received(ARENA_GetArenaList).size(), 0u);
}

TEST_F(LoginTest, APlayerWithoutALoginIsLedBackByHisNextRequest) {
  LoginProcess::endLogin();
  send(VIP_GetVipStatusData);
  EXPECT_TRUE(boxes.empty());  // he is there already
  enterGame("anna");
  LoginProcess::endLogin();
  send(VIP_GetVipStatusData);
  send(VIP_GetVipStatusData);
  confirm();
  run(1);
  EXPECT_EQ(steps, Steps{"login"});
}

TEST_F(LoginTest, ARepeatedLoginWithoutAnAnswerIsGivenUpAndWhatWaitsIsKept) {
  enterGame("anna");
  loseConnection();
  server.setSilent(true);
  sendResult(1);
  run(1);
  EXPECT_EQ(sent(), "10/30");
  server.setSilent(false);
  for (int second = 0; second < 16; ++second) {
    server.push(SYSTEM_TopHands, table());  // the connection itself lives
    run(1);
  }
  confirm();
  run(2);
  EXPECT_EQ(receivedResults(), std::vector{1});
}

TEST_F(LoginTest, WithoutTheTownsMapRoleCreationEndsToo) {
  Roles::create(server.memory(), "anna", 1, "Anna", 1)->set("bIsNew", false);
  server.refuse(POINTS_GetChapterInfo, "no");
  login("anna");
  showScene("SceneCreateRole");
  boxes.clear();
  run(15);
  ASSERT_EQ(boxes.size(), 1u);
  EXPECT_EQ(boxes[0].text, LangMgr::get("TEXT_BACKLOGIN"));
}

TEST_F(LoginTest, HeartbeatsGoOnWhenTheDeviceClockIsSetBack) {
  enterGame("anna");
  Clock::shiftDate(-3600);
  run(60);
  EXPECT_EQ(SocketConnect::_getConnectStatus(), GlobalDefine::ConnectStatus::CONNECTED);
}

}  // namespace
