// Gems. They sit in the holes of the body's slots, whatever is worn there; a hole takes one colour. A role's
// "gems" are their item ids, by "slot_hole".
#include <climits>

#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Bag.h"
#include "server/Growth.h"
#include "server/Items.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

const Value& rules() { return Growth::rules("gems"); }

struct Hole {
  Table& gems;
  std::string key;
  Value plainest;  // gem of the colour that it takes

  /// Null when it is empty.
  Ref<Table> gem() const { return gems.has(key) ? Items::ofKind(gems[key]) : nullptr; }
  bool takes(const Table& item) const {
    return item["type"] == GlobalDefine::ItemType::GEMSTONE &&
           item["subType"] == Items::ofKind(plainest)->get("subType");
  }
};

struct Slot {
  int body;  // one of InlayBodyType
  Value level;
  std::vector<Hole> holes{};
};

std::vector<Slot> slotsOf(Table& role) {
  std::vector<Slot> slots;
  for (const Value& row : rules()["slots"].table().items()) {
    Slot& slot = slots.emplace_back(Slot{static_cast<int>(slots.size()), row["level"]});
    for (const Value& gem : row["holes"].table().items())
      slot.holes.push_back({Roles::part(role, "gems"),
                            std::to_string(slot.body) + "_" + std::to_string(slot.holes.size()), gem});
  }
  return slots;
}

Slot slotAsked(Table& role, const Table& request) {
  for (const Slot& slot : slotsOf(role)) {
    if (request["nBodyType"] != slot.body) continue;
    Roles::checkLevel(role, slot.level);
    return slot;
  }
  refuse("没有这个部位");
}

/// One that holds a gem.
Hole holeAsked(Table& role, const Table& request) {
  const Slot slot = slotAsked(role, request);
  const size_t index = request["nIndex"].integer();
  if (index >= slot.holes.size() || !slot.holes[index].gem()) refuse("这里没有宝石");
  return slot.holes[index];
}

int lowestLevel(const Slot& slot) {
  int lowest = INT_MAX;
  for (const Hole& hole : slot.holes)
    lowest = std::min(lowest, hole.gem() ? hole.gem()->get("level").integer() : 0);
  return lowest;
}

// ---- lists

Ref<Table> rowOf(const Hole& hole) {
  const Ref<Table> colour = Items::ofKind(hole.plainest), gem = hole.gem();
  auto own = [&](const char* member, const Value& empty) { return gem ? gem->get(member) : empty; };
  return table({{"nEmbedGemType", colour->get("subType")},
                {"sEmbedGemName", colour->get("name")},
                {"nEmbedGemQuality", colour->get("quality")},
                {"sEmbedGemIcon", colour->get("icon")},
                {"sEmbedGemAcquireScript", colour->get("acquireScript")},
                {"nEmbedItemId", own("id", -1)},
                {"nEmbedItemType", own("subType", -1)},
                {"sEmbedItemName", own("name", "")},
                {"sEmbedItemIcon", own("icon", "")},
                {"nEmbedItemQuality", own("quality", -1)},
                {"nEmbedItemLevel", own("level", 0)}});
}

Value infoOf(const Hole& hole) { return hole.gem() ? hole.gem()->get("otherInfo") : nil; }

Ref<Table> looseGems(const Table& role) {
  auto gems = table();
  for (const Value& owned : Bag::of(role).items())
    if (Ref<Table> item = Items::whole(owned.table()); item->get("type") == GlobalDefine::ItemType::GEMSTONE)
      gems->append(item);
  return gems;
}

Ref<Table> inlayList(Visitor& visitor, const Table&) {
  auto slots = table(), holes = table(), loose = looseGems(*visitor.role), colours = table();
  for (const Slot& slot : slotsOf(*visitor.role)) {
    slots->append(table(
        {{"nBoeyType", slot.body}, {"nBoeyOpenLevel", slot.level}, {"nEmbedGemCount", slot.holes.size()}}));
    for (const Hole& hole : slot.holes) {
      const Ref<Table> row = rowOf(hole);
      Bonus().add(infoOf(hole)).tell(*row);
      holes->append(row);
    }
  }
  for (const Value& gem : loose->items()) colours->append(gem["subType"]);
  return table({{"nMaxGemLevel", rules()["maxLevel"]},
                {"slots", slots},
                {"holes", holes},
                {"itemsGem", loose},
                {"vnGemType", colours}});
}

Ref<Table> gemMaster(Visitor& visitor, const Table&) {
  auto slots = table(), holes = table();
  for (const Slot& slot : slotsOf(*visitor.role)) {
    slots->append(table({{"nBodyType", slot.body},
                         {"nMinGemLevel", lowestLevel(slot)},
                         {"nEmbedGemCount", slot.holes.size()}}));
    for (const Hole& hole : slot.holes) {
      const Ref<Table> row = rowOf(hole);
      row->set("sEmbedItemDesc", hole.gem() ? infoOf(hole)["desc"] : "");
      holes->append(row);
    }
  }
  auto reply = table({{"slots", slots}, {"holes", holes}});
  Growth::gemMaster(*visitor.role).tell(*reply);
  return reply;
}

Ref<Table> composableGems(Visitor& visitor, const Table&) {
  auto gems = table(), better = table();
  for (const Ref<Table> loose = looseGems(*visitor.role); const Value& gem : loose->items()) {
    if (gem["next"].isNil()) continue;
    gems->append(gem);
    better->append(Items::ofKind(gem["next"]));
  }
  return table({{"items", gems}, {"itemsTarget", better}});
}

Ref<Table> gemInfo(Visitor& visitor, const Table& request) {
  const Ref<Table> gem = holeAsked(*visitor.role, request).gem();
  if (!gem->has("next")) return table({{"item", gem}, {"nTargetItemId", -1}});
  return table({{"item", gem}, {"itemTarget", Items::ofKind(gem->get("next"))}});
}

// ---- changes

/// Names a gem for each hole of the slot, -1 for none. Those that were there go back into the bag.
Ref<Table> inlay(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Slot slot = slotAsked(role, request);
  const auto wanted = request["vnGemId"].table().items();
  if (wanted.size() != slot.holes.size()) refuse("宝石数量不对");
  // The holes of a slot differ in colour, so each stands alone.
  auto isNew = [&](size_t i) {
    return wanted[i] != -1 && wanted[i] != slot.holes[i].gems[slot.holes[i].key];
  };
  Price price(0);
  for (size_t i = 0; i < wanted.size(); ++i) {
    if (!isNew(i)) continue;
    if (!slot.holes[i].takes(*Items::whole(Bag::itemOfKind(role, wanted[i])))) refuse("这个孔不能镶嵌该宝石");
    price.items->append(table({{"id", wanted[i]}, {"count", 1}}));
  }
  Bag::pay(role, price);
  for (size_t i = 0; i < wanted.size(); ++i) {
    const Hole& hole = slot.holes[i];
    if (hole.gem() && hole.gems[hole.key] != wanted[i])
      Roles::addItem(role, hole.gems[hole.key].integer(), 1);
    hole.gems.set(hole.key, wanted[i] == -1 ? nil : wanted[i]);
  }
  Roles::tell(visitor);
  return table({{"nBodyType", slot.body}});
}

/// The gem of a hole and its like from the bag become one of the next level.
Ref<Table> compound(Visitor& visitor, const Table& request) {
  const Hole hole = holeAsked(*visitor.role, request);
  const Ref<Table> gem = hole.gem();
  if (!gem->has("next")) refuse("宝石已达到最高等级");
  Price price(0);  // no reply could name a price in gold
  const int others = gem->get("composeCount").integer() - 1;
  price.items->append(table({{"id", gem->get("id")}, {"count", others}}));
  Bag::pay(*visitor.role, price);
  hole.gems.set(hole.key, gem->get("next"));
  Roles::tell(visitor);
  return table({{"itemTarget", hole.gem()},
                {"vnSpanGemId", list({gem->get("id")})},
                {"vnSpanGemCount", list({others})}});
}

const Answers answers = {{SMITHY_GetInlayList, inlayList},     {SMITHY_Inlay, inlay},
                         {SMITHY_GetGemsList, composableGems}, {SMITHY_GemsCompound, compound},
                         {SMITHY_GetGemInfo, gemInfo},         {SMITHY_GetMasterGemInfo, gemMaster}};

}  // namespace

void Growth::addGems(Table& role, Bonus& bonus) {
  for (auto [hole, id] : Roles::part(role, "gems")) bonus.add(Items::ofKind(id)->get("otherInfo"));
}

Growth::Tier Growth::gemMaster(Table& role) {
  int lowest = INT_MAX;
  for (const Slot& slot : slotsOf(role)) lowest = std::min(lowest, lowestLevel(slot));
  return {rules("gems")["tiers"], lowest};
}

Ref<Table> Growth::wornBy(Table& role) {
  auto slots = table(), gems = table();
  for (const Slot& slot : slotsOf(role)) {
    const int before = gems->length();
    for (const Hole& hole : slot.holes)
      if (hole.gem()) gems->append(hole.gem());
    slots->append(table({{"nBodyType", slot.body}, {"nBodyEmbedCount", gems->length() - before}}));
  }
  return table({{"items", role["worn"]}, {"slots", slots}, {"itemsBodyEmbed", gems}});
}

void Growth::setVeteranGems(Table& role) {
  for (const Slot& slot : slotsOf(role))
    for (const Hole& hole : slot.holes)
      if (slot.level.number() < role["nPlayerLevel"].number()) hole.gems.set(hole.key, hole.plainest);
}
