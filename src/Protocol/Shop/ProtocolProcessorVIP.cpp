// What diamonds buy, at which price and how often.
#include "Global/GlobalData.h"
#include "Global/ServerRows.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace {
void parse_VIP_GetVipStatusDataOk(const Table& reply) {
  const Ref<Table> offers = ServerRows::fromLists(reply, {{"vnCostTicket", "m_nCostTicket"},
                                                          {"vnShopItemType", "m_nShopItemType"},
                                                          {"vnShopItemNum", "m_nShopItemNum"},
                                                          {"vnCurrBuyCount", "m_nCurrBuyCount"},
                                                          {"vnTotalBuyCount", "m_nTotalBuyCount"},
                                                          {"vsUnitMessage", "m_sUnitMessage"},
                                                          {"vsBuyMessage", "m_sBuyMessage"}});
  const Ref<Table> gold = ServerRows::fromLists(
      reply, {{"vnMultiGoldTicket", "m_nCostTicket"}, {"vnMultiGoldGet", "m_nGetGold"}});
  playerRecord("PlayerInfo")
      .set("PlayerVipPrivileges", table({{"m_nVipLevel", reply["nVipLevel"]},
                                         {"m_sBuyTipMessage", reply["sBuyTipMessage"]},
                                         {"m_sVipTipMessage", reply["sVipTipMessage"]},
                                         {"m_sArenaTimeMessage", reply["sArenaTimeMessage"]},
                                         {"m_sDevilTimeMessage", reply["sDevilTimeMessage"]},
                                         {"m_sBuyGoldMessage", reply["sBuyGoldMessage"]},
                                         {"m_tVipPrivilegesList", offers},
                                         {"m_tVipGetGoldList", gold}}));
}

ON_LOAD(ProtocolProcessorCommon::addProcessor("VIP", {{ProtocolDefine::VIP_GetVipStatusDataOk,
                                                       callback<&parse_VIP_GetVipStatusDataOk>()}});)
}  // namespace
