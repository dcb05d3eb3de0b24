/*
 * Lists the normal stages whose scene files exist and starts a battle on the selected one. Opening
 * builds one row per file; a tap on a row passes it to the window's select, which keeps at most
 * one selected, and the start button reads that row's data.
 */
#include "UI/Debug/DebugEnterBattleWnd.h"

#include "Battle/BattleDefine.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Scene/SceneInf.h"
#include "Global/Scene/SceneNames.h"
#include "Global/State/BattleMode.h"
#include "UI/ListWindow.h"
#include "platform/io/files.h"

/// One of its rows: {sFileName, nSectionId}.
class DebugEnterBattleByLocal : public Cell {
  UI_VIEW(DebugEnterBattleByLocal, Cell)

 public:
  const Value& entry() const { return m_tDataIn; }
  void setCellStatus(bool selected) {
    show("con_BgSel", selected);
    show("con_BgNormal", !selected);
  }

 private:
  void updateUICell() override { setText("txtStroke_MapName", m_tDataIn["sFileName"]); }
  void _onSelectMapBegin() { parent<DebugEnterBattleWnd>()->select(*this); }
};

SCP_METHODS(DebugEnterBattleByLocal, _onSelectMapBegin)
SCP_METHODS(DebugEnterBattleWnd, _onBegain)

/// A chapter has ten stages: map01_1001 to map01_1010, map02_1011, ...
void DebugEnterBattleWnd::onOpen() {
  Table maps;
  for (int stage = 1; stage < 1000; ++stage) {
    // The division drops the remainder: stages 1 to 10 give chapter 1, and stage 11 gives 20 / 10
    // = 2.
    const int chapter = (stage + 9) / 10;
    const std::string name = BattleUtil::getBattleFileName(BT_MODE_NORMAL, chapter, 1000 + stage);
    // Numbers without a file are skipped, so the upper bound may lie far beyond the last stage.
    if (HXFileUtil::isFileExist("BattleSceneData/BattleNormal/" + name))
      maps.append(table({{"sFileName", name}, {"nSectionId", chapter}}));
  }
  showRows(*this, "tableCon_MiddleScroll", maps, newCell<DebugEnterBattleByLocal>);
}

void DebugEnterBattleWnd::select(DebugEnterBattleByLocal& row) {
  // The old row loses its mark before the selection changes. If the same row was tapped, the
  // selection becomes null and the row stays unmarked.
  if (m_tCurSelCell) m_tCurSelCell->setCellStatus(false);
  m_tCurSelCell = m_tCurSelCell.get() == &row ? nullptr : &row;
  if (m_tCurSelCell) row.setCellStatus(true);
}

void DebugEnterBattleWnd::_onBegain() {
  if (!m_tCurSelCell) return xlog("please select map-------------------->>>>>>");
  const Value& map = m_tCurSelCell->entry();
  const int chapter = map["nSectionId"].integer();
  // The battle data is made up here, with an empty loot list, because no server reply supplies it.
  // The chapter's number serves as scene id too.
  enterScene({.m_nChapterId = chapter,
              .m_nSceneId = chapter,
              .m_sFileName = map["sFileName"].textOr(""),
              .m_nBattleMode = BT_MODE_NORMAL,
              .m_tBattleData = table({{"bNotDebug", true}, {"tLootItemData", list()}})});
}
