// The details of an item that the player owns, with what he can do with it.
#pragma once

#include "UI/Item/WndPopupBox.h"

class CellEquipmentSubPopupBox : public WndPopupBox {
  UI_WINDOW(CellEquipmentSubPopupBox, WndPopupBox)

 public:
  /// Opens the details of an item record, or the table of one, from the bag or worn.
  static void openWnd(const Value& item, bool isWorn);
  /// Redraws the open window when items have come in, so that it shows its item as the bag has it now.
  static void updateWndStuff();
  CellEquipmentSubPopupBox(Ref<Record> item, bool isWorn) : WndPopupBox(std::move(item)), m_isWorn(isWorn) {}

 private:
  void onOpen() override;
  void onWear() { putOn(0); }
  /// Lets the gun go into battle beside the worn one.
  void onCarry();
  void putOn(int gunPosition);
  void onTakeOff();
  void onUse() { pass("USE"); }
  void onSell() { pass("SALE"); }
  void pass(std::string_view what);

  bool m_isWorn;
};
