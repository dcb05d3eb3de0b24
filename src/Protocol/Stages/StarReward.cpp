// The chest that a stage gives once for three stars: its window, the claim, and what the caller does then.
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/ProtocolProcessorPOINTS.h"

namespace {
// The callbacks capture it by value, so the ids and the caller's callback are still there when the
// window or a reply needs them.
struct Chest {
  Callback claimed;
  Value sectionId, pointId;

  // Looked up anew at each use, since a reply comes later than its request and a pointer kept from
  // then might no longer fit the records. Null if there is no such stage.
  Record* stage() const { return MapProcess::getPoint(sectionId, pointId); }
};

void markAsClaimed(const Chest& chest) {
  Modules::tell("WndGetReward:playGetRewardEffect", 1);
  Modules::tell("WndGetReward:onCloseGetReward");
  Tips::notice(LangMgr::get("POINTDETAIL_GETEDAWARDOK"));
  // The record changes before the cache is written and the caller is told, so both find the
  // claimed state. Without a record only this step is skipped; the caller is told all the same.
  if (Record* point = chest.stage()) {
    point->set("IsReceive", false);
    point->set("IsRecievePointAward", true);
    MapProcess::_writeSectionCacheData(*MapProcess::getSection(chest.sectionId));
  }
  chest.claimed(table({{"nSectionId", chest.sectionId}, {"nPointsId", chest.pointId}}));
  GlobalFunc::updateWndStuff();  // the chest may hold sweep tickets
}

void claim(const Chest& chest) {
  const Record* point = chest.stage();
  // markAsClaimed clears IsReceive, so a second press after the reply ends here with a notice and
  // sends nothing.
  if (!point || !point->get("IsReceive").truthy())
    return Tips::notice(LangMgr::get("POINTDETAIL_CANOT_GETEDAWARD"));
  ProtocolProcessorCommon::ask(ProtocolDefine::POINTS_GetStarReward, table({{"nPointsId", chest.pointId}}),
                               callback([chest] { markAsClaimed(chest); }));
  MapProcess::requestGetPointsInfo(chest.sectionId, chest.pointId);  // tells it should the reply get lost
}

void showPanel(const Chest& chest, const Value& items) {
  Object* window = Modules::tell("WndGetReward:onOpenGetReward").objectOrNull();
  if (!window) return;
  constexpr int ofThreeStars = 1;
  window->call("setWndData", table({{"tRewardList", items}}), ofThreeStars,
               callback([chest] { claim(chest); }));
  Modules::tell("CellTeach:nextTeach");
}

// The rows are replaced by ItemBase records within their own list, which counts from 1. The stage
// keeps that list, so the next opening shows it without a request.
void takeUpItems(const Chest& chest, Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> items = PlayerProcess::formatItemList(reply);
  for (int i = 1; i <= items->length(); ++i)
    items->set(i, Record::create("ItemBase", &items->get(i).table()));
  if (Record* point = chest.stage()) point->set("PointTopStarAwardItem", items);
  showPanel(chest, items);
}
}  // namespace

void ProtocolProcessorPOINTS::getRewardInfo(const Callback& claimed, const Value& sectionId,
                                            const Value& pointId) {
  const Chest chest{claimed, sectionId, pointId};
  const Record* point = chest.stage();
  if (!point) return;
  const Value& items = point->get("PointTopStarAwardItem");
  // Nil means that the contents have not been told yet. A list that was told but is empty is not
  // nil, and goes straight to the window.
  if (items.isNil())
    ProtocolProcessorCommon::ask(ProtocolDefine::POINTS_GetStarRewardInfo, table({{"nPointsId", pointId}}),
                                 callback([chest](Table& reply) { takeUpItems(chest, reply); }));
  else
    showPanel(chest, items);
}
