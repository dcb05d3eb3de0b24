// Putting on guns, equipment and outfits, and the question whether a new gun inherits from the old one.
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/ProtocolProcessorPLAYER.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"

namespace {
/// The gun for which the server was last asked.
struct AskedGun {
  Value playerItemId, itemId;
};
AskedGun& asked() { return loginPart<AskedGun>(); }
}  // namespace

void ProtocolProcessorPLAYER::chkInherit(int itemType, const Value& playerItemId, const Value& itemId,
                                         int gunPosition) {
  if (itemType != GlobalDefine::ItemType::GUN) return sendUserEquip(playerItemId, itemId, false);
  if (gunPosition != 0) return sendUserEquip(playerItemId, itemId, false, gunPosition);
  asked() = {playerItemId, itemId};
  ProtocolProcessorCommon::send_ProtocolProcessor(
      ProtocolDefine::PLAYER_IsInheritEquipment,
      table({{"nPlayerShopItemId", playerItemId.integerOr(0)}, {"nShopItemId", itemId.integerOr(0)}}));
}

void ProtocolProcessorPLAYER::parse_PLAYER_IsInheritEquipmentOk(const Table& reply) {
  if (!reply["bIsInherit"].truthy()) return sendUserEquip(asked().playerItemId, asked().itemId, false);
  auto equip =
      callback([gun = asked()](bool inherit) { sendUserEquip(gun.playerItemId, gun.itemId, inherit); });
  constexpr const char* button = "common/button/btn_blue_144.png";
  Tips::choose(reply["sTipMessages"].text(), {LangMgr::get("INHERITEQUIP_TXT_NO"), button, equip, false},
               {LangMgr::get("INHERITEQUIP_TXT_YES"), button, equip, true});
}

void ProtocolProcessorPLAYER::sendUserEquip(const Value& playerItemId, const Value& itemId, bool inherit,
                                            int gunPosition) {
  if (!playerItemId.isNil())
    ProtocolProcessorCommon::send_ProtocolProcessor(
        ProtocolDefine::PLAYER_UseEquipment,
        table({{"nPlayerItemId", playerItemId}, {"bIsInherit", inherit}, {"nTakeStatus", gunPosition}}));
  else if (!itemId.isNil())
    ProtocolProcessorCommon::send_ProtocolProcessor(
        ProtocolDefine::PLAYER_ChangeEquipment, table({{"nShopItemId", itemId}, {"bIsInherit", inherit}}));
}
