// The details of an item.
#pragma once

#include "Records/Record.h"
#include "UI/PopUp.h"

class WndPopupBox : public PopUp {
  UI_WINDOW(WndPopupBox, PopUp)

 public:
  /// Where the item lies: so far only items are shown that the player can't act on.
  enum Pack { OTHERPACK };
  /// Opens the details of an item record, or of the table of one.
  static void openWnd(const Value& item, Pack pack);
  static void showOther(const Value& item) { openWnd(item, OTHERPACK); }

  explicit WndPopupBox(Ref<Record> item) : m_item(std::move(item)) {}

 protected:
  void onOpen() override;

  Ref<Record> m_item;

 private:
  void drawText();
  void askForSuit();
};

/// Gives an item as a record of its own, whichever form it came in.
Ref<Record> itemRecord(const Value& item);
/// Gives the level and stars of a forged gun or piece of equipment; empty for any other item.
std::string forgedStage(const Record& item);
