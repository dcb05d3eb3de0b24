#include "UI/Sweep/WndWipeUpEightTimes.h"

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "UI/Item/CellEquipment.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
OFFER(WndWipeUpEightTimes, onOpenWndOut, isExist)

/// What the runs have cost.
void takeUpCosts(const Table& reply) {
  PlayerProcess::setMobility(reply["nMobility"], reply["nMobilityTime"]);
  playerRecord("PlayerInfo").setIn("PlayerInfoBaseExtend", "RaidsVolume", reply["nRaidsVolume"]);
}

/// The runs bring the same items again and again.
Ref<Table> merged(const Table& items) {
  auto kinds = table();
  for (const Value& item : items.items()) {
    const Value& id = item["m_nItemId"];
    if (const Value& known = kinds->get(id); known.isTable())
      known.table().set("m_nItemCount", known["m_nItemCount"].number() + item["m_nItemCount"].number());
    else
      kinds->set(id, item);
  }
  auto result = list();
  for (const auto& [id, item] : *kinds) result->append(item);
  return result;
}
}  // namespace

SCP_METHODS(WndWipeUpEightTimes)

void WndWipeUpEightTimes::onOpenWndOut(int runs, int stageId) {
  removeOld(instance());
  ProtocolProcessorCommon::ask(ProtocolDefine::POINTS_RaidsPoints,
                               table({{"nPointsId", stageId}, {"nRaidsNum", runs}}),
                               callback([](const Ref<Table>& reply) { open(reply); }));
}

void WndWipeUpEightTimes::onOpen() {
  Table& reply = *m_reply;
  takeUpCosts(reply);
  std::string text;
  for (int run = 1; run <= reply["vsGoldBonus"].table().length(); ++run) {
    text += LangMgr::format("RAIDS_RUN", run, reply["vsGoldBonus"][run], reply["vsExpBonus"][run]);
    if (const std::string level = reply["vsLevelUp"][run].textOr(""); !level.empty())
      text += LangMgr::format("RAIDS_LEVELUP", level);
    text += "<BR>8</BR>";
  }
  setText("listRuns", text);

  // The pieces of each item have another name here; this one counts the items of each run.
  reply.set("vnItemNum", reply["vnItemCount"]);
  GlobalFunc::dealItemBuffOtherInfo(reply);
  showGoods(child<HXUITableContainer>("tabGoods"), *merged(*PlayerProcess::formatItemList(reply)));
  GlobalFunc::updateWndStuff();
}
