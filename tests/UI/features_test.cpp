#include <gtest/gtest.h>

#include "Global/Scene/PopupQueue.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "UI/PopUp.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"
#include "tests/support/scene.h"
#include "tests/support/windows.h"

namespace {
ON_LOAD(addWindows({{"WndChatRoom", [] { Modules::call("WndChatRoom:onOpenWnd"); }}});)

class FeaturesTest : public testing::Test {
 protected:
  FeaturesTest() { showScene("SceneTown"); }
  static bool isOpen(const char* window) { return Modules::call(std::string(window) + ":isExist").truthy(); }
};

TEST_F(FeaturesTest, AFeatureWithoutAWindowShowsItsName) {
  Modules::call("WndDevilList:openDevilList", 5);
  Modules::call("WndFriends:onOpenWnd");
  EXPECT_TRUE(isOpen("WndDevilList"));
  EXPECT_FALSE(isOpen("WndChatRoom"));
  HXUIElement* window = GlobalFunc::getWndParentNode().getChildElement("WndDevilList");
  ASSERT_TRUE(window);
  EXPECT_EQ(dynamic_cast<HXUILabel*>(window->getChildElement("txtTitle"))->getText(),
            LangMgr::wndName("Devil"));
  EXPECT_EQ(Bridge::lastCall("WndDevilList", "openDevilList")->args->get(1), 5);

  runFor(0.6);
  tap({20, 20});
  EXPECT_FALSE(isOpen("WndFriends"));
  EXPECT_TRUE(isOpen("WndDevilList"));
  PopUp::top()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  EXPECT_FALSE(isOpen("WndDevilList"));
}

TEST_F(FeaturesTest, QueuesWaitUntilItIsClosed) {
  PopupQueue queue;
  std::string seen;
  queue.insert({.sName = "guide",
                .work = NamedFunctions::find("WndChatRoom:onOpenWnd"),
                .fChkFinish = callback([] { return !isOpen("WndChatRoom"); })});
  queue.insert({.sName = "next", .work = callback([&] { seen = "next"; })});
  queue.start();
  queue.step();
  queue.step();
  EXPECT_EQ(seen, "");
  PopUp::top()->dismiss(0);
  queue.step();
  EXPECT_EQ(seen, "next");
}
}  // namespace
