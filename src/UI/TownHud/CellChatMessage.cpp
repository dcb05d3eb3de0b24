#include "UI/TownHud/CellChatMessage.h"

#include "ClientData/Record.h"
#include "Global/State/GlobalData.h"
#include "UI/Feature/OpenFeature.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

SCP_METHODS(CellChatMessage, onTick, onTap)

namespace {
Weak<CellChatMessage> shown;

OFFER(CellChatMessage, setCanSee)

struct Channel {
  const char *list, *name;
};
constexpr Channel channels[] = {
    {"WorldChat", "世界"}, {"GuildChat", "军团"}, {"PrivateChat", "私聊"}, {"SystemNotice", "系统"}};

/// The last line of a channel; its list is kept by position.
const Record* lastLine(const Record& chat, const Channel& channel) {
  const Table* lines = chat.get(channel.list).tableOrNull();
  const Record* last = nullptr;
  double place = 0;
  if (lines)
    for (const auto& [key, line] : *lines)
      if (key.numberOr(0) > place) {
        place = key.number();
        last = Record::from(line);
      }
  return last;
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
  for (const Channel& channel : channels) {
    if (!chkNeedUpdate(channel.list).changed) continue;
    if (const Record* line = lastLine(*chat, channel))
      setText("ftLine", "<T C=\"140,206,255\" S=\"17\">[" + std::string(channel.name) +
                            "] </T><T C=\"255,226,150\" S=\"17\">" + line->get("SenderName").textOr("") +
                            "：</T>" + line->get("Content").textOr(""));
  }
  child<HXUIFreeListContainer>("listLine").update();
}

void CellChatMessage::onTap() { openFeature("WndChatRoom:onOpenWnd"); }
