// A signed-in player in front of the practice server, and what he sees on the way into the game.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "Global/Net/NetGlobalData.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/SocketConnect.h"
#include "Scenes/GameSceneTown.h"
#include "core/registry.h"
#include "platform/io/json.h"
#include "platform/net/http.h"
#include "platform/ui/director.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"
#include "tests/support/scene.h"

class LoginFixture : public testing::Test {
 protected:
  LoginFixture() {
    server.leadClientHere();
    HttpTask::setScript(callback([this](std::string_view address) -> Value {
      requests.emplace_back(address);
      if (isNetDown) return nil;
      if (address.find("/update?") != address.npos) return updateAnswer;
      if (address.find("/api/user?") != address.npos) return accountAnswer;
      return toJson(&server.directory());
    }));
    Tips::screen().openBox = [this](Tips::Kind, std::string_view text, const Callback& answer, const Value&) {
      boxes.push_back({std::string(text), answer});
    };
    Tips::screen().isBoxShown = [this] { return !boxes.empty(); };
    noteScenes();
    HXUISystem::loadLayouts("<Layouts><Frame name=\"SceneLoading\"/><Frame name=\"SceneBattle\"/></Layouts>");
    showScene("SceneLogin");
  }
  ~LoginFixture() override { LoginProcess::endLogin(); }

  /// Notes the scenes to which the way leads. They are not played here.
  void noteScenes() {
    for (auto [scene, step] :
         {std::pair("SceneLogin", "login"), std::pair("SceneCreateRole", "role creation")})
      NamedFunctions::replace(scene + std::string(":createElement"), callback([this, step] {
                                steps.push_back(step);
                                return Value(HXUIFrame::create());
                              }));
    NamedFunctions::replace("WndActivity:onOpenWnd", callback([] {}));  // it would cover the first town
    NamedFunctions::replace("SceneLogin:_getWndNOClick", callback([] { return nil; }));
  }

  void signIn(const std::string& name) {
    const std::string session = server.accounts().signIn(name, "secret");
    NetGlobalData.m_tThirdAuthorizeInfo = table({{"channelId", 1},
                                                 {"thirdChannel", GlobalDefine::ThirdChannelType::JUX},
                                                 {"sessionId", session},
                                                 {"uuId", session},
                                                 {"accountId", name},
                                                 {"accountPwd", "secret"}});
  }
  void run(double seconds) {
    constexpr double frame = 0.02;
    for (double passed = 0; passed < seconds; passed += frame) {
      Director::frame(frame);
      noteEntered();
      server.pump();
    }
  }
  void noteEntered() {
    if (nextScene().inf.m_nBattleMode == 0) return;
    entered = std::exchange(nextScene(), {});
    if (entered.inf.m_bIsTown) steps.push_back(entered.inf.m_bIsFirstIntoGame ? "first town" : "town");
    if (entered.inf.m_nBattleMode == BT_MODE_NEW) steps.push_back("battle");
  }
  /// Confirms the only message box.
  void confirm() {
    ASSERT_EQ(boxes.size(), 1u);
    std::exchange(boxes, {})[0].answer(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  }
  /// Signs the player in and starts, with time to get into the game.
  void login(const std::string& name) {
    signIn(name);
    LoginProcess::startGame();
    run(3);
  }
  /// Brings a player into the town who has played before.
  void enterGame(const std::string& name) {
    if (!server.memory().roleByName(name, 1))
      Roles::create(server.memory(), name, 1, name, 1)->set("bIsNew", false);
    login(name);
    showScene("SceneTown");
    ASSERT_EQ(std::exchange(steps, {}), std::vector<std::string>{"town"});
    sent();
  }
  void loseConnection() {
    server.cut();
    run(0.2);
  }
  /// Gives the numbers of the requests since the last call, but for tables and where he stands: "10/10
  /// 10/13".
  std::string sent() {
    std::string text;
    for (const auto& request : server.received())
      if (request.message != ProtocolDefine::SYSTEM_GetResource &&
          request.message != ProtocolDefine::MAP_Move)
        text += (text.empty() ? "" : " ") + std::to_string(request.message.main) + "/" +
                std::to_string(request.message.sub);
    server.forgetReceived();
    return text;
  }

  struct Box {
    std::string text;
    Callback answer;
  };
  PracticeServer server;
  bool isNetDown = false;
  std::string accountAnswer = R"({"code": 0})";
  std::string updateAnswer = R"({"updateRet": false, "extUpdateRet": true})";
  std::vector<std::string> requests;  // HTTP
  std::vector<Box> boxes;
  std::vector<std::string> steps;  // where the way led
  NextScene entered;               // the last town or battle
};
