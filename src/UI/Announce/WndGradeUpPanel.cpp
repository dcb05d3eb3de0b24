#include "UI/Announce/WndGradeUpPanel.h"

#include "Global/Text/LangMgr.h"
#include "core/registry.h"

namespace {
constexpr int aboveWindows = 150;

OFFER(WndGradeUpPanel, openWnd, isExist)
OFFER(WndArmatrueCombatUp, onOpenWnd)
}  // namespace

SCP_METHODS(WndGradeUpPanel)
SCP_METHODS(WndArmatrueCombatUp)

void WndGradeUpPanel::openWnd(const Ref<Table>& levels) {
  removeOld(instance());
  open(levels);
}

void WndGradeUpPanel::onOpen() {
  const Table& levels = *m_levels;
  auto change = [&](std::string_view before, std::string_view after) {
    return levels[before].toText() + " → " + levels[after].toText();
  };
  setText("txtLevel", levels["nUpLevel"]);
  setText("txtMobility", change("nCurrMobility", "nUpMobility"));
  setText("txtMaxMobility", change("nCurrMaxMobility", "nUpMaxMobility"));
  for (auto attribute : {"Hp", "Attack", "Defense", "Crit", "Accurate"})
    setText(std::string("txt") + attribute, levels[std::string("n") + attribute]);
  std::string unlocked = levels["sCurrUnLock"].textOr("");
  setText("txtUnLock", unlocked.empty() ? "" : LangMgr::format("GRADEUP_UNLOCK", unlocked));
}

void WndArmatrueCombatUp::onOpenWnd(const Table& numbers) {
  if (!getRunningFrame()) return;
  auto [element, window] = createElement();
  window->setText("txtRise", "+" + numbers[2].toText());
  GlobalFunc::addInWndParentNode(element, true, aboveWindows);
}
