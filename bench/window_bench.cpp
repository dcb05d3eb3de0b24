// What windows cost: opening a list of any length, and a frame while one stands open.
#include <benchmark/benchmark.h>

#include "Global/State/GlobalData.h"
#include "Records/Record.h"
#include "UI/ListWindow.h"
#include "tests/support/scene.h"

namespace {
class CellBenchRow : public Cell {
  UI_VIEW(CellBenchRow, Cell)
 public:
  void updateUICell() override { setText("txt", m_tDataIn["m_sDesc"]); }
};
SCP_METHODS(CellBenchRow)

class WndBenchList : public ListWindow {
  UI_WINDOW(WndBenchList, ListWindow)
 public:
  WndBenchList() : ListWindow({}, "PlayerOpenFund", {.table = "conTable", .cell = newCell<CellBenchRow>}) {}
  using ListWindow::m_list;

 private:
  /// The list is there already; a change marks it as new.
  void requestList() override {
    GlobalData.m_tPlayerInfo->child("PlayerOpenFund")->set("Cost", 1);
    openSch();
  }
  Ref<Table> getDataInfoList() override {
    return &GlobalData.m_tPlayerInfo->child("PlayerOpenFund")->get("OpenFundAwardList").table();
  }
};
SCP_METHODS(WndBenchList)

void storeRows(int64_t count) {
  auto rows = list();
  for (int64_t i = 0; i < count; ++i) rows->append(table({{"m_sDesc", "row"}}));
  GlobalData.m_tPlayerInfo->set("PlayerOpenFund", table({{"m_tOpenFundAwardList", rows}}));
}

void setUp() {
  showScene("SceneTown");
  HXUISystem::loadLayouts(R"(<Layouts>
    <Window name="WndBenchList" size="960,640">
      <TableContainer name="conTable_WndBenchList" size="400,400" cell="400,80"/></Window>
    <Container name="CellBenchRow" size="400,80">
      <Image pos="40,40"/><LabelTTF name="txt_CellBenchRow"/><LabelTTF/><Button/></Container>
  </Layouts>)");
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
}

/// From the opening to a filled screen, and away again.
void openList(benchmark::State& state) {
  setUp();
  for (auto _ : state) {
    state.PauseTiming();
    storeRows(state.range(0));
    state.ResumeTiming();
    WndBenchList* window = WndBenchList::open();
    while (!window->m_list.getCell(4)) Director::frame(0.1);
    window->remove();
    Director::frame(0.1);
  }
}
BENCHMARK(openList)->Arg(5)->Arg(50)->Arg(500);

void frameWithIdleWindows(benchmark::State& state) {
  setUp();
  storeRows(500);
  for (int64_t i = 0; i < state.range(0); ++i) WndBenchList::open();
  for (int i = 0; i < 100; ++i) Director::frame(0.1);
  for (auto _ : state) Director::frame(1.0 / 60);
}
BENCHMARK(frameWithIdleWindows)->Arg(0)->Arg(1);
}  // namespace
