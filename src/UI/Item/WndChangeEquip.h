// Offers better equipment than the player wears, or shows what he has just got.
#pragma once

#include "UI/PopUp.h"

class WndChangeEquip : public PopUp {
  UI_WINDOW(WndChangeEquip, PopUp)

 public:
  /// Opens the window with items, as records or tables. Mode "ShowGet" shows what he has just got; any other
  /// offers to put it on.
  static void onOpenWnd(const Ref<Table>& items, const Value& mode);
  WndChangeEquip(Ref<Table> items, bool offers) : m_items(std::move(items)), m_offers(offers) {}
  bool offers() const { return m_offers; }

 private:
  void onOpen() override;

  Ref<Table> m_items;
  bool m_offers;
};

/// A row for one of the items.
class CellChangeEquip : public Cell {
  UI_VIEW(CellChangeEquip, Cell)

 public:
  void updateUICell() override;

 private:
  void onWear();
  void onWorn();
};

namespace WndGetEquip {
/// Takes the better ones of the items gained since the last time, and has them offered behind the pop-ups
/// that wait in the queue: "insertRecord" for the town's, "insertRecordSpecial" for the special one.
void doShowGetEquip(std::string_view queue);
}  // namespace WndGetEquip
