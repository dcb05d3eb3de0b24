// Putting on guns, equipment and outfits, and the question whether a new gun inherits from the old one.
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/ProtocolProcessorPLAYER.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"

namespace {
using namespace ProtocolDefine;

// A piece that the player owns goes by its own id and may name a gun position; otherwise the shop
// item id is sent, without a position. When both ids are nil nothing is asked and `worn` is not
// called.
void putOn(const Value& playerItemId, const Value& itemId, bool inherit, int gunPosition,
           const Callback& worn) {
  if (!playerItemId.isNil())
    ProtocolProcessorCommon::ask(
        PLAYER_UseEquipment,
        table({{"nPlayerItemId", playerItemId}, {"bIsInherit", inherit}, {"nTakeStatus", gunPosition}}),
        worn);
  else if (!itemId.isNil())
    ProtocolProcessorCommon::ask(PLAYER_ChangeEquipment,
                                 table({{"nShopItemId", itemId}, {"bIsInherit", inherit}}), worn);
}
}  // namespace

void ProtocolProcessorPLAYER::chkInherit(int itemType, const Value& playerItemId, const Value& itemId,
                                         int gunPosition, const Callback& worn) {
  // Inheriting is a matter for guns in position 0; everything else is put on at once.
  if (itemType != GlobalDefine::ItemType::GUN || gunPosition != 0)
    return putOn(playerItemId, itemId, false, gunPosition, worn);
  // Captures copies, since the reply may arrive after chkInherit has returned.
  auto choose = [=](const Table& reply) {
    if (!reply["bIsInherit"].truthy()) return putOn(playerItemId, itemId, false, 0, worn);
    // Both buttons share this callback and differ in the value passed to it: false for no, true
    // for yes.
    const Callback equip = callback([=](bool inherit) { putOn(playerItemId, itemId, inherit, 0, worn); });
    constexpr const char* button = "common/button/btn_blue_144.png";
    Tips::choose(reply["sTipMessages"].text(), {LangMgr::get("INHERITEQUIP_TXT_NO"), button, equip, false},
                 {LangMgr::get("INHERITEQUIP_TXT_YES"), button, equip, true});
  };
  // A missing id is sent as 0 here, while putOn still gets the nil by which it picks the request.
  ProtocolProcessorCommon::ask(
      PLAYER_IsInheritEquipment,
      table({{"nPlayerShopItemId", playerItemId.integerOr(0)}, {"nShopItemId", itemId.integerOr(0)}}),
      callback(choose));
}
