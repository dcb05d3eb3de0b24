// The bonus texts that come with items, and what the player is shown of a gain.
#pragma once

#include <string_view>

#include "core/value.h"

class Record;

enum class ItemBuffKind { ItemSalePrice, ItemDesc, MaxHurt, ItemBuff };

namespace GlobalFunc {
/// Turns the packed bonus texts of a message's items into a list with one text for each item.
void dealItemBuffOtherInfo(Table& message, std::string_view packed = "vbyOtherInfo",
                           std::string_view texts = "vsOtherInfo");
/// One property of an item, from its bonus text if it has one: a number, a text or an "ItemBuff" record.
Value getItemBuff(const Record& item, ItemBuffKind kind);
/// Rich text that lists what a message brought, nil when that is nothing. Counts gained currencies.
Value formatItemInExtendReturnDes(Table& message);
/// Items have come in: every open window that shows some draws them anew.
void updateWndStuff();
}  // namespace GlobalFunc
