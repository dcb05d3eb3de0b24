#include "Protocol/Player/ProtocolProcessorPLAYER.h"

#include <algorithm>

#include "Global/Save/ServerRows.h"
#include "Global/Scene/Playing.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace Define = ProtocolDefine;
namespace Player = ProtocolProcessorPLAYER;

namespace {

/// What changes when the player puts something on or takes it off: attributes, look, carried guns. Tells him
/// what bonus came with it.
void takeUpWorn(const Table& reply) {
  // Replies that also list items tell the player's own values by longer names.
  const std::string whose = reply.has("nPlayerCombat") ? "Player" : "";
  auto field = [&](const std::string& name) { return reply.has(name) ? reply[name] : nil; };

  auto attributes = table();
  for (const char* one : {"Attack", "Defense", "Hp", "Crit", "Accurate", "Combat"})
    attributes->set(std::string("n") + one, reply["n" + whose + one]);
  attributes->set("vsSpecialAttribute", field("vs" + whose + "SpecialAttribute"));
  PlayerProcess::setPlayerPlayerAttributebase(*attributes);
  PlayerProcess::takeUpLook(reply);

  auto tell = [](const Value& text) {
    if (text.isText() && !text.text().empty()) Tips::notice(text.text());
  };
  tell(field("sSuitTip"));
  tell(field("sInheritTip"));
  if (const Value tips = field("vsInheritTip"); tips.isTable())
    for (const Value& tip : tips.table().items()) tell(tip);
}

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "PLAYER",
            {{Define::PLAYER_GetPlayerInfoOk, callback<&Player::parse_PLAYER_GetPlayerInfoOk>()},
             {Define::PLAYER_GetPackListOk, callback<&Player::parse_PLAYER_GetPackListOk>()},
             {Define::PLAYER_UpdatePlayerInfo, callback<&Player::parse_PLAYER_UpdatePlayerInfo>()},
             {Define::PLAYER_PlayerUpLevelInfo, callback<&Player::parse_PLAYER_PlayerUpLevelInfo>()},
             {Define::PLAYER_GetEffectInfoListOk, callback<&Player::parse_PLAYER_GetEffectInfoListOk>()},
             {Define::PLAYER_GetAllGunListOk, callback<&Player::parse_PLAYER_GetAllGunListOk>()},
             {Define::PLAYER_StrongerEquipmentList, callback<&Player::parse_PLAYER_StrongerEquipmentList>()},
             {Define::PLAYER_EvolveGeneOk, callback<&PlayerProcess::takeUpLook>()},
             {Define::PLAYER_AdvancedHorseOk, callback<&PlayerProcess::takeUpLook>()},
             {Define::PLAYER_UseEquipmentOk, callback<&takeUpWorn>()},
             {Define::PLAYER_ChangeAllEquipmentOk, callback<&takeUpWorn>()},
             {Define::PLAYER_UnloadEquipmentOk, callback<&takeUpWorn>()}});)

}  // namespace

void ProtocolProcessorPLAYER::parse_PLAYER_GetPlayerInfoOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply, "vbyEquipmentOtherInfo", "vsEquipmentOtherInfo");
  GlobalFunc::dealItemBuffOtherInfo(reply, "vbyBodyEmbedOtherInfo", "vsBodyEmbedAddOtherInfo");
  const Ref<Table> info = PlayerProcess::formatPlayerInfo(reply);
  Record& player = playerRecord("PlayerInfo");
  player.set("PlayerInfoBase", info->get("m_tPlayerInfoBase"), true);
  player.set("PlayerAttribute", info->get("m_tPlayerAttribute"));
  player.set("PlayerEquipment", info->get("m_tPlayerEquipment"));
  Modules::tell("WndPlayerInformation:setBtnPackStatus", true);
}

void ProtocolProcessorPLAYER::parse_PLAYER_GetPackListOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> pack = PlayerProcess::formatPlayerPack(reply);
  // The record holds the items alone; the size of the bag matters to its window only, which asks for it.
  for (const char* size : {"m_tUnlockUseTicket", "m_nPackCount", "m_nCanUseCount"}) pack->remove(size);
  playerRecord("PlayerInfo").set("PlayerPack", pack);
  // What has been put on or sold since it was gained is no longer offered.
  std::erase_if(GlobalData.m_tStrongerList, [&](const StrongerItem& gained) {
    const auto owned = reply["vnItemId"].table().items();
    return std::ranges::find(owned, gained.item->get("m_nItemId")) == owned.end();
  });
  Modules::tell("WndPlayerInformation:setBtnPackStatus", true);
  // The tabs of an open bag are built anew.
  for (int tab : {0, 1, 2}) Modules::tell("WndBackpack:setCreateStatus", tab, true);
}

void ProtocolProcessorPLAYER::parse_PLAYER_GetEffectInfoListOk(const Table& reply) {
  const Ref<Table> effects =
      ServerRows::fromLists(reply, {"vnEffectType", "vnEffectValue", "vsEffectAddValue", "vnValueType"});
  playerRecord("PlayerInfo").set("PlayerEffectPool", table({{"m_tEffectPoolList", effects}}));
  TableSync::setReady(TableSync::bPLAYER_GetEffectInfoList);
  // The soldier may run faster or slower from now on.
  if (OwnSoldier* soldier = Playing::soldier())
    soldier->checkUpdateChangeSpeedEffect(playerRecord("PlayerEffectPool").get("EffectPoolList"));
}

void ProtocolProcessorPLAYER::parse_PLAYER_GetAllGunListOk(const Table& reply) {
  const Ref<Table> guns = ServerRows::fromLists(reply, {{"vnGunSubType", "m_nItemSubType"},
                                                        {"vnGunQuality", "m_nItemQuality"},
                                                        {"vnGunRank", "m_nItemRank"},
                                                        {"vsGunName", "m_sItemName"},
                                                        {"vsGunIcon", "m_sItemIcon"},
                                                        "vsAnimationIndexCode",
                                                        {"vsAcquireScript", "m_tGetGuild"}});
  for (const Value& gun : guns->items())
    gun.table().set("m_tGetGuild", PlayerProcess::getGuildInfo(gun["m_tGetGuild"].textOr("")));
  playerRecord("PlayerInfo").set("PlayerAllGun", table({{"m_tGunList", guns}}));
}

void ProtocolProcessorPLAYER::parse_PLAYER_StrongerEquipmentList(Table& message) {
  if (message["vnItemId"].table().empty()) return;
  GlobalFunc::dealItemBuffOtherInfo(message);
  PopupEntry window = popupOf("WndChangeEquip:onOpenWnd", PlayerProcess::formatItemList(message));
  window.nIndex = -9;
  if (GlobalFunc::isInBattle()) {
    GlobalFuncOrder::insertRecord(std::move(window));
    GlobalFuncOrder::startRecord(false);
  } else {
    GlobalFuncOrder::insertRecordSpecial(std::move(window));
  }
}
