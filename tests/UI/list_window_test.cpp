#include "UI/ListWindow.h"

#include <gtest/gtest.h>

#include "Global/State/GlobalData.h"
#include "Records/Record.h"
#include "platform/ui/widgets.h"
#include "tests/support/scene.h"

namespace {
int requests = 0;

class CellPack : public Cell {
  UI_VIEW(CellPack, Cell)
 public:
  void updateUICell() override { setText("txt", m_tDataIn["m_sDesc"]); }
  std::string text() { return child<HXUILabel>("txt").getText(); }
};
SCP_METHODS(CellPack)

class WndPacks : public ListWindow {
  UI_WINDOW(WndPacks, ListWindow)
 public:
  explicit WndPacks(std::optional<Fly> flyIn = {})
      : ListWindow({.panel = "con", .flyIn = flyIn}, "PlayerOpenFund",
                   {.table = "conTable", .cell = newCell<CellPack>, .onScreen = 5}, 0) {}
  using ListWindow::m_list;
  using ListWindow::openSch;

  std::vector<int> built() {
    std::vector<int> tags;
    for (int tag = 0; tag < m_list.getCount(); ++tag)
      if (m_list.getCell(tag)) tags.push_back(tag);
    return tags;
  }

 private:
  void onOpen() override {}  // as windows do that have something of their own to do
  void requestList() override { ++requests; }
  Ref<Table> getDataInfoList() override {
    const Value& packs = GlobalData.m_tPlayerInfo->child("PlayerOpenFund")->get("OpenFundAwardList");
    return packs.isTable() ? &packs.table() : nullptr;
  }
};
SCP_METHODS(WndPacks)

using Tags = std::vector<int>;

void storePacks(int count) {
  auto packs = list();
  for (int i = 0; i < count; ++i) packs->append(table({{"m_sDesc", "pack " + std::to_string(i)}}));
  GlobalData.m_tPlayerInfo->set("PlayerOpenFund",
                                table({{"m_nCost", count}, {"m_tOpenFundAwardList", packs}}));
}
}  // namespace

class ListWindowTest : public testing::Test {
 protected:
  ListWindowTest() {
    requests = 0;
    showScene("SceneTown");
    HXUISystem::loadLayouts(R"(<Layouts>
      <Window name="WndPacks" size="960,640"><Container name="con_WndPacks" size="400,300">
        <TableContainer name="conTable_WndPacks" size="400,200" cell="400,50"/></Container></Window>
      <Container name="CellPack" size="400,50"><LabelTTF name="txt_CellPack"/></Container>
    </Layouts>)");
    GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
    storePacks(3);  // left by an earlier opening
  }
  /// Opens the window and answers its request.
  WndPacks& openWith(int packs) {
    WndPacks* window = WndPacks::open();
    storePacks(packs);
    window->openSch();
    Director::frame(0.01);
    return *window;
  }
};

TEST_F(ListWindowTest, AsksForItsListAndShowsNothingBeforeTheReply) {
  WndPacks* window = WndPacks::open();
  runFor(1);
  EXPECT_EQ(requests, 1);
  EXPECT_EQ(window->m_list.getCount(), 0);
  window->remove();
  WndPacks::open();
  EXPECT_EQ(requests, 2);
}

TEST_F(ListWindowTest, BuildsOneCellATickAndOnlyThoseOnScreen) {
  WndPacks& window = openWith(20);
  EXPECT_EQ(window.m_list.getCount(), 20);
  EXPECT_EQ(window.built(), (Tags{0}));
  Director::frame(0.01);
  EXPECT_EQ(window.built(), (Tags{0, 1}));
  runFor(1);
  EXPECT_EQ(window.built(), (Tags{0, 1, 2, 3, 4}));
  EXPECT_EQ(window.m_list.getCell<CellPack>(4)->text(), "pack 4");
  window.m_list.moveToSelTag(9);
  runFor(1);
  EXPECT_EQ(window.built(), (Tags{0, 1, 2, 3, 4, 9, 10, 11, 12, 13}));
}

TEST_F(ListWindowTest, WaitsForItsFlightAndForItsPollInterval) {
  WndPacks* window = WndPacks::open(Fly{{0, 0.5}, 0.2});
  storePacks(1);
  window->openSch();
  runFor(0.15);
  EXPECT_EQ(window->m_list.getCount(), 0);
  runFor(0.1);
  EXPECT_EQ(window->m_list.getCount(), 1);
  storePacks(2);
  window->openSch();
  Director::frame(0.01);
  EXPECT_EQ(window->m_list.getCount(), 1);
  runFor(0.2);
  EXPECT_EQ(window->m_list.getCount(), 2);
}

TEST_F(ListWindowTest, RemovedRowClosesTheGap) {
  WndPacks& window = openWith(6);
  runFor(0.5);
  window.m_list.removeCellByTag(2);
  runFor(0.5);
  std::vector<std::string> shown;
  window.m_list.forEachCell<CellPack>([&](CellPack& cell) { shown.push_back(cell.text()); });
  EXPECT_EQ(shown, (std::vector<std::string>{"pack 0", "pack 1", "pack 3", "pack 4", "pack 5"}));
  EXPECT_EQ(window.m_list.getTagByKey(4), 2);  // lists count from 1
  EXPECT_EQ(window.m_list.getTagByKey(3), std::nullopt);
  EXPECT_EQ(window.m_list.getCellDataByTag(2)["m_sDesc"], Value("pack 3"));
}

TEST_F(ListWindowTest, RefreshesBuiltCellsOnly) {
  WndPacks& window = openWith(20);
  runFor(0.5);
  for (int tag : {1, 15}) {
    Record::from(window.m_list.getCellDataByTag(tag))->set("Desc", "changed");
    window.m_list.refreshCellByTag(tag);
  }
  EXPECT_EQ(window.m_list.getCell<CellPack>(1)->text(), "changed");
  EXPECT_EQ(window.m_list.getCell(15), nullptr);
}

TEST_F(ListWindowTest, AnEmptyReplyEmptiesTheList) {
  WndPacks& window = openWith(5);
  runFor(0.5);
  storePacks(0);
  window.openSch();
  runFor(0.5);
  EXPECT_EQ(window.m_list.getCount(), 0);
}

TEST_F(ListWindowTest, NewCellsPopUpUnlessATutorialRuns) {
  GlobalData.m_tTeach.m_bTeach = true;
  WndPacks& window = openWith(2);
  EXPECT_TRUE(window.m_list.getCell(0)->root().getVisible());
  GlobalData.m_tTeach.m_bTeach = false;
  Director::frame(0.01);
  HXUIElement& second = window.m_list.getCell(1)->root();
  EXPECT_FALSE(second.getVisible());
  runFor(0.1);
  EXPECT_TRUE(second.getVisible());
  EXPECT_GT(second.getScaleX(), 1.05);
  runFor(0.2);
  EXPECT_EQ(second.getScaleX(), 1);
}

TEST_F(ListWindowTest, FollowsTheWheelAndKeepsItsPlaceWhenItIsRedrawn) {
  WndPacks& window = openWith(20);
  auto& rows = window.child<HXUITableContainer>("conTable");
  const Point onList = rows.convertToWorldSpace({100, 100});
  Touch::turnWheel(onList + Point{500, 0}, -5);
  EXPECT_EQ(rows.getCurrentRowIndex(), 1);
  Touch::turnWheel(onList, -5);
  EXPECT_EQ(rows.getCurrentRowIndex(), 7);

  storePacks(19);
  window.openSch();
  runFor(1);
  EXPECT_EQ(window.built(), (Tags{6, 7, 8, 9, 10}));

  auto packs = list();
  for (int i = 0; i < 12; ++i) packs->append(table());
  showRows(window, "conTable", *packs, newCell<CellPack>);
  EXPECT_EQ(rows.getCellCount(), 12);
  EXPECT_EQ(rows.getCurrentRowIndex(), 7);
  showRows(window, "conTable", *list({table(), table()}), newCell<CellPack>);
  EXPECT_EQ(rows.getCurrentRowIndex(), 1);
}
