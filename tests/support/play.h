// The whole game beside its practice server, in one process and in quick time. Somebody plays: he signs in
// whenever he stands before the login, taps about in the town, and wants an answer now and then.
#pragma once

#include <string>

#include "Battle/Scene/GameSceneTown.h"
#include "Battle/Scene/SpriteManage.h"
#include "Global/GlobalData.h"
#include "Global/SceneReturn.h"
#include "Global/SceneSwitch.h"
#include "Protocol/LoginFlow.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "UI/Login/SceneSplash.h"
#include "UI/PopUp.h"
#include "platform/director.h"
#include "platform/driver.h"
#include "platform/http.h"
#include "platform/settings.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"

class Play {
 public:
  Play() {
    server.leadClientHere();
    HttpTask::setScript(callback([this](std::string_view address) -> Value {
      auto answer = isNetDown ? std::nullopt : server.get(address);
      return answer ? Value(*answer) : nil;
    }));
    ProtocolProcessorCommon::regOne(ProtocolDefine::RULE_GetDirectionsInfoOk,
                                    callback([this] { ++answers; }));
    PopUp::unattended = true;
    playAs("anna");
    SceneSplash::start();
  }
  ~Play() {
    LoginProcess::endLogin();
    HttpTask::setScript({});
  }

  /// Whoever signs in from now on. He has played before.
  void playAs(const std::string& name) {
    player = name;
    Settings::set("testAccount", name);
    if (!server.memory().roleByName(name, 1))
      Roles::create(server.memory(), name, 1, name, 1)->set("bIsNew", false);
  }

  void frame() {
    constexpr double length = 1.0 / 30;
    Director::frame(length);
    server.pump();
  }
  void run(double seconds) {
    for (int frames = static_cast<int>(seconds * 30); frames > 0; --frames) {
      if (frames % 30 == 0) tryToLogIn();
      frame();
    }
  }
  /// Gives the seconds until then, or nothing when it takes longer than that.
  template <class Condition>
  std::optional<double> runUntil(Condition met, double atMost) {
    for (double passed = 0; passed <= atMost; passed += 0.5) {
      if (met()) return passed;
      run(0.5);
    }
    return {};
  }

  bool isInTown() const {
    const GameSceneTown* town =
        GlobalFunc::isSceneRunning("SceneTown") ? GameSceneTown::getInstance() : nullptr;
    return town && town->m_bInitGameFinish && SpriteManage::getRole() && town->m_nTimeStamp > 0 &&
           GlobalData.m_tPlayerInfo;
  }
  /// A request that can be seen in the town.
  void ask() {
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::RULE_GetDirectionsInfo,
                                                    table({{"nGenre", 1}}));
  }

  PracticeServer server;
  bool isNetDown = false;
  std::string player;
  int answers = 0;  // to ask()

 private:
  /// Presses "start" as soon as nothing goes on by itself.
  void tryToLogIn() {
    using namespace LoginFlow;
    const bool waits = flow.stage == Stage::Idle && flow.road == Road::Free && !PopUp::top();
    if (waits && GlobalFunc::isSceneRunning("SceneLogin")) Driver::tap("btnStart_SceneLogin");
  }
};
