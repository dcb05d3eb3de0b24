// The whole game beside its practice server, in one process and in quick time. Somebody plays: he signs in
// whenever he stands before the login, taps about in the town, and wants an answer now and then.
#pragma once

#include <string>

#include "Battle/World/SpriteManage.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Protocol/Login/LoginFlow.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/SocketConnect.h"
#include "SDK/DeviceStart.h"
#include "Scenes/GameSceneTown.h"
#include "UI/Login/SceneSplash.h"
#include "UI/PopUp.h"
#include "platform/device/clock.h"
#include "platform/io/settings.h"
#include "platform/net/http.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/driver.h"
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
    PopUp::unattended = true;
    playAs("anna");
    SceneSplash::start();
  }
  ~Play() {
    LoginProcess::endLogin();
    HttpTask::setScript({});
  }

  /// Sets who signs in from now on: a player who has played before.
  void playAs(const std::string& name) {
    player = name;
    Settings::set("testAccount", name);
    if (!server.memory().roleByName(name, 1))
      Roles::create(server.memory(), name, 1, name, 1)->set("bIsNew", false);
  }

  void run(double seconds) {
    for (int left = static_cast<int>(seconds * picturesPerSecond); left > 0; --left) {
      if (++frames % picturesPerSecond == 0) tryToLogIn();
      Director::frame(1.0 / picturesPerSecond);
      server.pump();
    }
  }
  /// The phone sleeps or shows another app for so long, and the program stands still.
  static void standStill(double seconds) {
    GlobalFunc::applicationWillResignActive();
    GlobalFunc::applicationInBackGround(true);
    Clock::advance(seconds);
    GlobalFunc::applicationInBackGround(false);
  }
  /// Runs until the condition is met. Gives the seconds that it took, or none when it took longer than
  /// `atMost`.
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
  /// Sends a harmless request, whose reply is counted in `answers`.
  void ask() {
    // Anew each time: a window may have taken the reply over.
    ProtocolProcessorCommon::regOne(ProtocolDefine::RULE_GetDirectionsInfoOk, countAnswers);
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::RULE_GetDirectionsInfo,
                                                    table({{"nGenre", 1}}));
  }

  /// Describes where the player stands, for whoever reads of a failure.
  std::string state() const {
    const HXUIFrame* frame = getRunningFrame();
    const PopUp* popUp = frame ? PopUp::top() : nullptr;
    return (frame ? frame->getName() : "no scene") + ", stage " +
           std::to_string(static_cast<int>(LoginFlow::flow.stage)) + ", road " +
           std::to_string(static_cast<int>(LoginFlow::flow.road)) + ", connection " +
           std::to_string(SocketConnect::_getConnectStatus()) + (popUp ? ", " : "") +
           std::string(popUp ? popUp->className() : "");
  }

  PracticeServer server;
  int picturesPerSecond = 30;
  bool isNetDown = false;
  std::string player;
  int answers = 0;  // to ask()

 private:
  /// Closes what lies over the login and presses "start", as soon as nothing goes on by itself.
  void tryToLogIn() {
    using namespace LoginFlow;
    const bool waits = flow.stage == LoginFlow::Stage::Idle && flow.road == Road::Free && !PopUp::top();
    if (!waits || !GlobalFunc::isSceneRunning("SceneLogin")) return;
    closeWindows();
    Driver::tap("btnStart_SceneLogin");
  }
  static void closeWindows() {
    const auto elements = GlobalFunc::getWndParentNode().getChildren();  // a copy: they go meanwhile
    for (const auto& element : elements)
      if (auto* window = dynamic_cast<Window*>(element->getScpObjectIndex())) window->onClose();
  }

  int frames = 0;
  const Callback countAnswers = callback([this] { ++answers; });
};
