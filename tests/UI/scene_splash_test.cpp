#include "UI/Login/SceneSplash.h"

#include "Global/Text/LangMgr.h"
#include "platform/device/utility.h"
#include "tests/support/login.h"

namespace {
using Steps = std::vector<std::string>;

class SceneSplashTest : public LoginFixture {
 protected:
  SceneSplashTest() { requests.clear(); }
};

TEST_F(SceneSplashTest, LeadsToTheLoginScene) {
  SceneSplash::start();
  run(0.9);
  EXPECT_TRUE(requests.empty());
  run(2);
  std::erase_if(requests,
                [](const std::string& address) { return address.find("/novicelog?") != address.npos; });
  ASSERT_EQ(requests.size(), 2u);
  EXPECT_NE(requests[0].find("/update?"), std::string::npos);
  EXPECT_EQ(NetGlobalData.m_bExtUpdateRet, true);
  EXPECT_TRUE(PoktaCmUtil::getEncryptProtocol());
  EXPECT_EQ(steps, Steps{"login"});
  EXPECT_EQ(NetGlobalData.m_tLastLoginInfo->get("address"), Value("127.0.0.1"));
}

TEST_F(SceneSplashTest, AsksAgainWhileNothingAnswers) {
  isNetDown = true;
  SceneSplash::start();
  run(2);
  ASSERT_EQ(boxes.size(), 1u);
  EXPECT_EQ(boxes[0].text, LangMgr::get("TEXT_RECONNECT_UPDATE"));
  isNetDown = false;
  confirm();
  run(0.1);
  isNetDown = true;
  run(2);
  ASSERT_EQ(boxes.size(), 1u);
  EXPECT_EQ(boxes[0].text, LangMgr::get("TEXT_RECONNECT"));
  isNetDown = false;
  confirm();
  run(1);
  EXPECT_EQ(steps, Steps{"login"});
}

TEST_F(SceneSplashTest, AnUpdateTakesTheScreen) {
  NamedFunctions::replace("SceneAutoUpPanel:openSceneAutoUpPanel", callback([this] {
                            steps.push_back("update");
                            return true;
                          }));
  updateAnswer = R"({"updateRet": true})";
  HXUISystem::setPlatformInfo(GlobalDefine::Platform::PLATFORM_IOS);
  SceneSplash::start();
  run(3);
  EXPECT_EQ(steps, Steps{"update"});
}

}  // namespace
