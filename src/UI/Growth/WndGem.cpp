#include "UI/Growth/WndGem.h"

#include <algorithm>

#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;

OFFER_GROWTH(WndGem, onOpenWnd, reFreshAuto)

enum Tab { Inlay, Merge };
constexpr int noGem = -1;

const Value& inlays(const std::string& member) { return playerRecord("PlayerInlayList").get(member); }

/// Of the gems in the bag, by item id.
Ref<Table> looseGems() {
  return inlays("GemstoneList").isTable() ? Ref(&inlays("GemstoneList").table()) : table();
}

struct Hole {
  static constexpr int perSlot = 1000;
  int slot, index;  // both from 0

  static Hole of(const Value& id) { return {id.integer() / perSlot, id.integer() % perSlot}; }
  int id() const { return slot * perSlot + index; }
  std::span<const Value> all() const {
    const auto holes = inlays(std::string("Inlay") + PlayerProcess::gemSlots[slot]).itemsOrNone();
    return holes.first(std::min<size_t>(holes.size(), perSlot));
  }
  const Value& gem() const {
    check(index < std::ssize(all()), "a hole is gone");
    return all()[index];
  }
  bool isFilled() const { return gem()["m_nItemId"] != noGem; }
  int openLevel() const {
    return inlays(std::string("Inlay") + PlayerProcess::gemSlots[slot] + "OpenLevel").integerOr(0);
  }

  /// The best gem of the bag that fits and beats the one that is set; nil when there is none.
  Value betterGem() const {
    Value best;
    for (const Ref<Table> gems = looseGems(); auto [id, loose] : *gems) {
      const Value& rival = best.isNil() ? gem() : best;
      if (loose["m_nItemSubType"] == gem()["m_nItemTypeHope"] &&
          loose["m_nItemCurLevel"].number() > rival["m_nItemCurLevel"].number())
        best = loose;
    }
    return best;
  }
  /// The slot's gems with this one in the hole.
  Ref<Table> slotWith(const Value& gemId) const {
    auto ids = table();
    for (const Value& hole : all()) ids->append(ids->length() == index ? gemId : hole["m_nItemId"]);
    return ids;
  }
};

Card cardOf(const Value& gem) {
  return {gem, stageText(gem["m_nItemCurLevel"]), gem["m_tItemBuff"]["m_tAttrbuteBuff"]};
}

Card cardOf(const Hole& hole) {
  if (hole.isFilled()) return cardOf(hole.gem());
  return {.item = shownAs(LangMgr::get("GROWTH_EMPTYHOLE"), "growth/ico_hole.png", 0),
          .description = LangMgr::format("GROWTH_HOLETAKES", hole.gem()["m_sItemName"])};
}
}  // namespace

SCP_METHODS(WndGem)

void WndGem::onOpenWnd() {
  if (!isExist()) open();
}

void WndGem::onOpen() {
  regOne<&WndGem::parse_SMITHY_GetInlayListOk>(SMITHY_GetInlayListOk);
  regOne<&WndGem::parse_SMITHY_GetGemInfoOk>(SMITHY_GetGemInfoOk);
  regChanges({SMITHY_InlayOk, SMITHY_GemsCompoundOk});
  GrowthWindow::onOpen();
}

void WndGem::requestChoices() { send(SMITHY_GetInlayList); }

/// The smithy's processor has stored the reply. The holes are listed in the order in which they open.
void WndGem::parse_SMITHY_GetInlayListOk() {
  std::vector<Choice> choices;
  for (int slot = 0; slot < std::ssize(PlayerProcess::gemSlots); ++slot)
    for (Hole hole{slot, 0}; hole.index < std::ssize(hole.all()); ++hole.index) {
      const bool isOpen = hole.openLevel() <= ThePlayer::level();
      const bool isReady = isOpen && m_tab == Inlay && !hole.betterGem().isNil();
      choices.push_back({hole.id(), cardOf(hole).item,
                         LangMgr::get(std::string("GROWTH_SLOT_") + PlayerProcess::gemSlots[slot]),
                         !isOpen   ? LangMgr::format("GROWTH_OPENSAT", hole.openLevel())
                         : isReady ? LangMgr::get("GROWTH_READY")
                                   : "",
                         isReady});
    }
  std::ranges::stable_sort(choices, {}, [](const Choice& choice) { return Hole::of(choice.id).openLevel(); });
  showChoices(std::move(choices));
}

void WndGem::offerChosen() {
  const Hole hole = Hole::of(m_chosen);
  if (m_tab == Merge && hole.isFilled())
    return send(SMITHY_GetGemInfo, {{"nBodyType", hole.slot}, {"nIndex", hole.index}});
  auto setting = [&](const Value& gemId) {
    return [this, slot = hole.slot, gems = hole.slotWith(gemId)] {
      send(SMITHY_Inlay, {{"nBodyType", slot}, {"vnGemId", gems}});
    };
  };
  Offer offer{.now = cardOf(hole), .cost = {0, table(), hole.openLevel()}};
  if (const Value better = hole.betterGem(); !better.isNil()) {
    offer.next = cardOf(better);
    offer.cost.materials->append(asMaterial(better, better["m_nItemCount"], 1));
    offer.buttons.push_back({"GROWTH_INLAY", setting(better["m_nItemId"])});
  } else if (!hole.isFilled()) {
    offer.cost.materials->append(asMaterial(hole.gem(), 0, 1));
  }
  if (hole.isFilled()) offer.buttons.push_back({"GROWTH_TAKEOFF", setting(noGem), true});
  showOffer(std::move(offer));
}

/// The gem of the hole is one of those that merge.
void WndGem::parse_SMITHY_GetGemInfoOk(const Table& reply) {
  if (m_chosen.isNil()) return;
  const Hole hole = Hole::of(m_chosen);
  if (!hole.isFilled()) return;  // it was asked for another
  if (reply["nTargetItemId"] == noGem)
    return showOffer({.now = cardOf(hole), .obstacle = LangMgr::get("GROWTH_ATTOP")});
  const Value alike = looseGems()->get(reply["nItemId"]);
  const Value owned = alike.isNil() ? nil : alike["m_nItemCount"];
  showOffer(
      {.now = cardOf(hole),
       .next = Card{shownAs(reply["sTargetItemName"], reply["sTargetItemIcon"], reply["nTargetItemQuality"]),
                    stageText(reply["nTargetItemLevel"]), attributesIn(reply, "Target")},
       .cost = {0, list({asMaterial(hole.gem(), owned, reply["nNeedNumber"].integer() - 1)})},
       .buttons = {{"GROWTH_MERGE", [this, hole] {
                      send(SMITHY_GemsCompound, {{"nBodyType", hole.slot}, {"nIndex", hole.index}});
                    }}}});
}
