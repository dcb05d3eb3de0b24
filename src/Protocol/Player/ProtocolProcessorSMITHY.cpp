#include "Protocol/Player/ProtocolProcessorSMITHY.h"

#include <set>

#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Protocol/Groups.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace {
using ServerRows::fromLists;

/// The gear that the player wears, as the forge's last list names it.
struct WornGear : std::set<int> {};

void noteWornGear(const Table& reply) {
  constexpr int worn = 1;
  auto& gear = loginPart<WornGear>();
  gear.clear();
  for (auto [place, use] : reply["vnIsInused"].table())
    if (use == worn) gear.insert(reply["vnPlayerItemId"][place].integerOr(0));
}

/// The reply brings the look of the piece alone.
void takeUpForged(const Table& reply) {
  PlayerProcess::takeUpLook(reply);
  if (loginPart<WornGear>().contains(reply["nPlayerItemId"].integer()))
    PlayerProcess::takeUpPiece(reply["sAnimationIndexCode"]);
}

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "SMITHY", {{ProtocolDefine::SMITHY_GetInlayListOk,
                        callback<&ProtocolProcessorSMITHY::parse_SMITHY_GetInlayListOk>()},
                       {ProtocolDefine::SMITHY_GetGemsListOk,
                        callback<&ProtocolProcessorSMITHY::parse_SMITHY_GetGemsListOk>()},
                       {ProtocolDefine::SMITHY_UpgradeOk, callback<&PlayerProcess::takeUpLook>()},
                       {ProtocolDefine::SMITHY_UpQualityOk, callback<&PlayerProcess::takeUpLook>()},
                       {ProtocolDefine::SMITHY_GildingOk, callback<&takeUpForged>()},
                       {ProtocolDefine::SMITHY_AdvancedOk, callback<&takeUpForged>()},
                       {ProtocolDefine::PLAYER_GetEquipmentGrowListOk, callback<&noteWornGear>()}});)

/// Gives the gems the attributes of the lists "vnGemAttack" and so on.
Ref<Table> withAttributes(Ref<Table> gems, const Table& reply, const std::string& prefix) {
  for (int i = 1; i <= gems->length(); ++i) {
    auto values = table();
    for (const char* name : {"Attack", "Defense", "Hp", "Crit", "Accurate"})
      values->set(std::string("m_n") + name, reply["vn" + prefix + name][i]);
    gems->get(i).table().set("m_tItemBuff", table({{"m_tAttrbuteBuff", values}}));
  }
  return gems;
}

Ref<Table> numbered(const Ref<Table>& gems) { return Groups(gems).next(gems->length(), "m_nDataIndex"); }

/// Of all slots, one after another. An empty one shows the kind of gem that it takes.
Ref<Table> holesOf(const Table& reply) {
  const Ref<Table> holes = fromLists(reply, {{"vnEmbedGemType", "m_nItemTypeHope"},
                                             {"vnEmbedItemId", "m_nItemId"},
                                             {"vnEmbedItemType", "m_nItemSubType"},
                                             {"vnEmbedItemLevel", "m_nItemCurLevel"}});
  for (int i = 1; i <= holes->length(); ++i) {
    Table& hole = holes->get(i).table();
    auto ownOrOfKind = [&](const char* own, const char* ofKind, const Value& none) {
      return reply[reply[own][i].isNil() || reply[own][i] == none ? ofKind : own][i];
    };
    hole.set("m_sItemName", ownOrOfKind("vsEmbedItemName", "vsEmbedGemName", ""));
    hole.set("m_sItemIcon", ownOrOfKind("vsEmbedItemIcon", "vsEmbedGemIcon", ""));
    hole.set("m_nItemQuality", ownOrOfKind("vnEmbedItemQuality", "vnEmbedGemQuality", -1));
    if (const Value& ways = reply["vsEmbedGemAcquireScript"][i]; ways.isText())
      hole.set("m_tGetGuild", PlayerProcess::getGuildInfo(ways.text()));
  }
  return withAttributes(holes, reply, "");
}
}  // namespace

void ProtocolProcessorSMITHY::parse_SMITHY_GetInlayListOk(const Table& reply) {
  GlobalData.m_tSysSetUp->set("nItemGemstoneMaxLevel", reply["nMaxGemLevel"]);
  const Ref<Table> loose = fromLists(reply, {{"vnGemId", "m_nItemId"},
                                             {"vnGemType", "m_nItemSubType"},
                                             {"vsGemName", "m_sItemName"},
                                             {"vsGemIcon", "m_sItemIcon"},
                                             {"vnGemQuality", "m_nItemQuality"},
                                             {"vnGemLevel", "m_nItemCurLevel"},
                                             {"vnGemCount", "m_nItemCount"}});
  auto inlays = table({{"m_tGemstoneList", numbered(withAttributes(loose, reply, "Gem"))}});
  Groups holes(holesOf(reply));
  for (int i = 1; i <= reply["vnBoeyType"].table().length(); ++i) {
    const Ref<Table> own = holes.next(reply["vnEmbedGemCount"][i], "m_nDataIndex");
    const size_t slot = reply["vnBoeyType"][i].integer();
    if (slot >= std::size(PlayerProcess::gemSlots)) continue;
    const std::string name = PlayerProcess::gemSlots[slot];
    inlays->set("m_tInlay" + name, own);
    inlays->set("m_nInlay" + name + "OpenLevel", reply["vnBoeyOpenLevel"][i]);
  }
  playerRecord("PlayerInfo").setIn("PlayerSmithy", "PlayerInlayList", inlays);
}

void ProtocolProcessorSMITHY::parse_SMITHY_GetGemsListOk(const Table& reply) {
  const Ref<Table> gems = fromLists(reply, {"vnItemId",
                                            "vsItemName",
                                            "vsItemIcon",
                                            "vnItemSubType",
                                            "vnItemQuality",
                                            {"vnItemLevel", "m_nItemCurLevel"},
                                            {"vnCurNumber", "m_nItemCount"},
                                            {"vnNeedNumber", "m_nItemCountHope"}});
  const Ref<Table> next = withAttributes(fromLists(reply, {{"vnTargetItemId", "m_nItemId"},
                                                           {"vsTargetItemName", "m_sItemName"},
                                                           {"vsTargetItemIcon", "m_sItemIcon"},
                                                           {"vnTargetItemSubType", "m_nItemSubType"},
                                                           {"vnTargetItemQuality", "m_nItemQuality"},
                                                           {"vnTargetItemLevel", "m_nItemCurLevel"},
                                                           {"vnTargetNeedNumber", "m_nItemCountHope"}}),
                                         reply, "Target");
  for (int i = 1; i <= gems->length(); ++i) gems->get(i).table().set("m_tNextGemstoneInfo", next->get(i));
  playerRecord("PlayerInfo")
      .setIn("PlayerSmithy", "PlayerGemsList",
             table({{"m_tGemstoneComposeList", numbered(withAttributes(gems, reply, ""))}}));
}
