#include "UI/Shop/CellBuyGold.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Player/ProtocolProcessorPLAYER.h"
#include "Protocol/ProtocolDefine.h"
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
  NamedFunctions::add(name + ":isBuying",
                      callback([] { return Panel::isExist() && Panel::instance()->isBuying(); }));
}
ON_LOAD(registerPanel<CellBuyGold>("CellBuyGold"); registerPanel<CellBuyEnargy>("CellBuyEnargy");)
}  // namespace

SCP_METHODS(BuyPanel, showOffer)
SCP_METHODS(CellBuyEnargy, onBuy)
SCP_METHODS(CellBuyGold, onOne, onMany)

void BuyPanel::onOpen() {
  send(ProtocolDefine::VIP_GetVipStatusData, {}, false);
  showOffer();
  root().enableSchedule("showOffer");  // in each frame: nobody presses an old price
  CellTeach::nextTeach();
}

void BuyPanel::showOffer() {
  setText("txtOwned",
          LangMgr::format("BUY_OWNED_" + std::to_string(m_type),
                          m_type == 0 ? ThePlayer::stamina() : ThePlayer::gold(), ThePlayer::diamonds()));
  const Record* offer = VipProcess::offerOf(m_type);
  if (!offer) return;
  setText("txtOffer", LangMgr::format("BUY_OFFER", offer->get("CostTicket"), offer->get("ShopItemNum"),
                                      offer->get("UnitMessage"), offer->get("BuyMessage")));
  setText("txtCount", LangMgr::format("BUY_COUNT", offer->get("CurrBuyCount"), offer->get("TotalBuyCount")));
}

void BuyPanel::buy(int subType) {
  AudioMgr::playClick();
  if (!chkClickInterval()) return;
  const auto bought = [=, this, panel = Weak<BuyPanel>(this), told = m_bought](
                          const Value& type, const Value& amount, const Value& price, const Value& multiple) {
    const int times = std::max(1, multiple.toNumber().integerOr(1));
    if (panel && m_root) showPurchase(amount.integerOr(0) * std::max(1, subType) * times, times);
    told(type, amount, price, multiple);
  };
  VipProcess::doBuy(m_type, subType, callback(bought));
}

void BuyPanel::showPurchase(int gain, int multiple) {
  constexpr double seconds = 0.8;
  m_isBuying = true;
  setText("txtGain",
          multiple > 1 ? LangMgr::format("BUY_LUCKY", multiple, gain) : LangMgr::format("BUY_GAIN", gain));
  showOwned(false);
  GlobalFunc::doCellScaleEffect(child("txtGain"));
  after(seconds, [this] {
    showOwned(true);
    endPurchase();
  });
}

/// What a purchase has brought takes the place of what the player has.
void BuyPanel::showOwned(bool isShown) {
  show("txtOwned", isShown);
  show("txtGain", !isShown);
}

void BuyPanel::endPurchase() {
  if (!std::exchange(m_isBuying, false)) return;
  GlobalFuncOrder::startRecordSpecial();
  ProtocolProcessorPLAYER::takeUpPurchase();
}

void CellBuyGold::showOffer() {
  BuyPanel::showOffer();
  const Table* purchases = findPlayerList("VipGetGoldList");
  if (!purchases) return;
  const Record* offer = VipProcess::offerOf(VipProcess::ShopItem::Gold);
  const int left = offer ? offer->get("TotalBuyCount").integerOr(0) - offer->get("CurrBuyCount").integerOr(0)
                         : purchases->length();
  m_many = std::min(purchases->length(), left);
  const bool hasMany = m_many > 1;
  for (const char* name : {"txtMany", "btnMany"}) show(name, hasMany);
  if (!hasMany) return;
  int64_t cost = 0, gold = 0;
  for (const Value& purchase : purchases->items().first(m_many)) {
    cost += Record::from(purchase)->get("CostTicket").integerOr(0);
    gold += Record::from(purchase)->get("GetGold").integerOr(0);
  }
  setText("txtMany", LangMgr::format("BUY_MANYGOLD", m_many, cost, gold));
}
