#include "UI/TownHud/CellSystemBroadcastMsg.h"

#include "platform/ui/action.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellSystemBroadcastMsg, onTick, onEnd)

namespace {
Weak<CellSystemBroadcastMsg> shown;
}

CellSystemBroadcastMsg* CellSystemBroadcastMsg::getScpObject() { return shown.get(); }

void CellSystemBroadcastMsg::onOpen() {
  shown = this;
  show("conLine", false);
  root().enableSchedule("onTick", 0.25);
}

void CellSystemBroadcastMsg::onClosed() { shown = nullptr; }

void CellSystemBroadcastMsg::onTick() {
  if (child("conLine").getVisible()) return;
  auto& queue = m_tbMsgQueueSpecial.empty() ? m_tbMsgQueue : m_tbMsgQueueSpecial;
  if (queue.empty()) return;
  Ref<Table> message = queue.front();
  queue.pop_front();
  run(*message);
}

/// From the right edge out over the left one.
void CellSystemBroadcastMsg::run(const Table& message) {
  constexpr double speed = 90;
  std::string sender = message["sSendName"].textOr("");
  if (!sender.empty()) sender = "<T C=\"255,226,150\" S=\"20\">" + sender + "：</T>";
  auto text = HXUIFreeTextBox::create();
  text->setShowText(sender + message["sMessage"].textOr(""));
  auto& line = child<HXUIFreeListContainer>("listText");
  double width = line.getContentSize().w, way = width + text->getContentSize().w;
  line.addContent(text);
  line.update();
  text->setPosition(width, text->getPositionY());
  show("conLine");
  auto leave = HXUIActionMoveBy::create(way / speed, Point{-way, 0});
  leave->setFinishScpFunction("onEnd");
  text->runUIAction(leave);
}

void CellSystemBroadcastMsg::onEnd(HXUIElement& text) {
  text.removeFromParentAndCleanup();
  show("conLine", false);
}
