#include "UI/PopUp.h"

#include <gtest/gtest.h>

#include "Global/Util/Modules.h"
#include "UI/Common/WndShowAutoTip.h"
#include "UI/Common/WndShowLoadingTip.h"
#include "UI/Common/WndShowTip.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"
#include "tests/support/scene.h"

namespace {
using namespace GlobalDefine::MsgBoxRet;
constexpr Point beside{20, 20}, yes{595, 250}, no{365, 250}, only{480, 250};

class PopUpTest : public testing::Test {
 protected:
  PopUpTest() { showScene("SceneTown"); }
  ~PopUpTest() override { PopUp::unattended = false; }
  /// Notes the answer and whether the box had gone by then.
  Callback noted() {
    return callback([this](int answer, const Value& data) {
      answers += std::to_string(answer) + data.toText() + (WndShowTip::isExist() ? "? " : " ");
    });
  }
  std::string answers;
};

TEST_F(PopUpTest, ABoxLeavesAndThenAnswersOnce) {
  struct {
    Tips::Kind kind;
    Value data;
    Point tapped;
    const char* answer;  // "": it stays open
  } const cases[] = {
      {Tips::YesOrNo, "d", yes, "1d "},    {Tips::YesOrNo, "d", no, "0d "},
      {Tips::YesOrNo, "d", beside, "0d "}, {Tips::YesOrNo, true, beside, ""},
      {Tips::Yes, "d", only, "1d "},       {Tips::Yes, "d", beside, ""},
      {Tips::YesHight, "d", only, "1d "},  {Tips::YesHightNoCloseOut, "d", beside, ""},
  };
  for (const auto& c : cases) {
    answers.clear();
    WndShowTip::openWnd(c.kind, "金币不足", noted(), c.data);
    runFor(0.6);
    tap(c.tapped);
    EXPECT_EQ(answers, c.answer) << c.kind << c.tapped.x;
    EXPECT_EQ(WndShowTip::isExist(), answers.empty());
    GlobalFunc::clearAllWnd();
    EXPECT_EQ(answers, c.answer) << "called back when it was cleared away";
  }
}

TEST_F(PopUpTest, ABoxThatOnlyInformsClosesByATapBesideIt) {
  for (Tips::Kind kind : {Tips::Yes, Tips::YesHightNoCloseOut}) {
    WndShowTip::openWnd(kind, "购买成功");
    runFor(0.6);
    tap(beside);
    EXPECT_EQ(WndShowTip::isExist(), kind != Tips::Yes);
  }
}

TEST_F(PopUpTest, FreeButtonsCallTheirOwnFunction) {
  Callback left = callback([this](const Value& data) { answers += "left" + data.toText(); });
  Callback right = callback([this](const Value& data) { answers += "right" + data.toText(); });
  auto look = table({{"sTextInfo", "刷新"}, {"sImgBg", "common/button/btn_blue_144.png"}});
  auto call = [](const Callback& f, int data) {
    return table({{"fCallBackFunc", f}, {"tCallBackDataIn", data}});
  };
  WndShowTip::openMultiTipWindow({"不继承", "", left, 1}, {"继承", "", right, 2}, "是否继承？");
  runFor(0.6);
  tap(yes);
  WndShowTip::openWndMulti(*look, *look, *call(left, 3), *call(right, 4), "刷新？");
  runFor(0.6);
  tap(no);
  WndShowTip::openWndMulti(*look, *look, *call(left, 5), *call(right, 6), "刷新？");
  runFor(0.6);
  tap(beside);
  EXPECT_EQ(answers, "right2left3");
  EXPECT_TRUE(WndShowTip::isClosed());
}

TEST_F(PopUpTest, ABoxThatNobodyCouldSeeComesBackInTheNextScene) {
  HXUISystem::loadLayouts(R"(<Layouts><Frame name="SceneNext" size="960,640"/></Layouts>)");  // has no layers
  WndShowTip::openWnd(Tips::Yes, "旧的", noted(), "old");
  runFor(1);
  GlobalFunc::replaceSceneByName("SceneNext");
  WndShowTip::openWnd(Tips::YesHightNoCloseOut, "网络已断开", noted(), "lost");
  runFor(1);
  ASSERT_TRUE(GlobalFunc::isSceneRunning("SceneNext"));
  ASSERT_TRUE(WndShowTip::isExist());
  tap(only);
  EXPECT_FALSE(WndShowTip::isExist());
  EXPECT_EQ(answers, "1lost ");
}

TEST_F(PopUpTest, SeveralBoxesAreAnsweredFromTheTop) {
  WndShowTip::openWnd(Tips::Yes, "一", noted(), 1);
  WndShowTip::openWnd(Tips::Yes, "二", noted(), 2);
  runFor(0.6);
  tap(only);
  EXPECT_TRUE(WndShowTip::isExist());
  tap(only);
  EXPECT_EQ(answers, "12? 11 ");
}

TEST_F(PopUpTest, WithNobodyThereTheyAnswerThemselvesInTheNextFrame) {
  PopUp::unattended = true;
  WndShowTip::openWnd(Tips::YesOrNo, "是否购买？", noted());
  WndShowTip::openWnd(Tips::Yes, "需要重新登录", noted());
  EXPECT_TRUE(WndShowTip::isExist());
  EXPECT_EQ(answers, "");
  runFor(0.05);
  EXPECT_FALSE(WndShowTip::isExist());
  EXPECT_EQ(answers, "0nil? 1nil ");
}

TEST_F(PopUpTest, ALongTextScrollsAndItsButtonStaysOnTheScreen) {
  std::string text;
  for (int i = 0; i < 100; ++i) text += "改装零件 * 3<BR>0</BR>";
  WndShowTip::openWnd(Tips::Yes, text);
  runFor(0.6);
  EXPECT_TRUE(Driver::tap("btnRight_WndShowTip"));
  EXPECT_FALSE(WndShowTip::isExist());
}

TEST_F(PopUpTest, NoticesGoByThemselvesAndTakeNoTouches) {
  WndShowTip::openWnd(Tips::Yes, "购买成功");
  runFor(0.6);
  auto notices = [] { return GlobalFunc::getWndParentNode().getChildren().size() - WndShowTip::isExist(); };
  for (const char* text : {"一", "二", "二"}) WndShowAutoTip::openWnd(text);
  EXPECT_EQ(notices(), 2u);
  tap(only);
  EXPECT_FALSE(WndShowTip::isExist());
  runFor(3);
  EXPECT_EQ(notices(), 0u);
}

TEST_F(PopUpTest, TheLoadingTipKeepsTouchesFromWindowsButNotFromBoxes) {
  WndShowLoadingTip::openWnd();
  WndShowLoadingTip::chgRemark("正在连接服务器……");
  auto button = HXUIButton::create();
  button->setContentSize({960, 640});
  button->setPosition(480, 320);
  button->setTouchHandler(HXUIElement::Touch::Tap, "none");
  GlobalFunc::getControlParentNode().addChild(button);
  tap(beside);  // a touch that got through would report the missing handler

  WndShowTip::openWnd(Tips::YesHight, "请重新登录", noted());
  runFor(0.6);
  tap(only);
  EXPECT_EQ(answers, "1nil ");
  EXPECT_TRUE(WndShowLoadingTip::isExist());
  WndShowLoadingTip::closWndOut();
  EXPECT_FALSE(WndShowLoadingTip::isExist());
  WndShowLoadingTip::closWndOut();
}

TEST_F(PopUpTest, TheLoadingTipEndsByItself) {
  auto ends = [](std::optional<double> seconds) {
    double shown = 0;
    for (WndShowLoadingTip::openWnd(seconds); WndShowLoadingTip::isExist(); shown += 0.5) runFor(0.5);
    return shown;
  };
  EXPECT_NEAR(ends({}), 15, 0.5);
  EXPECT_NEAR(ends(3), 3, 0.5);
  WndShowLoadingTip::openWnd(1);
  WndShowLoadingTip::openWnd(10);
  runFor(5);
  EXPECT_TRUE(WndShowLoadingTip::isExist());
}
}  // namespace
