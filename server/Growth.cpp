#include "server/Growth.h"

#include <climits>

#include "Global/State/CarriedGuns.h"
#include "Global/State/GlobalDefine.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/Items.h"
#include "server/Roles.h"

namespace {
namespace Type = GlobalDefine::ItemType;

/// The whole of each piece of gear that is worn.
std::vector<Ref<Table>> gearOf(const Table& role) {
  std::vector<Ref<Table>> gear;
  for (const Value& worn : Bag::worn(role).items())
    if (Ref<Table> item = Items::whole(worn.table()); Items::isGear(*item)) gear.push_back(item);
  return gear;
}

/// Pieces count for their suit when they have its stars.
void addSuits(const Table& role, Bonus& bonus) {
  const auto gear = gearOf(role);
  for (const Value& suit : DataFiles::kept("tables/suits.json")["rows"].table().items()) {
    const auto pieces = std::ranges::count_if(gear, [&](const Ref<Table>& item) {
      return item->get("suitId") == suit["suitId"] &&
             item->get("rank").number() >= suit["starLevel"].number();
    });
    for (int i = 1; i <= suit["effectId"].table().length(); ++i) {
      if (pieces < suit["neetCount"][i].integer()) continue;
      bonus.add(Growth::rules("suitEffects")[suit["effectId"][i].toText()]);
      bonus.remarks->append(suit["suitName"].toText() + "：" + suit["effectRemark"][i].toText());
    }
  }
}

/// Gear, mounts and outfits of the bag that beat what is worn.
void wearTheBest(Table& role) {
  auto combat = [](const Table& item) { return Items::whole(item)->get("combat").number(); };
  for (const Ref<Table> all = listOf(Bag::of(role).items()); const Value& owned : all->items()) {
    const Ref<Table> item = Items::whole(owned.table());
    if (!Items::isWearable(*item)) continue;
    if (item->get("type") == Type::DRESSED) Roles::part(role, "outfits").set(owned["id"].toText(), true);
    const Table* rival = Bag::rivalOf(role, *item);
    if (!rival || combat(*rival) < combat(*item)) Bag::putOn(role, owned["playerItemId"]);
  }
}

/// All guns that the level allows, and the best equipment.
void giveVeteranGear(Table& role) {
  const int level = role["nPlayerLevel"].integer();
  for (const Value& kind : Items::kinds().items()) {
    if (!Items::isGear(kind.table()) || kind["useLevel"].integer() > level) continue;
    const bool isOutdated = kind["type"] == Type::EQUIPMENT && !kind["next"].isNil() &&
                            Items::ofKind(kind["next"])->get("useLevel").integer() <= level;
    const bool isOwned = Bag::countOf(role, kind["id"]) || rowWhere(Bag::worn(role), "id", kind["id"]);
    if (!isOutdated && !isOwned) Roles::addItem(role, kind["id"].integer(), 1);
  }
}

void carryTheBestGuns(Table& role) {
  auto guns = table();
  for (const Value& owned : Bag::of(role).items())
    if (Ref<Table> item = Items::whole(owned.table()); item->get("type") == Type::GUN) guns->append(item);
  guns->sort([](const Value& a, const Value& b) { return a["combat"].number() > b["combat"].number(); });
  for (int i = 1; i <= std::min(mostCarriedGuns - 1, guns->length()); ++i)
    if (Roles::isOpen(role, "GunMulti" + std::to_string(i)))
      Bag::carry(role, guns->get(i)["playerItemId"], i + 1);
}

/// A "starter" pays for the first step of a feature that opens.
void giveGifts(Table& role, bool withStarters) {
  const int level = role["nPlayerLevel"].integer(), before = role["grownTo"].integerOr(0);
  if (level <= before) return;
  role.set("grownTo", level);
  for (const Value& gift : Growth::rules("gifts").table().items()) {
    if (gift["level"].integer() <= before || gift["level"].integer() > level) continue;
    if (gift["starter"].truthy() && !withStarters) continue;
    Roles::addItem(role, gift["id"].integer(), gift["count"].integerOr(1));
  }
}
}  // namespace

const Value& Growth::rules(std::string_view topic) { return DataFiles::kept("server/growth.json")[topic]; }

void Growth::catchUp(Table& role) { giveGifts(role, true); }

void Growth::trainVeteran(Table& role) {
  giveGifts(role, false);
  setVeteranPets(role);
  setVeteranSkills(role);
}

void Growth::makeVeteran(Table& role) {
  const int level = role["nPlayerLevel"].integer();
  trainVeteran(role);
  giveVeteranGear(role);
  wearTheBest(role);
  carryTheBestGuns(role);
  for (const Table* items : {&Bag::worn(role), &Bag::of(role)})
    for (const Value& owned : items->items()) {
      const Ref<Table> item = Items::whole(owned.table());
      if (!Items::isGear(*item) || (items == &Bag::of(role) && !Bag::carriedAt(role, owned["playerItemId"])))
        continue;
      owned.table().set("level", std::clamp(level / 3, 1, item->get("maxLevel").integer()));
      owned.table().set("rank", std::clamp(level / 12, 1, item->get("maxRank").integer()));
    }
  setVeteranGems(role);
  setVeteranGenes(role);
  role.set("nCanUseCount", role["nCanUseCount"].integer() + Bag::of(role).length());
  Roles::refresh(role);
}

Bonus Growth::bonusOf(Table& role) {
  Bonus bonus;
  bonus.add(rules("role")["atStart"]).add(rules("role")["perLevel"], role["nPlayerLevel"].number() - 1);
  for (const Value& worn : Bag::worn(role).items()) {
    const Ref<Table> item = Items::whole(worn.table());
    if (item->get("type") != Type::DRESSED) {  // those count unworn, too
      bonus.add(item->get("otherInfo"));
      if (item->get("animationIndexCode") != "") bonus.looks->append(item->get("animationIndexCode"));
    }
    bonus.addEffectsOf(*item, item->get("rank"));
  }
  addSuits(role, bonus);
  addGems(role, bonus);
  addGenes(role, bonus);
  addOutfits(role, bonus);
  for (const Tier& tier : {upgradeMaster(role), starMaster(role), gemMaster(role)}) bonus.add(tier.reached);
  Features::call(&Hooks::bonus, role, bonus);
  // Of two looks for one place the later is seen, and an outfit's wings cover those of stars.
  if (const Table* outfit = Bag::wornOfType(role, Type::DRESSED))
    bonus.looks->append(Items::whole(*outfit)->get("animationIndexCode"));
  return bonus;
}

Ref<Table> Growth::effectsOf(Table& role) { return table({{"effects", bonusOf(role).effects()}}); }

// ---- tiers

Growth::Tier::Tier(const Value& tiers, int level) {
  while (!tiers[number + 1].isNil() && tiers[number + 1]["from"].integer() <= level) ++number;
  reached = tiers[number];
  next = tiers[number + 1];
}

void Growth::Tier::tell(Table& fields) const {
  for (const auto& [which, tier] : {std::pair<std::string, Value>("sCur", reached), {"sNext", next}}) {
    if (tier.isNil()) continue;
    fields.set(which + "NeedRankName", tier["name"]);
    fields.set(which + "EffectContent", tier["remark"]);
  }
}

Growth::Tier Growth::upgradeMaster(const Table& role) {
  constexpr size_t places = 7;
  const auto gear = gearOf(role);
  int lowest = gear.size() < places ? 0 : INT_MAX;
  for (const Ref<Table>& item : gear) lowest = std::min(lowest, item->get("level").integer());
  return {rules("smithy")["levelTiers"], lowest};
}

Growth::Tier Growth::starMaster(const Table& role) {
  int stars = 0;
  for (const Ref<Table>& item : gearOf(role)) stars += item->get("rank").integer();
  return {rules("smithy")["starTiers"], stars};
}

// ---- slots

int Growth::freeSlot(const Table& all, int slots) {
  for (int slot = 1; slot <= slots; ++slot)
    if (!rowWhere(all, "slot", slot)) return slot;
  return 0;
}
