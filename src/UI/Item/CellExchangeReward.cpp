/*
 * Shows one offer with its price and hands a wish to exchange over to the owner's callback.
 * updateRewardUI picks the item out of the data according to m_kind, and the other methods read
 * m_tData from then on. A tap on an honour offer passes a check of gold and a question before
 * callOwner; an essence offer goes there at once. No currency or item is changed here.
 */
#include "UI/Item/CellExchangeReward.h"

#include "Global/Device/AudioMgr.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/WndPopupBox.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellExchangeReward, onExchangeRewardButton, onCheakRewardButton)

void CellExchangeReward::setWndData(int nCellTag, const Value& tData, Kind kind, double scale,
                                    const Callback& exchange, const Value& exchangeData) {
  // The kind must be set before updateRewardUI, which depends on it. A callback or data left out
  // keeps those of an earlier call, so a row can be shown anew without repeating them.
  m_kind = kind;
  if (exchange) m_exchange = exchange;
  if (!exchangeData.isNil()) m_exchangeData = exchangeData;
  setCellTag(nCellTag);
  updateRewardUI(tData);
  child<HXUIImage>("imgNeedElement")
      .setFile(kind == Essence ? "items/ico_jingyuan.png" : "items/ico_rongyu.png");
  root().setScale(scale);
}

// The root's tag counts from 0, the button's from 1: row 3 gives 2 and 3.
void CellExchangeReward::setCellTag(int tag) {
  m_nCellTag = tag;
  root().setTag(tag - 1);
  child("btnExchange").setTag(tag);
}

void CellExchangeReward::updateRewardUI(const Value& tData) {
  const bool isHonour = m_kind != Essence;
  m_tData = isHonour ? tData["tData"] : tData;
  showIcon();

  // For an honour offer with ItemCountHope 500 and ItemTypeHope 2000, price is 500 and need is
  // 2000. Owning 2500 honour shows the gold price, owning 1500 shows the honour needed, and an
  // ItemCount of 0 shows it as exchanged. For essence both numbers are the price. Exactly one of
  // the three containers is visible.
  const int price = number("m_nItemCountHope"), need = isHonour ? number("m_nItemTypeHope") : price;
  const bool isExchanged = isHonour && number("m_nItemCount") == 0;
  const bool costsGold = isHonour && number("m_nItemCount") == 1 && tData["nRefer"].integerOr(0) >= need;
  show("conCompleteExchange", isExchanged);
  show("conGlod", costsGold);
  setText("ttfNeedGlod", price);
  child("ttfNeedGlod").setColor(ThePlayer::gold() < price ? Color{255, 0, 0} : Color{255, 255, 255});
  show("conHonor", !isExchanged && !costsGold);
  setText("ttfNeedHonor", LangMgr::format("TEXT_STATE_TYPE", std::to_string(need)));
}

/// A gun has its wide form. Only an essence offer's count is a number of items.
void CellExchangeReward::showIcon() {
  using namespace GlobalDefine::ItemWndType;
  if (m_tData["m_nItemType"] == GlobalDefine::ItemType::GUN)
    showItem(*this, m_tData, 0.9, USEGUN);
  else
    showItem(*this, m_tData, 1.2, m_kind == Essence ? GOODSCOUNT : USEEQUIPMENT);
  // showItem leaves exactly one child here, so front() is the new icon. The place takes over its
  // scaled size, 180 by 72 for a gun and 96 by 96 otherwise.
  HXUIElement& place = child("conIcon");
  place.setContentSize(place.getChildren().front()->getContentSize());
}

void CellExchangeReward::onExchangeRewardButton() {
  AudioMgr::playClick();
  if (m_kind == Essence) return callOwner();
  const int price = number("m_nItemCountHope");
  // The gold is read again at the tap, as it may have changed since the row was drawn.
  if (ThePlayer::gold() < price) return Tips::tell(LangMgr::get("TEXT_STATE_CANNOTAFFORD"));
  Tips::openBox(Tips::YesOrNo, LangMgr::format("TEXT_STATE_COSTGOLD", price),
                callback<&CellExchangeReward::_callBackBuy>(this), true);
}

void CellExchangeReward::_callBackBuy(int answer) {
  if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM) callOwner();
}

// The tag is read when the exchange is made, so a row renumbered by setCellTag reports its new
// number.
void CellExchangeReward::callOwner() {
  m_exchange(m_exchangeData.isNil() ? Value(m_nCellTag) : m_exchangeData, this);
}

void CellExchangeReward::onCheakRewardButton() {
  AudioMgr::playClick();
  WndPopupBox::showOther(m_tData);
}
