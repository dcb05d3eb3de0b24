#include "UI/TownHud/CellSystemBroadcastMsg.h"

#include "Protocol/Chat/ChatProcess.h"
#include "core/registry.h"
#include "platform/ui/action.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellSystemBroadcastMsg, onTick, onEnd)

namespace {
Weak<CellSystemBroadcastMsg> shown;

OFFER(CellSystemBroadcastMsg, enqueue)
}  // namespace

CellSystemBroadcastMsg* CellSystemBroadcastMsg::getScpObject() { return shown.get(); }

void CellSystemBroadcastMsg::enqueue(const Ref<Table>& message) {
  constexpr size_t mostWaiting = 10;
  if (!shown) return;
  const bool isSpecial = message->get("nChannel") == ChatProcess::SpecialNotice;
  auto& queue = isSpecial ? shown->m_tbMsgQueueSpecial : shown->m_tbMsgQueue;
  queue.push_back(message);
  if (queue.size() <= mostWaiting) return;
  const auto ofPlayer = std::ranges::find_if(
      queue, [](const Ref<Table>& waiting) { return waiting->get("nSendId") != ChatProcess::systemId; });
  queue.erase(ofPlayer == queue.end() ? queue.begin() : ofPlayer);
}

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
  constexpr int fontSize = 20;
  auto text = HXUIFreeTextBox::create();
  text->setShowText(ChatProcess::oneLine(message["nChannel"].integerOr(0), message["nSendId"].integerOr(0),
                                         message["sSendName"].textOr(""), message["sMessage"].textOr(""),
                                         fontSize));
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
