#include "UI/Shop/CellBuyGold.h"

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Shop/VipProcess.h"
#include "Records/Record.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"

namespace {
template <class Panel>
void registerPanel(const std::string& name) {
  NamedFunctions::add(name + ":onOpenWnd", callback<&Panel::onOpenWnd>());
  for (const char* exists : {":isExist", ":isExistWnd"})
    NamedFunctions::add(name + exists, callback<&Panel::isExist>());
  // Purchases show at once, nobody has to wait for them.
  NamedFunctions::add(name + ":isBuying", callback([] { return false; }));
}
ON_LOAD(registerPanel<CellBuyGold>("CellBuyGold"); registerPanel<CellBuyEnargy>("CellBuyEnargy");)

int player(std::string_view key) { return playerRecord("PlayerInfoBase").get(key).integerOr(0); }
}  // namespace

SCP_METHODS(BuyPanel, showOffer)
SCP_METHODS(CellBuyEnargy, onBuy)
SCP_METHODS(CellBuyGold, onOne, onMany)

void BuyPanel::onOpen() {
  showOffer();
  root().enableSchedule("showOffer", 0.5);
  CellTeach::nextTeach();
}

void BuyPanel::showOffer() {
  setText("txtOwned",
          LangMgr::format("BUY_OWNED_" + std::to_string(m_type),
                          player(m_type == 0 ? "PlayerMobility" : "PlayerGold"), player("PlayerTickets")));
  const Record* offer = VipProcess::offerOf(m_type);
  if (!offer) return;
  setText("txtOffer", LangMgr::format("BUY_OFFER", offer->get("CostTicket"), offer->get("ShopItemNum"),
                                      offer->get("UnitMessage"), offer->get("BuyMessage")));
  setText("txtCount", LangMgr::format("BUY_COUNT", offer->get("CurrBuyCount"), offer->get("TotalBuyCount")));
}

void BuyPanel::buy(int subType) {
  AudioMgr::playClick();
  if (chkClickInterval()) VipProcess::doBuy(m_type, subType, m_bought);
}

void CellBuyGold::showOffer() {
  BuyPanel::showOffer();
  const Table* purchases = findPlayerList("VipGetGoldList");
  if (!purchases) return;
  int64_t cost = 0, gold = 0;
  for (const Value& purchase : purchases->items()) {
    cost += Record::from(purchase)->get("CostTicket").integerOr(0);
    gold += Record::from(purchase)->get("GetGold").integerOr(0);
  }
  m_many = purchases->length();
  setText("txtMany", LangMgr::format("BUY_MANYGOLD", m_many, cost, gold));
}
