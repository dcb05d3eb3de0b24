// Players sign in and make roles with taps and keys, in front of the practice server.
#include "UI/Login/SceneLogin.h"

#include "UI/Common/WndShowTip.h"
#include "UI/Login/SceneCreateRole.h"
#include "UI/Login/WndServerList.h"
#include "platform/ui/driver.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"
#include "tests/support/await.h"
#include "tests/support/login.h"
#include "tests/support/sdk.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;
using Steps = std::vector<std::string>;

ON_LOAD(addWindows({{"WndServerList", [] { WndServerList::open(Callback()); }}});)

class SceneLoginTest : public LoginFixture {
 protected:
  SceneLoginTest() {
    HttpTask::setScript({});  // the account server is asked, too
    for (auto scene : {"SceneLogin", "SceneCreateRole"})
      HXUISystem::loadUIFile("layouts/" + std::string(scene) + ".xml");
    NamedFunctions::replace("SceneCreateRole:createElement",
                            callback([] { return Value(SceneCreateRole::createElement().element); }));
    NamedFunctions::replace("SceneLogin:_getWndNOClick", callback<&SceneLogin::_getWndNOClick>());
  }
  ~SceneLoginTest() override { PopUp::unattended = false; }

  /// Requests of services run beside the game, in real time.
  template <class Condition>
  void runUntil(Condition met) {
    await(met, [this] { run(0.02); });
  }
  void show() {
    Ref<HXUIElement> scene = Director::newScene();
    scene->addChild(SceneLogin::createElement().element);
    Director::runScene(scene);
    runUntil([] { return bool(NetGlobalData.m_tServerList); });
  }
  void runUntilScene(const char* name) {
    runUntil([&] { return GlobalFunc::isSceneRunning(name); });
    run(0.1);
  }
  static void enter(const char* field, const char* text) {
    ASSERT_TRUE(Driver::tap(field));
    Driver::type(text);
  }
  static std::string textOf(const char* field) {
    return HXUITextField::scpTo(getRunningFrame()->getChildElement(field))->getText();
  }
  static bool isTypingIn(const char* field) {
    return HXUITextField::active() == getRunningFrame()->getChildElement(field);
  }
  /// What the empty password field says.
  static std::string passwordHint() {
    for (const auto& part : getRunningFrame()->getChildElement("fieldPassword_SceneLogin")->getChildren())
      if (auto* label = HXUILabel::scpTo(part.get())) return label->getText();
    return {};
  }
};

TEST_F(SceneLoginTest, ANewPlayerRegistersAndMakesARole) {
  Roles::create(server.memory(), "somebody", 2, "Anna", 1);
  show();
  EXPECT_TRUE(isTypingIn("fieldAccount_SceneLogin"));
  Driver::tap("txtServer_SceneLogin");
  run(0.5);
  tap(WndServerList::instance()->child("tabServers").convertToWorldSpace({300, 240}));  // the second
  EXPECT_FALSE(WndServerList::isExist());
  enter("fieldAccount_SceneLogin", "安娜");
  Driver::key(Keyboard::tab);
  Driver::type("secret");
  Driver::tap("btnRegister_SceneLogin");
  runUntilScene("SceneCreateRole");
  EXPECT_EQ(server.received(ACCOUNT_ThirdLogin)[0]->get("sChioceAreaId"), Value("CN_2"));
  EXPECT_TRUE(SceneLogin::isFinishSDKLogin());

  EXPECT_FALSE(textOf("fieldName_SceneCreateRole").empty());  // the server's proposal
  SceneCreateRole::setRandomName("Anna");
  Driver::tap("btnCreate_SceneCreateRole");
  run(0.5);
  EXPECT_TRUE(steps.empty()) << "the name is taken";
  boxes.clear();
  enter("fieldName_SceneCreateRole", "2");
  server.forgetReceived();
  for (int twice = 0; twice < 2; ++twice) Driver::key(Keyboard::enter);
  runUntil([this] { return steps == Steps{"battle"}; });
  ASSERT_EQ(server.received(ACCOUNT_CreateRoleActor).size(), 1u);
  EXPECT_EQ(server.received(ACCOUNT_CreateRoleActor)[0]->get("sPlayerName"), Value("Anna2"));
}

TEST_F(SceneLoginTest, TheLastAccountNeedsNoPasswordWhileItsSessionHolds) {
  Roles::create(server.memory(), "anna", 1, "Anna", 1)->set("bIsNew", false);
  show();
  server.accounts().signIn("anna", "secret");
  enter("fieldAccount_SceneLogin", "anna");
  enter("fieldPassword_SceneLogin", "secret");
  Driver::key(Keyboard::enter);
  runUntil([this] { return steps == Steps{"town"}; });
  run(5);  // the files are written
  LoginProcess::endLogin();
  steps.clear();

  NetGlobalData = {};  // the program starts anew
  NetGlobalData.setGlobalA();
  show();
  EXPECT_EQ(textOf("fieldAccount_SceneLogin"), "anna");
  EXPECT_EQ(passwordHint(), "已登录，可直接进入");
  Driver::tap("btnStart_SceneLogin");
  EXPECT_TRUE(SceneLogin::_getWndNOClick()->getVisible());
  runUntil([this] { return steps == Steps{"town"}; });
  run(2);  // the town is there
  LoginProcess::endLogin();

  server.accounts().signIn("anna", "secret");  // on another device
  server.forgetReceived();
  show();
  Driver::tap("btnStart_SceneLogin");
  runUntil([this] { return !boxes.empty(); });
  EXPECT_FALSE(SceneLogin::_getWndNOClick()->getVisible());
  run(0.5);
  show();  // it is shown anew after a loss in the game
  EXPECT_EQ(textOf("fieldAccount_SceneLogin"), "anna");
  EXPECT_TRUE(isTypingIn("fieldPassword_SceneLogin"));
  Driver::tap("btnStart_SceneLogin");
  run(1);
  EXPECT_EQ(sent(), "10/10");
}

TEST_F(SceneLoginTest, AnImpatientPlayerGetsInOnce) {
  Roles::create(server.memory(), "anna", 1, "Anna", 1)->set("bIsNew", false);
  server.accounts().signIn("anna", "secret");
  show();
  enter("fieldAccount_SceneLogin", "anna");
  enter("fieldPassword_SceneLogin", "secret");
  HttpTask::setScript(callback([](std::string_view) { return nil; }));
  Driver::key(Keyboard::enter);
  runUntil([this] { return !boxes.empty(); });  // there is no connection
  confirm();
  HttpTask::setScript({});
  runUntil([this] {
    Driver::key(Keyboard::enter);
    return steps == Steps{"town"};
  });
  EXPECT_EQ(server.received(ACCOUNT_ThirdLogin).size(), 1u);
}

TEST_F(SceneLoginTest, AWrongPasswordIsRefused) {
  server.accounts().signIn("anna", "secret");
  show();
  enter("fieldAccount_SceneLogin", "anna");
  enter("fieldPassword_SceneLogin", "guess");
  Driver::key(Keyboard::enter);
  runUntil(WndShowTip::isExist);
  EXPECT_FALSE(NetGlobalData.m_tThirdAuthorizeInfo);
  EXPECT_FALSE(SceneLogin::isRegistered());
  Driver::key(' ');
  Driver::type(" ");
  EXPECT_FALSE(WndShowTip::isExist());
  Driver::key(Keyboard::tab);
  Driver::type("ed");
  EXPECT_EQ(textOf("fieldPassword_SceneLogin"), "guessed");
}

TEST_F(SceneLoginTest, GetsIntoTheGameByItself) {
  PopUp::unattended = true;
  show();
  runUntil([this] { return steps == Steps{"battle"}; });
}

TEST_F(SceneLoginTest, ASecondTryAtTheServerListLeavesNoCover) {
  show();
  HttpTask::setScript(
      callback([this](std::string_view) { return isNetDown ? nil : Value(toJson(&server.directory())); }));
  isNetDown = true;
  bool refreshed = false;
  LoginProcess::connectIpd(callback([&] { refreshed = true; }));
  runUntil([this] { return !boxes.empty(); });
  isNetDown = false;
  confirm();
  runUntil([&] { return refreshed; });
  EXPECT_FALSE(SceneLogin::_getWndNOClick()->getVisible());
}

/// A phone, on which the channel's SDK signs in. The test answers for it.
class ChannelLogin : public SceneLoginTest {
 protected:
  ChannelLogin() {
    bindChannel({"isChannelLogin", "isReaLogin"});
    for (const char* name : {"anna", "bert"})
      Roles::create(server.memory(), name, 1, name, 1)->set("bIsNew", false);
  }
  /// Each sign-in ends the account's last session.
  void answer(const std::string& name) {
    const std::string session = server.accounts().signIn(name, "secret");
    answerAs("Channel", "login",
             toJson(table(
                 {{"thirdChannel", 9001}, {"sessionId", session}, {"uuId", session}, {"accountId", name}})));
  }
  void start() {
    Driver::tap("btnStart_SceneLogin");
    run(1);
  }
  void enterTown() {
    runUntil([this] { return !steps.empty(); });
    showScene("SceneTown");
    ASSERT_EQ(std::exchange(steps, {}), Steps{"town"});
    sent();
  }
};

TEST_F(ChannelLogin, WhoStartsTooEarlyEntersOnceHeIsSignedIn) {
  signIn("anna");
  NetGlobalData.m_tThirdAuthorizeInfo->set("thirdChannel", 9001);  // his last session still holds
  show();
  start();
  EXPECT_EQ(sent(), "");
  EXPECT_EQ(callsTo("Channel", "login"), "login() ");
  answer("anna");
  enterTown();
}

TEST_F(ChannelLogin, AnEndedSessionCostsOneMorePress) {
  show();
  answer("anna");
  server.accounts().signIn("anna", "secret");  // on another device
  start();
  confirm();
  start();
  EXPECT_EQ(callsTo("Channel", "login"), "login() login() ");
  answer("anna");
  enterTown();
}

TEST_F(ChannelLogin, AnSDKThatNeverAnswersIsAskedAgain) {
  show();
  start();
  start();  // under the loading tip
  EXPECT_EQ(callsTo("Channel", "login"), "login() ");
  run(15);
  start();
  EXPECT_EQ(callsTo("Channel", "login"), "login() login() ");
}

TEST_F(ChannelLogin, LateAnswersEndTheGameOnlyForAnotherAccount) {
  show();
  answer("anna");
  start();
  enterTown();
  answerAs("Channel", "login", "{}");
  answer("anna");
  loseConnection();
  ProtocolProcessorCommon::send_ProtocolProcessor(VIP_GetVipStatusData, table());
  runUntil([this] { return !server.received().empty(); });
  EXPECT_TRUE(boxes.empty());
  EXPECT_TRUE(steps.empty());
  EXPECT_EQ(sent().substr(0, 5), "10/30");

  answer("bert");
  run(1);
  EXPECT_EQ(steps, Steps{"login"});
  EXPECT_EQ(NetGlobalData.m_tThirdAuthorizeInfo->get("accountId"), "bert");
}

}  // namespace
