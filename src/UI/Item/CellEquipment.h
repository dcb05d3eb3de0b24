// The icon of an item in a frame of its quality's colour: 80 units wide and high, a gun 200 wide, times its
// scale, from its lower left corner on.
#pragma once

#include "UI/Window.h"

class HXUITableContainer;

class CellEquipment : public View {
  UI_VIEW(CellEquipment, View)

 public:
  /// Draws an item, a record or the table of one. The kind is one of GlobalDefine::ItemWndType. A tap calls
  /// `tapped` with the data; without it taps reach what lies below.
  void setWndData(double scale, const Value& item, int kind, const Callback& tapped = {},
                  const Value& data = nil);
  /// Gives the icon the wide form for guns.
  void setGun();
  /// Does what a tap on the picture does.
  void onButton();

 private:
  void setFrame(Size size, bool isGun);

  double m_scale = 1;
  int m_quality = 0;
  Callback m_tapped;
  Value m_data;
};

/// Shows an item, a record or the table of one, in a view that has places for it: its icon in "conIcon", its
/// name in the colour of its quality in "txtName" if there is that, too. A tap on an icon of goods, which has
/// their count, tells more.
void showItem(View& view, const Value& item, double scale = 1,
              int kind = GlobalDefine::ItemWndType::GOODSCOUNT);

/// An item's icon with its name below it, for lists of gains. A tap shows the item's details.
class CellGoods : public Cell {
  UI_VIEW(CellGoods, Cell)

 public:
  void updateUICell() override;
};

/// Fills a table with the items, in the middle of the container that it stands in.
void showGoods(HXUITableContainer& table, const Table& items);
