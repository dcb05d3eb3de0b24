#include "Protocol/Player/PlayerProcess.h"

#include <string>

#include "Global/Config/Config.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Save/ServerRows.h"
#include "Global/Scene/Playing.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/Text.h"
#include "Global/Util/Modules.h"
#include "Protocol/Player/PlayerDress.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "platform/device/clock.h"

namespace {

using ServerRows::Column;

/// Nil when the message has no such field: several kinds of message describe a player.
const Value& optional(const Table& message, const Value& field) {
  return message.has(field) ? message[field] : nil;
}

Ref<Table> take(const Table& message, std::span<const Column> columns) {
  auto result = make<Table>();
  for (const Column& column : columns) result->set(column.member(), optional(message, column.from));
  return result;
}

constexpr Column attributes[] = {"nAttack", "nDefense", "nHp", "nCrit", "nAccurate"};

Ref<Table> baseOf(const Table& message) {
  constexpr Column members[] = {"bIsFriend",
                                "bIsCrossFriend",
                                "bIsRobot",
                                "nPlayerId",
                                "sPlayerName",
                                "nPlayerLevel",
                                "nPlayerSex",
                                "nPlayerVipLevel",
                                "sPlayerTitleIcon",
                                "nConsortiaId",
                                "sPlayerGuildName",
                                {"nGeneStar", "m_nPlayerGeneStar"},
                                {"sPlayerMedalIcon", "m_sPlayerCurBadgeIcon"},
                                {"sFullSuitRankIcon", "m_sPlayerAllEquipWing"},
                                "nPlayerTickets",
                                "nPlayerGold",
                                {"nCurrentExp", "m_nPlayerCurrentExp"},
                                {"nNextExp", "m_nPlayerNextExp"},
                                {"nCombat", "m_nPlayerCombat"},
                                {"nMobility", "m_nPlayerMobility"}};
  Ref<Table> base = take(message, members);
  const bool hasGuild =
      !base->get("m_sPlayerGuildName").textOr("").empty() || base->get("m_nConsortiaId").integerOr(0) != 0;
  // No message says for sure that there is no guild, so then the record keeps what it knows.
  if (hasGuild) base->set("m_bHasConsortia", true);
  return base;
}

Ref<Table> effectsOf(const Table& texts) {
  auto effects = make<Table>();
  for (const Value& text : texts.items()) effects->append(table({{"m_sBuffDesc", text}}));
  return effects;
}

Ref<Table> attributeOf(const Table& message) {
  const Value& special = optional(message, "vsSpecialAttribute");
  return table({{"m_tPlayerAttributebase", take(message, attributes)},
                {"m_tSpecilBuffList", special.isNil() ? nil : Value(effectsOf(special.table()))}});
}

// ---- worn items

/// Slot of an item in PlayerEquipment; null for one that isn't worn there.
const char* slotOfItem(const Table& item) {
  namespace Type = GlobalDefine::ItemType;
  namespace Part = GlobalDefine::ItemEquipType;
  const int part = item["m_nItemSubType"].integerOr(0);
  switch (item["m_nItemType"].integerOr(0)) {
    case Type::GUN:
      return "m_tGun";
    case Type::VEHICLE:
      return "m_tVehicle";
    case Type::DRESSED:
      return part == GlobalDefine::ItemDressedType::DRESSED ? "m_tDressed" : nullptr;
    case Type::EQUIPMENT:
      return part == Part::HELMET     ? "m_tHelmet"
             : part == Part::ARMOR    ? "m_tArmor"
             : part == Part::GLOVES   ? "m_tGloves"
             : part == Part::LEGGINGS ? "m_tLeggings"
             : part == Part::BOOTS    ? "m_tBoots"
             : part == Part::BELT     ? "m_tBelt"
                                      : nullptr;
    default:
      return nullptr;
  }
}

Ref<Table> equipmentOf(const Table& message) {
  // Empty slots make the record exist even when nothing is worn.
  auto equipment = make<Table>();
  for (const char* slot : PlayerProcess::gemSlots) equipment->set(std::string("m_t") + slot, make<Table>());
  const Ref<Table> items = PlayerProcess::formatItemList(message);
  for (const Value& item : items->items())
    if (const char* slot = slotOfItem(item.table())) equipment->set(slot, item);
  const Ref<Table> gems = PlayerProcess::formatBodyList(message);
  for (int body = 0; const char* slot : PlayerProcess::gemSlots)
    if (const Value& own = gems->get(body++); !own.isNil())
      equipment->get(std::string("m_t") + slot).table().set("m_tGemstoneList", own);
  return equipment;
}

// ---- the rest of a player

Ref<Table> dressedOf(const Table& message) {
  const Value& codes = optional(message, "vsAnimationIndexCode");
  return codes.isTable() ? PlayerProcess::formatDressed(codes.table().items()).dressed : make<Table>();
}

Ref<Table> mapOf(const Table& message) {
  const std::string scene = optional(message, "sMapId").textOr("");
  return table({{"m_tMapPassSectionList", make<Table>()},
                {"m_nMapCurPoint", optional(message, "nCurrPointsId")},
                {"m_nMapCurSection", optional(message, "nCurrChapterId")},
                {"m_sPlayerLastSceneId", scene.empty() || scene == "0" ? "1" : scene}});
}

void takeCountDowns(const Table& message) {
  Table& countDowns = *GlobalData.m_tCountDown;
  for (const char* counter : {"nWorldHornFreeCount", "nWorldVoiceFreeCount"})
    if (const Value& count = optional(message, counter); !count.isNil()) countDowns.set(counter, count);
  if (const Value& wait = optional(message, "nMobilityCountdown"); wait.isNumber())
    countDowns.set("nPlayerMobility", Clock::seconds() + wait.integer());
}

Ref<Table> gunOf(const std::vector<std::string>& parts) {
  auto part = [](const std::vector<std::string>& all, size_t i) {
    return i < all.size() ? Value(all[i]) : nil;
  };
  const auto values = Util::Split(part(parts, 1).textOr(""), ",");
  auto attribute = [&](size_t i) { return part(values, i).toNumber(); };
  return table({{"m_nDataIndex", part(parts, 0).toNumber()},
                {"m_tAttributeGun", table({{"m_nAttack", attribute(0)},
                                           {"m_nDefense", attribute(1)},
                                           {"m_nCrit", attribute(2)},
                                           {"m_nAccurate", attribute(3)},
                                           {"m_nHp", attribute(4)}})},
                {"m_sAnimation_index_code", part(parts, 2)},
                {"m_sItemIcon", part(parts, 3)},
                {"m_nItemId", part(parts, 4).toNumber()}});
}

/// Beside an open item the rise is shown in another place.
void showCombatRise(double rise) {
  constexpr const char* opener = "WndArmatrueCombatUp.onOpenWnd";
  if (GlobalFunc::isInBattle()) return;
  if (GlobalFuncOrder::getCountRecordSpecial() == 0) {
    const bool besideItem = Modules::tell("CellEquipmentSubPopupBox:isExist").truthy();
    Modules::tell(opener, besideItem ? list({1, rise, 1.5}) : list({1, rise}));
    return;
  }
  PopupEntry later = popupOf(opener, list({1, rise}));
  later.fChkFinish = {};
  later.nIndex = 0;
  later.nOrder = 4;
  GlobalFuncOrder::insertRecordSpecial(std::move(later));
}

}  // namespace

void PlayerProcess::sendGetPlayerInfo(Object* view) {
  ProtocolProcessorCommon::sendRequest(
      {.message = ProtocolDefine::PLAYER_GetPlayerInfo, .fields = table(), .view = view});
}

void PlayerProcess::getPakcList(int playerId, Object* view) {
  ProtocolProcessorCommon::sendRequest({.message = ProtocolDefine::PLAYER_GetPackList,
                                        .fields = table({{"nPlayerId", playerId}}),
                                        .view = view});
}

Ref<Table> PlayerProcess::formatPlayerInfo(const Table& message) {
  takeCountDowns(message);
  return table({{"m_tPlayerInfoBase", baseOf(message)},
                {"m_tPlayerAttribute", attributeOf(message)},
                {"m_tChgGunInfoList", formatPlayerChgGunInfo(optional(message, "sTakingGuns").textOr(""))},
                {"m_tPlayerEquipment", equipmentOf(message)},
                {"m_tPlayerDressed", dressedOf(message)},
                {"m_tMapSectionData", mapOf(message)}});
}

Ref<Table> PlayerProcess::formatPlayerPack(const Table& message) {
  Ref<Table> pack = sortIntoPack(*formatItemList(message));
  auto prices = make<Table>();
  for (const Value& price : message["vnUnlockUseTicket"].table().items())
    prices->append(table({{"m_nData", price}}));
  pack->set("m_tUnlockUseTicket", prices);
  pack->set("m_nPackCount", message["vnItemId"].table().length());
  pack->set("m_nCanUseCount", message["nCanUseCount"]);
  return pack;
}

Ref<Table> PlayerProcess::formatPlayerChgGunInfo(std::string_view takingGuns) {
  auto guns = make<Table>();
  for (const std::string& text : Util::Split(takingGuns, "#")) {
    const Ref<Table> gun = gunOf(Util::Split(text, "|"));
    if (const Value slot = gun->get("m_nDataIndex"); !slot.isNil()) guns->set(slot, gun);
  }
  return guns;
}

void PlayerProcess::setPlayerPlayerAttributebase(const Table& values) {
  Record& player = playerRecord("PlayerInfoBase");
  const double rise = values["nCombat"].number() - player.get("PlayerCombat").numberOr(0);
  if (rise > 0) showCombatRise(rise);
  player.set("PlayerCombat", values["nCombat"]);

  Record& attribute = playerRecord("PlayerAttribute");
  for (const char* one : {"Attack", "Defense", "Hp", "Crit", "Accurate"})
    attribute.setIn("PlayerAttributebase", one, values[std::string("n") + one]);
  if (const Value& special = optional(values, "vsSpecialAttribute"); special.isTable())
    attribute.set("SpecilBuffList", effectsOf(special.table()));
}

void PlayerProcess::takeUpLook(const Table& reply) {
  // Replies that also list items have those items' looks under the short name.
  const char* own =
      reply.has("vsPlayerAnimationIndexCode") ? "vsPlayerAnimationIndexCode" : "vsAnimationIndexCode";
  Record& player = playerRecord("PlayerInfo");
  if (const std::string guns = optional(reply, "sTakingGuns").textOr(""); !guns.empty())
    player.set("ChgGunInfoList", formatPlayerChgGunInfo(guns));
  const Value& codes = optional(reply, own);
  if (!codes.isTable() || codes.table().empty()) return;
  player.set("PlayerDressed", formatDressed(codes.table().items()).dressed);
  if (OwnSoldier* soldier = Playing::soldier()) soldier->resetLookAni();
}

void PlayerProcess::takeUpPiece(const Value& code) {
  const Ref<Table> piece = formatDressed({&code, 1}).dressed;
  if (piece->empty()) return;
  playerRecord("PlayerInfo").set("PlayerDressed", piece, true);
  if (OwnSoldier* soldier = Playing::soldier()) soldier->resetLookAni();
}

void PlayerProcess::setMobility(const Value& points, const Value& secondsToNext) {
  playerRecord("PlayerInfoBase").set("PlayerMobility", points);
  if (const int seconds = secondsToNext.integer(); seconds > 0)
    GlobalData.m_tCountDown->set("nPlayerMobility", Clock::seconds() + seconds);
}

Ref<Table> PlayerProcess::statisticsOfPlayer() {
  const Record& player = playerRecord("PlayerInfoBase");
  const Value& id = player.get("PlayerId");
  const std::string server = NetGlobalData.m_tLastLoginInfo->get("serviceId").toText();
  return table({{"playerId", id},
                {"serverId", server},
                {"server_player_Id", server + "_" + id.toText()},
                {"sex", player.get("PlayerSex")},
                {"level", player.get("PlayerLevel")},
                {"vipLevel", player.get("PlayerVipLevel")},
                {"channelId", Config::getServerData("channel")}});
}

bool PlayerProcess::chkChgGun() { return GlobalData.isOpen("GunMulti1") || GlobalData.isOpen("GunMulti2"); }
