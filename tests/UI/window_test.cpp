/*
 * Checks a window's life from opening to closing, using small windows declared here and laid out
 * by the string below them. They note what happens to them in the shared list `seen`, which the
 * fixture empties, and the tests compare that list with the expected order. Tests let time pass
 * with runFor, so a flight, put-off work or a countdown can be caught midway. The later tests look
 * at what a window covers in the scene and at the queues that go on once it has closed.
 */
#include "UI/Window.h"

#include <gtest/gtest.h>

#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"
#include "tests/support/controller.h"
#include "tests/support/errors.h"
#include "tests/support/scene.h"

namespace {
constexpr MessageId bought{61, 2};
std::vector<std::string> seen;

/// A pop-up that does a bit of everything.
class WndShop : public Window {
  UI_WINDOW(WndShop, Window)
 public:
  // Because it flies, the shop is entered some time after onOpen and still exists for a while
  // after onClose. Both flights take more than 0.1 s and are over within 0.3 s, which the tests
  // rely on.
  explicit WndShop(int page = 0)
      : Window({.panel = "con", .flyIn = Fly{{0, 0.5}}, .flyOut = Fly{{1, 0.5}}}), m_page(page) {}
  // Page 7 differs from the default 0, so a test can tell from txtPage that the shop was opened
  // through here.
  static void onOpenWnd() { open(7); }
  // The work belongs to this window: it still runs during the flight out, but remove() drops it.
  void later() {
    after(0.1, [] { seen.push_back("later"); });
  }

 private:
  // Registers for the reply once per shop, so with two shops open a single reply is noted twice.
  // The tick gives the window something scheduled that must end with it.
  void onOpen() override {
    regOne<&WndShop::parse_BuyOk>(bought);
    setText("txtPage", m_page);
    root().enableSchedule("onTick");
    seen.push_back("open");
  }
  void onEntered() override { seen.push_back("entered"); }
  void onClosed() override { seen.push_back("closed"); }
  void onTick() { ++m_ticks; }
  // Takes the click interval, so that tests can try to close the shop while it lasts.
  void onBuy() { EXPECT_TRUE(chkClickInterval()); }
  // A count of 0 removes the window while its own reply is still being handed out.
  void parse_BuyOk(const Table& reply) {
    seen.push_back("bought " + reply["nCount"].toText());
    if (reply["nCount"] == Value(0)) remove();
  }
  int m_page, m_ticks = 0;
};
// Both are reached by name: onTick through enableSchedule, onBuy through the tap attribute in the
// layout.
SCP_METHODS(WndShop, onTick, onBuy)

class WndFull : public Window {
  UI_WINDOW(WndFull, Window)
 public:
  // Hides the map and the controls of the scene for as long as it is open.
  WndFull() : Window({.cover = Cover::Scene}) {}
};
SCP_METHODS(WndFull)

class WndPopup : public Window {
  UI_WINDOW(WndPopup, Window)
 public:
  // Hides the sprites of the scene, and counts as a covering window in a battle too.
  WndPopup() : Window({.cover = Cover::Sprites}) {}
};
SCP_METHODS(WndPopup)

class CellWord : public Cell {
  // Notes its text when it is filled in, so the list shows which rows were really built.
  UI_VIEW(CellWord, Cell)
  void updateUICell() override { seen.push_back(m_tDataIn.toText()); }
};
SCP_METHODS(CellWord)

class WndWords : public Window {
  UI_WINDOW(WndWords, Window)
 public:
  using Window::addRowsOneByOne;
};
SCP_METHODS(WndWords)

class WndBroken : public Window {
  UI_WINDOW(WndBroken, Window)
 public:
  WndBroken() : Window({.cover = Cover::Scene}) {}

 private:
  // The layout has no such element, so child() throws in the middle of opening.
  void onOpen() override { child("btnThatNobodyDrew"); }
};
SCP_METHODS(WndBroken)

constexpr const char* layouts = R"(<Layouts>
  <Window name="WndShop" size="960,640" tapOutside="onClickOut" panel="con_WndShop">
    <Container name="con_WndShop" size="400,300" rel="0.5,0.5" anchor="0.5,0.5">
      <LabelTTF name="txtPage_WndShop"/>
      <Button name="btnBuy_WndShop" size="10,10" pos="100,100" tap="onBuy"/>
    </Container>
  </Window>
  <Window name="WndFull" size="960,640">
    <Container name="conCloseBtn"/><Container name="conBackBtn"/><Container name="conInfoBtn"/>
  </Window>
  <Window name="WndPopup" size="960,640"/>
  <Window name="WndWords" size="960,640">
    <TableContainer name="tab_WndWords" size="100,100" cell="100,20"/><LabelTTF name="txt_WndWords"/>
  </Window>
  <Container name="CellWord" size="100,20"/>
  <Window name="WndBroken" size="960,640">
    <Container name="conCloseBtn"/><Container name="conBackBtn"/><Container name="conInfoBtn"/>
  </Window>
</Layouts>)";

// The shop's panel of 400 x 300 is centred on 960 x 640 and spans 280 to 680 across and 170 to 470
// up, so 20, 20 lies outside it and 480, 320 is its middle.
constexpr Point outside{20, 20};

int count(std::string_view what) { return static_cast<int>(std::count(seen.begin(), seen.end(), what)); }
// Hands the reply to whatever has registered for it, with no server taking part.
void reply(int items) { ProtocolProcessorCommon::dispatch(bought, table({{"nCount", items}})); }
}  // namespace

class WindowTest : public testing::Test {
 protected:
  WindowTest() {
    seen.clear();
    showScene("SceneTown");
    HXUISystem::loadLayouts(layouts);
  }
};

TEST_F(WindowTest, LeavesNothingBehind) {
  WndShop* shop = WndShop::open(3);
  EXPECT_EQ(WndShop::instance(), shop);
  EXPECT_EQ(shop->child<HXUILabelTTF>("txtPage").getText(), "3");
  shop->later();
  // Arrives while the shop is still flying in and must be handled at once: "bought 5" comes before
  // "entered".
  reply(5);
  runFor(0.3);
  EXPECT_EQ(seen, (std::vector<std::string>{"open", "bought 5", "later", "entered"}));

  seen.clear();
  shop->later();
  shop->onClose();
  EXPECT_TRUE(WndShop::isExist());  // flies out first
  runFor(0.3);
  EXPECT_TRUE(WndShop::isClosed());
  // The shop is gone, so this reply must reach nobody and leave no note.
  reply(6);
  runFor(0.3);
  EXPECT_EQ(seen, (std::vector<std::string>{"later", "closed"}));
  // Neither the tick nor a flight may stay registered after the window.
  EXPECT_EQ(Director::scheduled().size(), 0u);
  EXPECT_EQ(Director::acting().size(), 0u);
}

TEST_F(WindowTest, WorkPutOffEndsWithTheWindow) {
  // The Ref keeps the object alive beyond remove(), so child() can still be called on it to see
  // that it throws.
  Ref<WndShop> shop = WndShop::open();
  shop->later();
  shop->remove();
  runFor(0.3);
  EXPECT_EQ(count("later"), 0);
  EXPECT_THROW(shop->child("con"), ScriptError);  // and the closed window says so
}

TEST_F(WindowTest, RowsBeginAnewAndHoldUpNoOtherWork) {
  WndWords* window = WndWords::open();
  auto old = list();
  for (int i = 0; i < 50; ++i) old->append("old");
  // One of the fifty rows is built in the half second before the second call, which must drop the
  // other 49. That is why "old" is expected once, and why the table ends with two cells.
  window->addRowsOneByOne("tab", old, newCell<CellWord>, 1);
  after(0, [] { seen.push_back("other work"); });
  runFor(0.5);
  window->addRowsOneByOne("tab", list({"a", "b"}), newCell<CellWord>);
  runFor(3);
  // What ran matters here and not in which order, so the notes are sorted before they are
  // compared.
  std::ranges::sort(seen);
  EXPECT_EQ(seen, (std::vector<std::string>{"a", "b", "old", "other work"}));
  EXPECT_EQ(window->child<HXUITableContainer>("tab").getCellCount(), 2);
}

TEST_F(WindowTest, ACountdownEndsOnceUnlessAnotherTakesItsPlace) {
  WndWords* window = WndWords::open();
  const double now = static_cast<double>(Clock::seconds());
  window->showCountdown("txt", now + 1, [] { seen.push_back("replaced"); });
  // Takes over the same label, so the first callback must not run although its time passes too. 62
  // seconds left read as 01:02, and after 70 seconds the label rests at 00:00.
  window->showCountdown("txt", now + 62, [] { seen.push_back("ended"); });
  EXPECT_EQ(window->child<HXUILabel>("txt").getText(), "01:02");
  runFor(70);
  EXPECT_EQ(window->child<HXUILabel>("txt").getText(), "00:00");
  EXPECT_EQ(seen, std::vector<std::string>{"ended"});
}

TEST_F(WindowTest, AnotherButtonsGuardDoesNotHoldTheCloseButton) {
  WndShop::open();
  runFor(0.5);
  // The tap takes the click interval in onBuy, and the close right after it must not be refused
  // because of that.
  WndShop::instance()->child("btnBuy").tap();
  WndShop::instance()->onClose();
  runFor(0.3);
  EXPECT_TRUE(WndShop::isClosed());
}

TEST_F(WindowTest, AQueueSaysWhenItCannotWaitForAWindow) {
  // Kept as a reference because the errors are added later, while the queue is stepping.
  const auto& errors = expectErrors();
  // Only the opener is registered. To wait for the window the queue also needs WndPopup:isExist,
  // and it must report the lack once, not at each step.
  NamedFunctions::add("WndPopup:open", callback([] { WndPopup::open(); }));
  PopupQueue queue;
  queue.insert(popupOf("WndPopup:open"));
  queue.start();
  queue.step();
  queue.step();
  EXPECT_EQ(errors, std::vector<std::string>{"WndPopup:isExist missing"});
}

TEST_F(WindowTest, MayCloseItselfInItsReply) {
  WndShop::open();
  // A second open() adds another shop instead of replacing the first. Each removes itself during
  // the reply, and neither may be skipped because of the other.
  WndShop::open();
  reply(0);
  EXPECT_EQ(count("bought 0"), 2);
  EXPECT_EQ(count("closed"), 2);
}

TEST_F(WindowTest, OutsideTapClosesOnceAndNotTooEarly) {
  WndShop::open();
  runFor(0.3);
  // Too early: 0.3 s after opening, a tap outside is ignored. At 0.9 s the first of two taps
  // closes the shop, and the second meets it flying out and must not close it again.
  tap(outside);
  runFor(0.3);
  EXPECT_TRUE(WndShop::isExist());
  tap({480, 320});
  runFor(0.3);
  EXPECT_TRUE(WndShop::isExist());
  tap(outside);
  tap(outside);
  runFor(0.3);
  EXPECT_EQ(count("closed"), 1);
}

TEST_F(WindowTest, OutsideTapDuringAClickIntervalIsNotLost) {
  WndShop* shop = WndShop::open();
  runFor(1);
  // The point 5, 5 is the middle of the 10 x 10 button. Its click interval has just begun when the
  // tap outside follows.
  tap(shop->child("btnBuy").convertToWorldSpace({5, 5}));
  tap(outside);
  runFor(0.3);
  EXPECT_TRUE(WndShop::isClosed());
}

TEST_F(WindowTest, DoubleTapOnCloseClosesOnce) {
  WndShop* shop = WndShop::open();
  runFor(0.5);
  shop->onClose();
  shop->onClose();
  runFor(0.3);
  EXPECT_EQ(count("closed"), 1);
}

TEST_F(WindowTest, OtherCodeActsOnAWindowThatMayBeOpen) {
  // Without an open window these three do nothing, not even show. showForce opens one, and the
  // page 7 found below shows that it went through onOpenWnd.
  for (OutSide kind : {OutSide::close, OutSide::hide, OutSide::show}) WndShop::dealOutSide(kind);
  EXPECT_TRUE(WndShop::isClosed());
  WndShop::dealOutSide(OutSide::showForce);
  ASSERT_TRUE(WndShop::isExist());
  EXPECT_EQ(WndShop::instance()->child<HXUILabel>("txtPage").getText(), "7");
  WndShop::dealOutSide(OutSide::hide);
  EXPECT_FALSE(WndShop::instance()->root().getVisible());
  WndShop::dealOutSide(OutSide::showForce);
  EXPECT_TRUE(WndShop::instance()->root().getVisible());
  // No time runs before the check, so this way of closing does not wait for a flight out.
  WndShop::dealOutSide(OutSide::close);
  EXPECT_TRUE(WndShop::isClosed());
}

TEST_F(WindowTest, TellsTutorialsWhereItsElementsAre) {
  EXPECT_TRUE(WndShop::getPosition("btnBuy").isNil());
  WndShop::open();
  runFor(0.3);
  Value place = WndShop::getPosition("btnBuy");
  // Places are fractions of the scene, counted from 1 in the list. The panel's left edge is at 280
  // and the button 100 further, so 380 / 960 is about 0.396; upwards it is 270 / 640, about 0.422.
  EXPECT_NEAR(place[1].number(), (480 - 200 + 100) / 960.0, 1e-9);
  EXPECT_NEAR(place[2].number(), (320 - 150 + 100) / 640.0, 1e-9);
  EXPECT_TRUE(WndShop::getPosition("btnSell").isNil());
}

TEST_F(WindowTest, NamesTheElementThatIsMissing) {
  WndShop* shop = WndShop::open();
  // Gives the message of the ScriptError that the work throws, or "none" if it ends normally.
  auto errorOf = [](auto work) -> std::string {
    try {
      work();
    } catch (const ScriptError& e) {
      return e.what();
    }
    return "none";
  };
  EXPECT_EQ(errorOf([&] { shop->child("btnSell"); }), "WndShop: element 'btnSell' is missing");
  EXPECT_EQ(errorOf([&] { shop->child<HXUIImage>("btnBuy"); }), "WndShop: element 'btnBuy' is a HXUIButton");
  // findChild gives null for an element that child would report as missing.
  EXPECT_EQ(shop->findChild("btnSell"), nullptr);
}

// ---- covering

TEST_F(WindowTest, CoveredSceneShowsWhenTheLastFullScreenWindowHasClosed) {
  auto shown = [] {
    return GlobalFunc::getMapNode().getVisible() && GlobalFunc::getControlParentNode().getVisible();
  };
  WndFull* below = WndFull::open();
  WndFull* above = WndFull::open();
  WndPopup* popup = WndPopup::open();
  EXPECT_FALSE(shown());
  popup->remove();
  above->remove();
  // One full-screen window is still open, so the closing of another must not uncover the scene.
  EXPECT_FALSE(shown());
  EXPECT_TRUE(GlobalFunc::isSceneCovered());
  below->remove();
  EXPECT_TRUE(shown());
  EXPECT_FALSE(GlobalFunc::isSceneCovered());
}

TEST_F(WindowTest, SpritesShowWhenTheLastPopupHasClosed) {
  const auto town = NotingController::start();
  const std::vector<bool>& visible = town->spritesShown;
  WndPopup* first = WndPopup::open();
  WndPopup* second = WndPopup::open();
  second->remove();
  // Closing the second pop-up adds no note, because the first still hides the sprites.
  EXPECT_EQ(visible, (std::vector<bool>{false, false}));
  first->remove();
  EXPECT_EQ(visible, (std::vector<bool>{false, false, true}));
}

TEST_F(WindowTest, MenusShowWhenNothingCoversTheSceneAnyMore) {
  bool menu = true;
  NamedFunctions::replace("CellMainMenu:setCanSee", callback([&](bool show) { menu = show; }));
  WndFull* below = WndFull::open();
  // Opens and closes above the full-screen window, which must keep the menu hidden.
  WndPopup::open()->remove();
  EXPECT_FALSE(menu);
  below->remove();
  EXPECT_TRUE(menu);
}

TEST_F(WindowTest, SceneSwitchUndoesCovers) {
  WndFull::open();
  // The window is never closed by hand, so the change of scene itself has to lift its cover.
  showScene("SceneBattle");
  EXPECT_FALSE(GlobalFunc::isSceneCovered());
  EXPECT_TRUE(GlobalFunc::getMapNode().getVisible());
}

TEST_F(WindowTest, ThatFailsToOpenLeavesNothing) {
  const auto& errors = expectErrors();
  // The error is reported and does not leave open(), so the checks below are reached. The cover
  // must be undone as well.
  WndBroken::open();
  EXPECT_TRUE(WndBroken::isClosed());
  EXPECT_FALSE(GlobalFunc::isSceneCovered());
  EXPECT_EQ(
      std::ranges::count(errors, "WndBroken.onEnter: WndBroken: element 'btnThatNobodyDrew' is missing"), 1);
}

// ---- queues behind windows

TEST_F(WindowTest, QueuedPopupsGoOnAfterOneThatFailedToOpen) {
  expectErrors();
  auto insert = [](std::string name, Callback work, Callback finished) {
    GlobalFuncOrder::insertRecordSpecial({.sName = name, .work = work, .fChkFinish = finished});
  };
  // Two entries fail in different ways, one while its window opens and one before there is any
  // window. Both count as finished because WndBroken is closed, so the start and two checks are
  // enough to reach the shop.
  insert("broken", callback([] { WndBroken::open(); }), callback<&WndBroken::isClosed>());
  insert("missing", callback([] { fail("no such window"); }), callback<&WndBroken::isClosed>());
  insert("shop", callback<&WndShop::onOpenWnd>(), callback<&WndShop::isClosed>());
  GlobalFuncOrder::startRecordSpecial();
  GlobalFuncOrder::chkRecordSpecial();
  GlobalFuncOrder::chkRecordSpecial();
  EXPECT_TRUE(WndShop::isExist());
}

TEST_F(WindowTest, TownQueueMayCloseWhatIsOpenFirst) {
  WndShop::open();
  GlobalFuncOrder::startRecord(false);
  EXPECT_TRUE(WndShop::isExist());
  // The flag makes the queue close the shop first, at once and without a flight; with false the
  // shop stayed.
  GlobalFuncOrder::startRecord(true);
  EXPECT_TRUE(WndShop::isClosed());
}

TEST_F(WindowTest, EveryWindowThatClosesInATownLetsQueuedPopupsIn) {
  WndShop::open()->remove();
  EXPECT_TRUE(GlobalData.m_tRecordToDoSpecial.isRunning());
}

TEST_F(WindowTest, InABattleOnlyACoveringWindowDoes) {
  showScene("SceneBattle");
  WndShop::open()->remove();
  EXPECT_FALSE(GlobalData.m_tRecordToDoSpecial.isRunning());
  // The shop covers nothing, so its closing left the queue alone. This pop-up covers the sprites,
  // and its closing starts the queue.
  WndPopup::open()->remove();
  EXPECT_TRUE(GlobalData.m_tRecordToDoSpecial.isRunning());
}

TEST_F(WindowTest, OneThatLeavesWithItsSceneLetsNothingIn) {
  WndFull::open();
  // The window goes because its scene does, which must not count as a closing that starts the
  // queue.
  showScene("SceneBattle");
  EXPECT_FALSE(GlobalData.m_tRecordToDoSpecial.isRunning());
}
