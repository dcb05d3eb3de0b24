#include "UI/TownHud/CellChatMessage.h"

#include "Global/State/GlobalData.h"
#include "Global/Util/Tables.h"
#include "Protocol/Chat/ChatProcess.h"
#include "Records/Record.h"
#include "UI/Social/WndChatRoom.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

SCP_METHODS(CellChatMessage, onTick, onTap)

namespace {
Weak<CellChatMessage> shown;

OFFER(CellChatMessage, setCanSee)

/// The newest line of a channel, whose list is kept by position; null when it has none.
const Record* lastLine(int channel) {
  const Table* lines = findPlayerList(ChatProcess::channels[channel].list);
  return lines && !lines->empty() ? Record::from(Util::pairsByKeys(*lines).back().value) : nullptr;
}
}  // namespace

void CellChatMessage::setCanSee(bool visible) {
  if (shown) shown->root().setVisible(visible);
}

void CellChatMessage::onOpen() {
  shown = this;
  root().enableSchedule("onTick", 0.5);
  onTick();
}

void CellChatMessage::onClosed() { shown = nullptr; }

void CellChatMessage::onTick() {
  show("imgNew", GlobalData.m_tIsNew->get("bNewChat").truthy());
  const Record* chat = findPlayerRecord("PlayerChat");
  if (!chat || !chkNeedUpdate("PlayerChat").changed) return;
  constexpr int fontSize = 17;
  const int channel = chat->get("LatestChannel").integerOr(ChatProcess::World);
  const Record* line = lastLine(channel);
  if (!line) return;
  setText("ftLine", ChatProcess::oneLine(channel, line->get("SenderId").integerOr(0),
                                         line->get("SenderName").textOr(""), line->get("Content").textOr(""),
                                         fontSize));
  child<HXUIFreeListContainer>("listLine").update();
}

void CellChatMessage::onTap() { WndChatRoom::onOpenWnd(); }
