#include "UI/Login/SceneSplash.h"

#include <cmath>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Scene/ResourcesManager.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/Login/SceneReturn.h"
#include "SDK/PostPlayerEvent.h"
#include "SDK/SDKManager.h"
#include "SDK/juxStatistic.h"
#include "core/registry.h"
#include "platform/device/utility.h"
#include "platform/ui/director.h"
#include "platform/ui/widgets.h"

SCP_METHODS(SceneSplash)

namespace {

constexpr int loadingSteps = 10;

/// In this order: later groups build on earlier ones.
constexpr const char* groups[] = {"Login",          "Global",        "Protocol", "ClientData",
                                  "ClientData_End", "Battle_Before", "UI_Before"};

}  // namespace

void SceneSplash::start() {
  Config::checkKeys();
  SDKManager::init();
  juxStatistic::init();
  PostPlayerEvent::init();
  AudioMgr::init();
  Ref<HXUIElement> scene = Director::newScene();
  scene->addChild(createElement().element);
  Director::runScene(scene);
}

void SceneSplash::onOpen() {
  const std::string sdk = SDKManager::getConfigValue("SDKVersion");
  setText("txtTitle", LangMgr::get("TEXT_APP_NAME"));
  setText("txtVersion", Config::getServerData("version") + "-dk" + sdk);
  showProgress(0);
  after(1, [this] { checkUpdate(); });
}

/// From here on message boxes and the loading tip are needed.
void SceneSplash::checkUpdate() {
  for (const char* window : {"WndShowTip", "WndShowLoadingTip"})
    ResourcesManager::loadXmlByName(window, true);
  ResourcesManager::doStartLoadingListQuick(false);
  LoginProcess::chkIsNeedUpdate(callback<&SceneSplash::loadGame>(this));
}

void SceneSplash::loadGame() {
  debuglog("the game loads");
  PostPlayerEvent::postEvent(PostPlayerEvent::event_loadscp);
  for (const char* group : groups) {
    ResourcesManager::loadXml(group);
    ResourcesManager::loadScp(group);
  }
  ResourcesManager::doStartLoadingStep(loadingSteps, callback<&SceneSplash::showProgress>(this),
                                       callback<&SceneSplash::onLoaded>(this));
}

void SceneSplash::showProgress(double loaded) {
  child<HXUIProgress>("pgsLoading").setPercentage(loaded * 100);
  setText("txtProgress", std::to_string(std::lround(loaded * 100)) + "%");
}

void SceneSplash::onLoaded() {
  PoktaCmUtil::setEncryptKey(Config::get("m_sProtocolKey").text());
  PoktaCmUtil::setEncryptProtocol(true);
  GlobalData.init();
  GlobalFunc::seeCGAnimation(GlobalFunc::IntroVideo::BeforeLogin, callback<&SceneSplash::fetchServers>());
  debuglog("the game is loaded");
  PostPlayerEvent::postEvent(PostPlayerEvent::event_loadscpSuccess);
}

void SceneSplash::fetchServers() {
  LoginProcess::connectIpd(callback([] { GlobalFunc::replaceSceneOf("SceneLogin"); }));
}
