// The bonus texts that come with items, and what the player is shown of a gain.
#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

class Record;

enum class ItemBuffKind { ItemSalePrice, ItemDesc, MaxHurt, ItemBuff };

namespace GlobalFunc {
/// Turns the packed bonus texts of a message's items into a list with one text for each item.
void dealItemBuffOtherInfo(Table& message, std::string_view packed = "vbyOtherInfo",
                           std::string_view texts = "vsOtherInfo");
/// Gives one property of an item, from its bonus text if it has one: a number, a text or an "ItemBuff"
/// record.
Value getItemBuff(const Record& item, ItemBuffKind kind);
/// Gives the name of an item, a record or the table of one, with its count if there are several: "金币×200".
std::string countedName(const Value& item);
/// Lists what a message brought as rich text; nil when that is nothing. It also adds gained currencies to the
/// player's.
Value formatItemInExtendReturnDes(Table& message);
/// Redraws every open window that shows items. Call it when some have come in.
void updateWndStuff();
}  // namespace GlobalFunc
