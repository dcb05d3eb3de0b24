// Items of server messages. A message lists them as parallel arrays whose names differ between messages; here
// they become tables with the field names of the item records.
#pragma once

#include <optional>
#include <string_view>

#include "Global/View/ItemTexts.h"
#include "core/value.h"

namespace PlayerProcess {
/// Makes one table for each item, in the order of the message. The packed bonus texts must have been made a
/// list before (GlobalFunc::dealItemBuffOtherInfo).
Ref<Table> formatItemList(const Table& message);
/// Makes the table of the item in a message that brings a single one.
Ref<Table> formatItemOne(const Table& message);
/// Sorts a list of items into the tabs of the bag, under their names in PlayerPack.
Ref<Table> sortIntoPack(const Table& items);
/// What records call the body slots that take gems ("m_tHelmet", "m_tInlayHelmet"), by
/// GlobalDefine::InlayBodyType.
inline constexpr const char* gemSlots[] = {"Helmet", "Gloves", "Armor", "Belt", "Leggings", "Boots", "Gun"};
/// Reads the gems inlaid in each body slot, by GlobalDefine::InlayBodyType. Slots without gems are left out.
Ref<Table> formatBodyList(const Table& message);

/// Reads the ways to get an item, "name^script^kind$name^script^kind", as DirectInfo records take them.
Ref<Table> getGuildInfo(std::string_view text);

enum class RareItem { Gun = 1, Orange = 2, Red = 3, Legendary = 4 };
/// Tells as what an item is celebrated when the player gets it; none for an ordinary one.
std::optional<RareItem> chkIsNeedShow(const Table& item);

/// Reads the attributes that a message gives in plain fields, as an AttributeBase record takes them. Nothing
/// calls this yet.
Ref<Table> formatItemBuff(const Table& values);

/// Turns an item into the form in which the item pop-up passes items on: "nItemId" for "m_nItemId". A table
/// that has it already is given back. Pop-ups of worn items and of the bag, see
/// GlobalDefine::EquipmentPopupType, want the gems too.
Ref<Table> unFormatData(const Ref<Table>& item, int popupType = 0);
/// Turns such a table back into an ItemEquipment record. The game doesn't need either of them yet.
Ref<Table> formatData(const Ref<Table>& item);
}  // namespace PlayerProcess
