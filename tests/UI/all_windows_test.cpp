// Walks over all windows in tests/support/windows.h. To look at them:
//   WINDOW_PICTURES=/tmp build/release/tests --gtest_filter='AllWindows*'
#include <gtest/gtest.h>

#include <set>

#include <algorithm>
#include <cstdlib>

#include "Global/State/GlobalData.h"
#include "Global/View/Tips.h"
#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "UI/PopUp.h"
#include "UI/WindowKeys.h"
#include "platform/screen/screen.h"
#include "platform/ui/uisystem.h"
#include "platform/ui/widgets.h"
#include "tests/support/errors.h"
#include "tests/support/scene.h"
#include "tests/support/windows.h"

namespace {
/// What an open window may use and must give back.
struct Usage {
  // The defaults are measured when a Usage is built, so each Usage is a snapshot of that moment.
  // Comparing an early one with a fresh one shows what was left over in between.
  size_t windows = GlobalFunc::getWndParentNode().getChildren().size();
  size_t schedules = Director::scheduled().size(), actions = Director::acting().size();
  // Handlers can't be listed, so every pair of group and message from 1 to 127 is probed for a
  // wanted format. A window that forgets to give up one handler raises the count by one.
  int handlers = [] {
    int count = 0;
    for (int group = 1; group < 128; ++group)
      for (int message = 1; message < 128; ++message)
        count += ProtocolProcessorCommon::wantedFormat({group, message}) != nullptr;
    return count;
  }();
  bool isCovered = GlobalFunc::isSceneCovered();
  bool operator==(const Usage&) const = default;
};

// Each test starts from a town scene with a player record. The windows read both, so the record
// has to be there before the first one opens.
class AllWindows : public testing::Test {
 protected:
  AllWindows() {
    HXUIElement& map = *showScene("SceneTown").getChildElement("mainContainer");
    auto ground = HXUIImage::create();
    ground->setFile("map/map_ground_grass.png");
    ground->setContentSize({960, 640});
    ground->setPosition(480, 320);
    map.addChild(ground);
    GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
    GlobalData.m_tPlayerInfo->set("PlayerInfoBase", table({{"m_nPlayerId", 7},
                                                           {"m_sPlayerName", "阿飞"},
                                                           {"m_nPlayerLevel", 20},
                                                           {"m_nPlayerVipLevel", 3},
                                                           {"m_nPlayerGold", 5000},
                                                           {"m_nPlayerTickets", 300}}));
    // The member is declared further down but already has its value here, as member initialisers
    // run before the body of the constructor.
    if (pictures) Screen::useFont();
  }
  // The flag is static and would leak into later tests, also when an assertion ends a test early.
  ~AllWindows() override { PopUp::unattended = false; }

  static HXUIElement* find(const char* name) { return GlobalFunc::getWndParentNode().getChildElement(name); }
  // The window has to exist as soon as its call returns; only then does time pass, so that opening
  // animations end before it is used. A failed assertion leaves just this helper, which is why
  // callers wrap it in ASSERT_NO_FATAL_FAILURE.
  void open(const WindowCase& window) {
    window.open();
    ASSERT_TRUE(find(window.name)) << "isn't there when the call returns";
    runFor(0.6);
    if (window.use) window.use();
    runFor(0.2);
  }
  // A case's own way of closing comes first. Otherwise a pop-up is confirmed and a plain window
  // gets onClose. The window must still be open, since the result of find is used unchecked.
  void close(const WindowCase& window) {
    if (window.close) return window.close();
    auto* view = dynamic_cast<Window*>(find(window.name)->getScpObjectIndex());
    ASSERT_TRUE(view);
    if (auto* popUp = dynamic_cast<PopUp*>(view))
      popUp->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
    else
      view->onClose();
  }

  const char* const pictures = std::getenv("WINDOW_PICTURES");
};

/// Labels that stick out of the screen or of their button can't be read. Lists cut off theirs on purpose.
void expectReadable(const HXUIElement& element) {
  // Returning here skips the children as well, so nothing below a hidden element or a scrolling
  // list is judged.
  if (!element.getVisible() || dynamic_cast<const HXUIScrollContainer*>(&element)) return;
  if (auto* label = dynamic_cast<const HXUILabel*>(&element); label && !label->getText().empty()) {
    constexpr double rounding = 2;
    const Size size = label->getContentSize();
    // Both corners go through the label's whole chain of parents, so scaling and moving further up
    // count too.
    const Point low = label->convertToWorldSpace({0, 0}), high = label->convertToWorldSpace({size.w, size.h});
    const Rect seen = Director::visiblePart();
    EXPECT_TRUE(low.x >= seen.x - rounding && low.y >= seen.y - rounding &&
                high.x <= seen.x + seen.w + rounding && high.y <= seen.y + seen.h + rounding)
        << label->getText() << " leaves the screen";
    auto* button = dynamic_cast<const HXUIButton*>(label->getParentElement());
    // The label's width is brought to the button's units by its own scale: 120 wide at scale 0.5
    // takes 60 and fits a button of 100. Only a label directly inside a button is compared.
    EXPECT_TRUE(!button || size.w * label->getScaleX() <= button->getContentSize().w)
        << label->getText() << " is wider than its button";
  }
  for (const auto& child : element.getChildren()) expectReadable(*child);
}

// Layouts built without their window have empty labels, which expectReadable passes over. A short
// text makes it check their place.
void writeIntoLabels(HXUIElement& element) {
  if (auto* label = dynamic_cast<HXUILabel*>(&element); label && label->getText().empty())
    label->setText("10");
  for (const auto& child : element.getChildren()) writeIntoLabels(*child);
}

TEST_F(AllWindows, OpenCloseAndLeaveNothingBehind) {
  // Taken with the scene up and no window open yet, so it is the measure for every window in the
  // loop.
  const Usage before;
  for (const WindowCase& window : allWindows()) {
    SCOPED_TRACE(window.name);
    ASSERT_NO_FATAL_FAILURE(open(window));
    ASSERT_TRUE(find(window.name)) << "didn't wait for the player";
    expectReadable(*find(window.name));
    if (pictures) Screen::screenshot(std::string(pictures) + "/" + window.name + ".png");
    ASSERT_NO_FATAL_FAILURE(close(window));
    runFor(0.6);
    EXPECT_FALSE(find(window.name)) << "is still open";
    // Clears whatever else the window has opened, so that the comparison is about what clearing
    // can't undo, such as schedules or handlers.
    GlobalFunc::clearAllWnd();
    EXPECT_EQ(before, Usage()) << "after closing";

    ASSERT_NO_FATAL_FAILURE(open(window));
    // This time the window goes without its own closing path, as when a scene changes. The second
    // clearing takes what was added during the 0.1 seconds after the first.
    GlobalFunc::clearAllWnd();
    runFor(0.1);
    GlobalFunc::clearAllWnd();
    EXPECT_EQ(before, Usage()) << "after its scene was cleared";
  }
}

TEST_F(AllWindows, EscapeLeavesThem) {
  // These end a battle, and none runs here.
  const std::set<std::string_view> others{"WndArenaResult", "WndBattleResultStarType", "WndBiobaseGun"};
  for (const WindowCase& window : allWindows()) {
    if (others.contains(window.name)) continue;
    SCOPED_TRACE(window.name);
    ASSERT_NO_FATAL_FAILURE(open(window));
    Tips::hideLoading();
    for (int presses = 0; presses < 3 && find(window.name); ++presses) {  // another may lie over it
      WindowKeys::take(Keyboard::escape);
      // Gives a closing animation time to end, or the next press would meet a window that is
      // already on its way out.
      runFor(0.6);
    }
    EXPECT_FALSE(find(window.name));
    GlobalFunc::clearAllWnd();
  }
}

TEST_F(AllWindows, ShowWholeOnScreensOfAnyShape) {
  for (const Size screen : {Size{2340, 1080}, Size{800, 800}}) {
    Director::setFrameSize(screen);
    for (const WindowCase& window : allWindows()) {
      SCOPED_TRACE(std::string(window.name) + " on a screen " + std::to_string(int(screen.w)) + " wide");
      ASSERT_NO_FATAL_FAILURE(open(window));
      expectReadable(*find(window.name));
      GlobalFunc::clearAllWnd();
    }
  }
}

TEST_F(AllWindows, ScenesAndControlsShowWholeOnScreensOfAnyShape) {
  for (const Size screen : {Size{2340, 1080}, Size{1024, 768}}) {
    Director::setFrameSize(screen);
    for (const char* layout : {"SceneSplash", "SceneLogin", "SceneCreateRole", "SceneLoading", "WndLoading",
                               "CellNavigationBar", "CellGoldCount", "CellPlayerExpProg"}) {
      SCOPED_TRACE(layout);
      // The element is built from the layout alone and never joins the scene, so just the layout's
      // own places are tested.
      Ref<HXUIElement> root = HXUISystem::createElement(layout);
      writeIntoLabels(*root);
      expectReadable(*root);
    }
  }
}

TEST_F(AllWindows, ControlsKeepToTheEdgesOfTheScreen) {
  for (const Size screen : {Size{960, 640}, Size{2340, 1080}, Size{1024, 768}}) {
    Director::setFrameSize(screen);
    const Rect seen = Director::visiblePart();
    const double unit = Director::fitScale(true);
    // On 960 by 640 the bar reaches from 10 to 950 and from 620 to 640: 10 units are free on
    // either side and it touches the top. The stick keeps 30 and 50 units from the lower left
    // corner.
    HXUISystem::loadLayouts(R"(<Layouts><Container name="Edges" style="Whole">
      <Container name="stick" size="100,100" pos="30,50" edge="bottom left"/>
      <Container name="bar" size="940,20" pos="10,620" edge="top left right"/>
    </Container></Layouts>)");
    Ref<HXUIElement> root = HXUISystem::createElement("Edges");
    const Point stick = root->getChildElement("stick")->convertToWorldSpace({0, 0});
    EXPECT_NEAR(stick.x, seen.x + 30 * unit, 1e-6);
    EXPECT_NEAR(stick.y, seen.y + 50 * unit, 1e-6);
    const HXUIElement& bar = *root->getChildElement("bar");
    EXPECT_NEAR(bar.convertToWorldSpace({0, 0}).x, seen.x + 10 * unit, 1e-6);
    // The bar is bound to both sides, so its local 940 must stretch until 10 units are left at the
    // right. A bar that was merely moved would miss one of the two ends.
    EXPECT_NEAR(bar.convertToWorldSpace({940, 20}).x, seen.x + seen.w - 10 * unit, 1e-6);
    EXPECT_NEAR(bar.convertToWorldSpace({940, 20}).y, seen.y + seen.h, 1e-6);
  }
}

// onBuy is there so that one tap in the layout finds its handler, and onTick fails to show how an
// error inside a schedule is reported.
class CellMisspelt : public View {
  UI_VIEW(CellMisspelt, View)
  void onBuy() {}
  void onTick() { fail("no price"); }
};
SCP_METHODS(CellMisspelt, onBuy, onTick)

TEST_F(AllWindows, AHandlerOrScheduleThatIsMissingShowsBeforeItIsCalled) {
  auto& errors = expectErrors();
  using Lines = std::vector<std::string>;
  HXUISystem::loadLayouts(R"(<Layouts><Container name="CellMisspelt" tap="onBuy">
    <Button visible="false" tap="onBye"><Sequence><DelayTime duration="99" finish="onEnd"/></Sequence></Button>
  </Container></Layouts>)");
  auto [element, cell] = CellMisspelt::createElement();
  // Both names are reported on creation, though the button is hidden and the delay would end after
  // 99 seconds. Emptying the list lets the last check see new errors alone.
  EXPECT_EQ(std::exchange(errors, {}),
            (Lines{"CellMisspelt lacks the handler onBye", "CellMisspelt lacks the handler onEnd"}));
  GlobalFunc::addInWndParentNode(element);
  EXPECT_THROW(element->enableSchedule("onTock", 99), ScriptError);
  element->enableSchedule("onTick", 0.2);
  // Long enough for one call at 0.2 seconds and too short for a second at 0.4, hence exactly one
  // line.
  runFor(0.3);
  EXPECT_EQ(errors, Lines{"CellMisspelt.onTick: no price"});
}

TEST_F(AllWindows, PopUpsDoNotOutliveAFrameWithNobodyThere) {
  PopUp::unattended = true;
  for (const WindowCase& window : allWindows()) {
    SCOPED_TRACE(window.name);
    window.open();
    runFor(0.05);
    HXUIElement* element = find(window.name);
    // A window may be gone or may stay if it is no pop-up; what must not be left is a pop-up.
    EXPECT_FALSE(element && dynamic_cast<PopUp*>(element->getScpObjectIndex()));
    GlobalFunc::clearAllWnd();
  }
}
}  // namespace
