#include "UI/Announce/WndGradeUpPanel.h"

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "core/registry.h"

namespace {
constexpr int aboveWindows = 150;

OFFER(WndGradeUpPanel, openWnd, isExist)
OFFER(WndArmatrueCombatUp, onOpenWnd)

/// The next features of which players may know before they open; empty when there are none.
std::string comingFeatures(double level) {
  double next = 899;  // above that nothing ever opens
  std::string names;
  for (const auto& [key, opensAt] : GlobalData.m_tMenuOpenLevel) {
    const auto type = GlobalData.m_tMenuOpenType.find(key);
    if (type == GlobalData.m_tMenuOpenType.end() || !type->second.bSeeAtNext ||
        type->second.sOpenType != "openByLevel" || opensAt <= level || opensAt > next)
      continue;
    if (opensAt < next) names.clear();
    next = opensAt;
    names.append(names.empty() ? "" : "、").append(LangMgr::wndName(key));
  }
  return names.empty() ? "" : LangMgr::format("GRADEUP_NEXT", next, names);
}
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
  setText("txtNext", comingFeatures(levels["nUpLevel"].numberOr(0)));
}

void WndArmatrueCombatUp::onOpenWnd(const Table& numbers) {
  if (!getRunningFrame()) return;
  auto [element, window] = createElement();
  window->setText("txtRise", "+" + numbers[2].toText());
  GlobalFunc::addInWndParentNode(element, true, aboveWindows);
}
