// The chest that a stage gives once for three stars: its window, the claim, and what the caller does then.
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/ProtocolProcessorPOINTS.h"

using ProtocolProcessorCommon::send_ProtocolProcessor;

namespace {
/// The stage whose chest was opened last.
struct OpenedChest {
  Callback claimed;
  Value sectionId, pointId;
};
OpenedChest& chest() { return loginPart<OpenedChest>(); }

void claim() {
  const Record* point = MapProcess::getPoint(chest().sectionId, chest().pointId);
  if (point && point->get("IsReceive").truthy())
    send_ProtocolProcessor(ProtocolDefine::POINTS_GetStarReward, table({{"nPointsId", chest().pointId}}));
  else
    Tips::notice(LangMgr::get("POINTDETAIL_CANOT_GETEDAWARD"));
}

void showPanel(const Value& items) {
  Object* window = Modules::tell("WndGetReward:onOpenGetReward").objectOrNull();
  if (!window) return;
  constexpr int ofThreeStars = 1;
  window->call("setWndData", table({{"tRewardList", items}}), ofThreeStars, callback<&claim>());
  Modules::tell("CellTeach:nextTeach");
}
}  // namespace

void ProtocolProcessorPOINTS::getRewardInfo(const Callback& claimed, const Value& sectionId,
                                            const Value& pointId) {
  chest() = {claimed, sectionId, pointId};
  const Record* point = MapProcess::getPoint(sectionId, pointId);
  if (!point) return;
  const Value& items = point->get("PointTopStarAwardItem");
  if (items.isNil())
    send_ProtocolProcessor(ProtocolDefine::POINTS_GetStarRewardInfo, table({{"nPointsId", pointId}}));
  else
    showPanel(items);
}

void ProtocolProcessorPOINTS::parse_POINTS_GetStarRewardInfoOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> items = PlayerProcess::formatItemList(reply);
  for (int i = 1; i <= items->length(); ++i)
    items->set(i, Record::create("ItemBase", &items->get(i).table()));
  if (Record* point = MapProcess::getPoint(chest().sectionId, chest().pointId))
    point->set("PointTopStarAwardItem", items);
  showPanel(items);
}

void ProtocolProcessorPOINTS::parse_POINTS_GetStarRewardOk() {
  Modules::tell("WndGetReward:playGetRewardEffect", 1);
  Modules::tell("WndGetReward:onCloseGetReward");
  Tips::notice(LangMgr::get("POINTDETAIL_GETEDAWARDOK"));
  if (Record* point = MapProcess::getPoint(chest().sectionId, chest().pointId)) {
    point->set("IsReceive", false);
    point->set("IsRecievePointAward", true);
    MapProcess::_writeSectionCacheData(*MapProcess::getSection(chest().sectionId));
  }
  std::exchange(chest().claimed,
                {})(table({{"nSectionId", chest().sectionId}, {"nPointsId", chest().pointId}}));
  GlobalFunc::updateWndStuff();  // the chest may hold sweep tickets
}
