/*
 * Lists what the player can buy with PlayerJingYuan and carries out the exchange. onOpen asks the
 * server for the offers, and _scheduleTime looks five times a second whether PlayerExchange has
 * changed and then has showOffers rebuild the table. A tapped row comes to selectItem, which
 * checks level and price, asks for confirmation and sends the request; pay runs on the reply.
 */
#include "UI/Devil/WndDevilJY.h"

#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/Item/CellExchangeReward.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

using namespace ProtocolDefine;

SCP_METHODS(WndDevilJY, _scheduleTime)
OFFER(WndDevilJY, onOpenWnd)

namespace {
const Value& essence() { return playerRecord("PlayerInfoBaseExtend").get("PlayerJingYuan"); }
int priceOf(const Value& offer) { return offer["m_nItemCountHope"].integerOr(0); }
}  // namespace

/// The offers of an earlier opening show until the new ones come.
void WndDevilJY::onOpen() {
  send(DEVIL_GetJingYuanList);
  root().enableSchedule("_scheduleTime", 0.2);
  _scheduleTime();
}

void WndDevilJY::_scheduleTime() {
  if (chkNeedUpdate("PlayerExchange").changed) showOffers();
}

void WndDevilJY::showOffers() {
  setText("txtJingYuanCount", essence());
  auto& cells = child<HXUITableContainer>("tbconExchangeList");
  cells.cleanTable();
  m_offers.clear();
  const Table* offers = findPlayerList("PlayerExchange");
  if (!offers) return;
  for (const Value& offer : offers->items()) {
    // The size after the push is the row's tag, so the first offer has tag 1 and selectItem finds
    // it at place 0. m_offers and the table must therefore be filled together.
    m_offers.push_back(offer);
    auto [element, row] = CellExchangeReward::createElement();
    row->setWndData(static_cast<int>(m_offers.size()), offer, CellExchangeReward::Essence, 1,
                    callback<&WndDevilJY::selectItem>(this));
    cells.setCellElement(element);
  }
}

void WndDevilJY::selectItem(int tag) {
  // A copy, since showOffers may clear m_offers while the question is still open.
  const Value offer = m_offers.at(tag - 1);
  if (ThePlayer::level() < offer["m_nItemNeedLevel"].integerOr(0))
    return Tips::notice(LangMgr::get("TEXT_DEVILPLEASEUPLEVEL"));
  if (essence().integerOr(0) < priceOf(offer)) return Tips::notice(LangMgr::get("TEXT_DEVILNOJINGYUAN"));
  auto onAnswer = [this, offer](int answer) {
    if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM && m_root)
      ask(DEVIL_JingYuanExchange, {{"nRewardId", offer["m_nItemIndexId"]}},
          [this, price = priceOf(offer)](Table&) { pay(price); });
  };
  Tips::openBox(Tips::YesOrNo,
                LangMgr::format("TEXT_DEVILCONFIRMEXCHANGE", priceOf(offer), GlobalFunc::countedName(offer)),
                callback(this, onAnswer), true);
}

void WndDevilJY::pay(int price) {
  // The price comes off the amount held when the reply arrives, not the one at the tap: 500 less a
  // price of 120 leaves 380.
  playerRecord("PlayerInfoBaseExtend").set("PlayerJingYuan", essence().integerOr(0) - price);
  setText("txtJingYuanCount", essence());
  Tips::notice(LangMgr::get("TEXT_DEVILEXCHANGESUCCESS"));
}
