// What diamonds buy, at which price and how often.
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapProcess.h"
#include "core/registry.h"

namespace {
void parse_VIP_GetVipStatusDataOk(const Table& reply) {
  // Builds the whole shop anew from the reply, so the counts and prices that purchases have
  // changed in the old record give way to the server's.
  const Ref<Table> offers =
      ServerRows::fromLists(reply, {"vnCostTicket", "vnShopItemType", "vnShopItemNum", "vnCurrBuyCount",
                                    "vnTotalBuyCount", "vsUnitMessage", "vsBuyMessage"});
  // The order of the rows matters: row 1 is the next purchase of gold, row 2 the one after it, and
  // VipProcess adds up prices from the first.
  const Ref<Table> gold = ServerRows::fromLists(
      reply, {{"vnMultiGoldTicket", "m_nCostTicket"}, {"vnMultiGoldGet", "m_nGetGold"}});
  const Ref<Table> shop =
      ServerRows::renamed(reply, {"nVipLevel", "sBuyTipMessage", "sVipTipMessage", "sArenaTimeMessage",
                                  "sDevilTimeMessage", "sBuyGoldMessage"});
  // Both lists are put in before the shop goes into the player's record, so that it is complete
  // when others read it.
  shop->set("m_tVipPrivilegesList", offers);
  shop->set("m_tVipGetGoldList", gold);
  playerRecord("PlayerInfo").set("PlayerVipPrivileges", shop);
  MapProcess::release();  // a new day or VIP level also brings more of the friends' help
}

ON_LOAD(ProtocolProcessorCommon::addProcessor("VIP", {{ProtocolDefine::VIP_GetVipStatusDataOk,
                                                       callback<&parse_VIP_GetVipStatusDataOk>()}});)
}  // namespace
