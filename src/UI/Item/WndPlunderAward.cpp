#include "UI/Item/WndPlunderAward.h"

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Timer.h"
#include "Protocol/Player/PlayerItems.h"
#include "UI/Item/CellEquipment.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

namespace {
constexpr double afterTheResult = 1.5;

OFFER(WndPlunderAward, onDelayOpenWndHistoryRanking)
}  // namespace

SCP_METHODS(WndPlunderAward)

void WndPlunderAward::onDelayOpenWndHistoryRanking(const Ref<Table>& reply) {
  if (Record* sky = findPlayerRecord("PlayerSkyBattle")) sky->set("OtherStarInfo", nil);  // once is enough
  ::after(afterTheResult, [reply] {
    if (!getRunningFrame()) return;
    removeOld(instance());
    open(reply);
  });
}

void WndPlunderAward::onOpen() {
  setText("txtScore", LangMgr::format("PLUNDER_SCORE", (*m_reply)["nPlunderAddScore"]));
  auto items = list();
  if ((*m_reply)["nItemId"].integerOr(0) != 0) {
    Ref<Table> item = PlayerProcess::formatItemOne(*m_reply);
    item->set("m_nItemCount", (*m_reply)["nItemNum"]);
    item->set("m_nItemQuality", (*m_reply)["nItemQualityType"]);
    items->append(item);
  }
  showGoods(child<HXUITableContainer>("tabGoods"), *items);
}
