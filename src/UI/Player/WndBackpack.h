// The player's bag: a part of the window that shows him.
#pragma once

#include "UI/ListWindow.h"

class WndBackpack : public View {
  UI_VIEW(WndBackpack, View)

 public:
  WndBackpack();

  /// Finds an item as the bag has it now, a table. Gives nil when it is not in there.
  static Value findItem(const Record& item);

  // These do nothing while no bag shows.

  /// Notes that the items of a page have changed: 0 equipment and guns, 1 others, 2 outfits and mounts.
  static void setCreateStatus(int page, bool isChanged);
  /// Gives the guns in the bag as tables, or nil.
  static Value getGunList();
  /// These give the place of the first piece of equipment, or gun, that the player can wear, for tutorial
  /// steps; nil when none shows.
  static Value getEquipmentPos() { return placeOfWearable(GlobalDefine::ItemType::EQUIPMENT); }
  static Value getGunPos() { return placeOfWearable(GlobalDefine::ItemType::GUN); }

 private:
  static WndBackpack* instance();
  static Value placeOfWearable(int itemType);
  void onOpen() override;
  void onPage();
  void onTick() { m_items.scheduleStep(); }
  void onUnlock();
  void showPage();
  void showRoom(const Table& prices);
  void parse_PLAYER_GetPackListOk(const Table& reply);
  void parse_PLAYER_UnlockPackOk(const Table& reply);

  int m_page = 0;
  int m_used = 0, m_cells = 0;  // room
  int m_price = 0;              // of one more cell
  LazyList m_items;
};

class CellPackItem : public Cell {
  UI_VIEW(CellPackItem, Cell)

 public:
  void updateUICell() override;

 private:
  void onOpen() override {}  // there are too many of them to pop up
};
