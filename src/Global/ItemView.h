// Red dots of the main menu, and how items are shown.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/value.h"
#include "platform/geometry.h"

class HXArmature;
class HXUIElement;
class Record;

/// Pictures of an item's frame.
struct QualityFrames {
  std::string normal, selected, disabled;
};

enum class ItemBuffKind { ItemSalePrice, ItemDesc, MaxHurt, ItemBuff };

/// The wings that a figure wears, kept by its owner.
struct WingEffect {
  struct Wing {
    std::string dress;
    Weak<HXUIElement> element;
  };
  Wing back, front;
};

namespace GlobalFunc {
/// Sets a red dot and shows it at once.
void chgNew(std::string_view key, bool isNew);

/// Turns the packed bonus texts of a message's items into a list with one text for each item.
void dealItemBuffOtherInfo(Table& message, std::string_view packed = "vbyOtherInfo",
                           std::string_view texts = "vsOtherInfo");
/// One property of an item, from its bonus text if it has one: a number, a text or an "ItemBuff" record.
Value getItemBuff(const Record& item, ItemBuffKind kind);
/// Rich text that lists what a message brought, nil when that is nothing. Counts gained currencies.
Value formatItemInExtendReturnDes(Table& message);

Color getColorByQuality(int quality);
/// The colour as attribute of a rich-text tag: C="0,255,255"
std::string getColorText(Color color);
QualityFrames _getQulityImgPath(int quality, bool isGun);

/// Slot in which the gun is carried, 1 to 3.
std::optional<int> chkGunPos(const Record& item);
/// Item ids by slot; nil for an empty one.
std::vector<Value> getPosGunItemIdList();
/// Copies of the carried guns with their slot as m_nDataIndex.
Ref<Table> getPosGunList();

/// Items have come in: every open window that shows some draws them anew.
void updateWndStuff();

/// Puts the wings of a dress ("layout" or "layout&r,g,b", at most two) on a figure, behind and before its
/// body. Wings that it wears already stay as they are; without a dress they are taken off.
void initWingEffect(HXUIElement* container, HXArmature& figure, WingEffect& wings,
                    const std::vector<std::string>& dress, std::optional<double> scaleX = {});
/// Follows the body.
void resetWingPostion(HXUIElement* container, const HXArmature& figure, const WingEffect& wings);
}  // namespace GlobalFunc
