#include "UI/Item/WndGetRareItem.h"

#include "Global/View/WinAction.h"
#include "UI/Item/CellEquipment.h"
#include "core/registry.h"

namespace {
OFFER(WndGetRareItem, openWnd)
}

SCP_METHODS(WndGetRareItem)

void WndGetRareItem::openWnd(std::string_view, const Value& item) {
  if (WndGetRareItem* shown = instance())
    shown->m_items.push_back(item);
  else
    open(item);
}

void WndGetRareItem::showItem() {
  ::showItem(*this, m_items.front(), 1.5, GlobalDefine::ItemWndType::PACKGOODS);
  WinAction::scaleEffectInWithSprite(child("conPanel"), {0.7, 0.7}, {1, 1}, 0.15);
}

void WndGetRareItem::close() {
  m_items.pop_front();
  if (m_items.empty()) return remove();
  Util::setCanClose(m_guard, 0.4);
  showItem();
}

void WndGetRareItem::dismiss(int) { remove(); }
