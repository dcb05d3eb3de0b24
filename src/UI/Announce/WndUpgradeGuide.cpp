#include "UI/Announce/WndUpgradeGuide.h"

#include "Global/Save/ServerRows.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/ListWindow.h"
#include "UI/Task/TaskGuide.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
OFFER(WndUpgradeGuide, onOpenWnd, isExist)
}

SCP_METHODS(WndUpgradeGuide, onTab)
SCP_METHODS(CellUpgradeGuide, onGo)

void WndUpgradeGuide::onOpenWnd(const Value& goal) {
  removeOld(instance());
  open(goal.integerOr(LevelUp));
}

void WndUpgradeGuide::onOpen() {
  child<HXUICheckBoxGroup>("groupGoal").setCheckIndex(m_goal - 1);
  regOne<&WndUpgradeGuide::parse_ACTIVITIES_GetDirectListOk>(ProtocolDefine::ACTIVITIES_GetDirectListOk);
  send(ProtocolDefine::ACTIVITIES_GetDirectList);
}

void WndUpgradeGuide::onTab() {
  m_goal = child<HXUICheckBoxGroup>("groupGoal").getCheckIndex() + 1;
  showGoal();
}

void WndUpgradeGuide::parse_ACTIVITIES_GetDirectListOk(const Table& reply) {
  m_ways = ServerRows::fromLists(reply, {{"vsDirectName", "name"},
                                         {"vnDirectType", "goal"},
                                         {"vsRemark", "remark"},
                                         {"vnStar", "stars"},
                                         {"vsGuideScript", "script"}});
  showGoal();
}

void WndUpgradeGuide::showGoal() {
  auto ways = list();
  for (const Value& way : m_ways->items())
    if (way["goal"] == m_goal && TaskProcess::canRunGuideScript(way["script"].textOr(""))) ways->append(way);
  showRows(*this, "tabWays", *ways, newCell<CellUpgradeGuide>);
}

void CellUpgradeGuide::updateUICell() {
  setText("txtName", m_tDataIn["name"]);
  setText("txtRemark", m_tDataIn["remark"]);
  for (int star = 1; star <= 5; ++star)
    show("imgStar" + std::to_string(star), star <= m_tDataIn["stars"].integerOr(0));
}

void CellUpgradeGuide::onGo() {
  const std::string script = m_tDataIn["script"].textOr("");
  if (auto* window = parent<WndUpgradeGuide>()) window->remove();
  TaskProcess::doChkGuideScript(script);
}
