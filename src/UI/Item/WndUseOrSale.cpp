#include "UI/Item/WndUseOrSale.h"

#include <algorithm>

#include "Global/Device/AudioMgr.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/WndPopupBox.h"
#include "core/registry.h"

namespace {
OFFER(WndUseOrSale, openWnd)
}

SCP_METHODS(WndUseOrSale, onFewer, onMore, onAll, onDo)

void WndUseOrSale::openWnd(std::string_view what, const Value& item) {
  check(what == "USE" || what == "SALE", "WndUseOrSale: can't '" + std::string(what) + "'");
  removeOld(instance());
  open(what == "SALE", itemRecord(item));
}

void WndUseOrSale::onOpen() {
  regOne<&WndUseOrSale::parse_PLAYER_UseItemOk>(ProtocolDefine::PLAYER_UseItemOk);
  regOne<&WndUseOrSale::parse_PLAYER_SaleItemOk>(ProtocolDefine::PLAYER_SaleItemOk);
  showItem(*this, m_item, 1, GlobalDefine::ItemWndType::PACKGOODS);
  setText("txtRemark", GlobalFunc::getItemBuff(*m_item, ItemBuffKind::ItemDesc).textOr(""));
  const std::string& what = LangMgr::get(m_sells ? "ITEM_SALE" : "ITEM_USE");
  setText("txtTitle", what);
  setText("txtDo", what);
  // One fragment makes nothing.
  setCount(!m_sells && m_item->get("ItemType") == GlobalDefine::ItemType::FRAGMENTS ? owned() : 1);
}

void WndUseOrSale::setCount(int count) {
  m_count = std::clamp(count, 1, owned());
  setText("txtCount", std::to_string(m_count) + " / " + std::to_string(owned()));
}

/// Forged gear is sold only after a question.
void WndUseOrSale::onDo() {
  AudioMgr::playClick();
  if (!chkClickInterval(1)) return;
  const std::string stage = m_sells ? forgedStage(*m_item) : "";
  if (stage.empty()) return order();
  Tips::ask(LangMgr::format("ITEM_ASKSALE", m_item->get("ItemName"), stage),
            callback<&WndUseOrSale::order>(this));
}

/// The window stays until the server has answered: only then it is known what came of it.
void WndUseOrSale::order() {
  send(m_sells ? ProtocolDefine::PLAYER_SaleItem : ProtocolDefine::PLAYER_UseItem,
       {{"nPlayerItemId", m_item->get("ItemIndexId").integerOr(0)},
        {"nItemId", m_item->get("ItemId").integerOr(0)},
        {m_sells ? "nSaleNum" : "nUseNum", m_count}});
}

void WndUseOrSale::parse_PLAYER_UseItemOk(Table& reply) {
  remove();
  if (std::string effect = reply["sEffectMsg"].textOr(""); !effect.empty()) Tips::notice(effect);
  if (Value gains = GlobalFunc::formatItemInExtendReturnDes(reply); gains.isText())
    WndShowTip::openWnd(Tips::Yes, gains.text());
  GlobalFunc::updateWndStuff();
}

void WndUseOrSale::parse_PLAYER_SaleItemOk(const Table& reply) {
  remove();
  Tips::notice(LangMgr::format("ITEM_SOLD", reply["nSaleGoldNum"]));
  GlobalFunc::updateWndStuff();
}

void WndUseOrSale::dismiss(int answer) {
  if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM)
    onDo();
  else
    remove();
}
