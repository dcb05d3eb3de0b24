#include "UI/Item/WndGetRareItem.h"

#include "Global/ItemView.h"
#include "Global/WinAction.h"
#include "UI/Item/CellEquipment.h"
#include "core/registry.h"

namespace {
ON_LOAD(NamedFunctions::add("WndGetRareItem:openWnd", callback<&WndGetRareItem::openWnd>());)
}

SCP_METHODS(WndGetRareItem)

void WndGetRareItem::openWnd(std::string_view, const Value& item) {
  if (WndGetRareItem* shown = instance())
    shown->m_items.push_back(item);
  else
    open(item);
}

void WndGetRareItem::showItem() {
  const Value& item = m_items.front();
  auto [element, icon] = CellEquipment::createElement();
  icon->setWndData(1.5, item, GlobalDefine::ItemWndType::GOODSCOUNT);
  auto& place = child("conIcon");
  place.removeAllChildrenWithCleanup();
  place.addChild(element);
  setText("txtName", item["m_sItemName"].textOr(""));
  child("txtName").setColor(GlobalFunc::getColorByQuality(item["m_nItemQuality"].integerOr(0)));
  WinAction::scaleEffectInWithSprite(child("conPanel"), {0.7, 0.7}, {1, 1}, 0.15);
}

void WndGetRareItem::close() {
  m_items.pop_front();
  if (m_items.empty()) return remove();
  Util::setCanClose(m_guard, 0.4);
  showItem();
}

void WndGetRareItem::dismiss(int) { remove(); }
