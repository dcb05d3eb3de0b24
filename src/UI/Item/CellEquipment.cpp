/*
 * Draws an item's icon in a frame and places such icons in other views, singly or as a centred
 * table. showItem creates a CellEquipment, fills it with setWndData and widens it with setGun for
 * guns; showGoods makes a CellGoods for each item, which calls showItem on itself. The order
 * matters in CellEquipment: setFrame draws from the quality and scale that setWndData has stored.
 */
#include "UI/Item/CellEquipment.h"

#include <algorithm>

#include "Global/Device/AudioMgr.h"
#include "Global/View/ItemView.h"
#include "UI/Item/WndPopupBox.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellEquipment, onButton)
SCP_METHODS(CellGoods)

// ---- the icon

void CellEquipment::setWndData(double scale, const Value& item, int kind, const Callback& tapped,
                               const Value& data) {
  using namespace GlobalDefine::ItemWndType;
  m_scale = scale;
  m_quality = item["m_nItemQuality"].integerOr(0);
  m_tapped = tapped;
  m_data = data;
  child<HXUIImage>("imgIcon").setFile(item["m_sItemIcon"].textOr(""));
  // A missing count is taken as 1, and a single item shows no number: 5 gives "x5" in the three
  // kinds that count, and nothing in others.
  int count = item["m_nItemCount"].integerOr(1);
  bool isCounted = kind == GOODSCOUNT || kind == PACKGOODS || kind == POPUPBOXGOODS;
  setText("txtCount", isCounted && count > 1 ? "x" + std::to_string(count) : "");
  root().setTouchEnable(bool(tapped));
  setFrame({80, 80}, false);
}

// Must come after setWndData, which puts the frame back to the square form.
void CellEquipment::setGun() { setFrame({200, 80}, true); }

// The parts are laid out unscaled inside "conIcon", which is scaled as a whole; the root gets the
// scaled size for whoever places it. A gun at scale 0.9 has a root of 180 by 72.
void CellEquipment::setFrame(Size size, bool isGun) {
  auto& frame = child<HXUIImage>("imgFrame");
  frame.setFile(GlobalFunc::_getQulityImgPath(m_quality, isGun).normal);
  frame.setContentSize(size);
  frame.setPosition(size.w / 2, size.h / 2);
  child("imgIcon").setPosition(size.w / 2, size.h / 2);
  child("txtCount").setPosition(size.w - 8, 6);
  child("conIcon").setScale(m_scale);
  root().setContentSize({size.w * m_scale, size.h * m_scale});
}

void CellEquipment::onButton() {
  if (!m_tapped) return;
  AudioMgr::playClick();
  m_tapped(m_data);
}

// ---- with its name

void showItem(View& view, const Value& item, double scale, int kind) {
  const bool tellsMore = kind == GlobalDefine::ItemWndType::GOODSCOUNT;
  auto [element, icon] = CellEquipment::createElement();
  // The item is passed twice, to be drawn and as the data that a tap hands to the popup.
  icon->setWndData(scale, item, kind, tellsMore ? callback<&WndPopupBox::showOther>() : Callback(), item);
  if (kind == GlobalDefine::ItemWndType::USEGUN) icon->setGun();
  // This is the "conIcon" of the receiving view, not that of the new icon. It is emptied first, so
  // showing another item replaces the old one.
  HXUIElement& place = view.child("conIcon");
  place.removeAllChildrenWithCleanup();
  place.addChild(element);
  if (!view.findChild("txtName")) return;
  view.setText("txtName", item["m_sItemName"].textOr(""));
  view.child("txtName").setColor(GlobalFunc::getColorByQuality(item["m_nItemQuality"].integerOr(0)));
}

void CellGoods::updateUICell() { showItem(*this, m_tDataIn); }

void showGoods(HXUITableContainer& table, const Table& items) {
  constexpr Size cell{112, 132};
  constexpr double margin = 10;
  const Size room = table.getParentElement()->getContentSize();
  // In a room 500 wide, 480 remain and hold 4 columns, so 10 items take 3 rows. An empty list
  // counts as one column with no rows. The room must hold at least one cell and the margins, or
  // the upper bound falls below 1.
  const int columns = std::clamp(items.length(), 1, static_cast<int>((room.w - 2 * margin) / cell.w));
  const int rows = (items.length() + columns - 1) / columns;
  // Rows that exceed the room's height don't enlarge the table: 3 rows need 396, but a room 400
  // high allows 380.
  const Size size{columns * cell.w, std::min(rows * cell.h, room.h - 2 * margin)};
  table.cleanTable();
  table.setCellSize(cell);
  table.setColumnCount(columns);
  table.setContentSize(size);
  table.setPosition((room.w - size.w) / 2, (room.h - size.h) / 2);
  for (const Value& item : items.items()) {
    auto [element, goods] = CellGoods::createElement();
    // The cell gets its item before updateUICell, which draws from it.
    goods->setDataInfoCell(nullptr, item);
    table.setCellElement(element);
    goods->updateUICell();
  }
}
