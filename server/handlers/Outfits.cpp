// Outfits and mounts. An outfit that has been activated, which wearing it does too, makes its owner stronger
// for good. A mount advances by chance, and for certain once enough tries have blessed it.
#include <algorithm>

#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "core/random.h"
#include "platform/io/json.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Growth.h"
#include "server/Items.h"
#include "server/Roles.h"
#include "server/handlers/Outfits.h"

namespace {
using namespace ProtocolDefine;
namespace Type = GlobalDefine::ItemType;

// ---- outfits

enum Status { NotObtained = 1, Obtained, Activated, Worn };

bool isForVips(const Value& earned) { return earned.isTable() && earned.table().has("vipLevel"); }

/// Some outfits are "earned" by a VIP level or by deeds. They come into the bag when they are activated.
bool hasEarned(Table& role, const Value& earned) {
  if (earned.isNil()) return false;
  if (earned["deed"].isText()) return Deeds::total(role, earned["deed"].text()) >= earned["need"].integer();
  return role["nPlayerVipLevel"].integerOr(0) >= earned["vipLevel"].integer();
}

Status statusOf(Table& role, const Table& kind) {
  const Value& id = kind["id"];
  if (rowWhere(Bag::worn(role), "id", id)) return Worn;
  if (!Bag::countOf(role, id)) return hasEarned(role, kind["earned"]) ? Obtained : NotObtained;
  return Roles::part(role, "outfits").has(id.toText()) ? Activated : Obtained;
}

Ref<Table> totalsOf(Table& role) {
  Bonus bonus;
  Growth::addOutfits(role, bonus);
  auto fields = table({{"nAllCombat", bonus.combat()}});
  bonus.tell(*fields, "All");
  return fields;
}

/// Gives an outfit with the look that the role has in it: the wings of its stars stay, unless the outfit's
/// own cover them.
Ref<Table> triedOn(const Table& role, const Table& kind) {
  const Ref<Table> codes = Bonus().add(Growth::starMaster(role).reached).looks;
  codes->append(kind["animationIndexCode"]);
  auto look = list();
  for (const Value& code : codes->items())
    for (const Value pieces = parseJson(code.text()); const Value& piece : pieces.table().items())
      look->append(piece);
  return table({{"id", kind["id"]}, {"animationIndexCode", toJson(look)}});
}

Ref<Table> outfitList(Visitor& visitor, const Table&) {
  auto outfits = table(), rows = table(), reply = totalsOf(*visitor.role);
  for (const Value& kind : Items::kinds().items()) {
    if (kind["type"] != Type::DRESSED) continue;
    outfits->append(triedOn(*visitor.role, kind.table()));
    rows->append(table({{"nStatus", statusOf(*visitor.role, kind.table())},
                        {"bIsVipActivation", isForVips(kind["earned"])}}));
  }
  reply->set("items", outfits);
  reply->set("rows", rows);
  return reply;
}

Ref<Table> activate(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Value& id = request["nItemId"];
  const Table* kind = rowWhere(Items::kinds(), "id", id);
  if (!kind || kind->get("type") != Type::DRESSED || statusOf(role, *kind) != Obtained)
    refuse("该外装不能激活");
  if (!Bag::countOf(role, id)) Roles::addItem(role, id.integer(), 1);
  Roles::part(role, "outfits").set(id.toText(), true);
  Roles::tell(visitor);
  return totalsOf(role);
}

// ---- mounts

const Value& rules() { return Growth::rules("mounts"); }

Table& mountOf(Table& role) {
  if (Table* ridden = Bag::wornOfType(role, Type::VEHICLE)) return *ridden;
  for (const Value& item : Bag::of(role).items())
    if (Items::whole(item.table())->get("type") == Type::VEHICLE) return item.table();
  refuse("还没有坐骑");
}

Ref<Table> propertiesOf(const Table& mount) {
  Bonus bonus;
  bonus.add(mount["otherInfo"]).addEffectsOf(mount, mount["rank"]);
  const Ref<Table> words = bonus.inWords();
  for (const Value& remark : bonus.remarks->items()) words->append(remark);
  return words;
}

Price priceOf(const Table& mount) { return Price(rules()["cost"], mount["rank"].integer()); }

/// The blessing, and what the next advance gives.
Ref<Table> prospectsOf(const Table& owned) {
  const Ref<Table> mount = Items::whole(owned);
  auto fields = table({{"nCurrBlessing", owned["blessing"].integerOr(0)}, {"nMaxBlessing", rules()["most"]}});
  if (!mount->has("next")) {
    fields->set("nNextItemId", -1);
    return fields;
  }
  const Ref<Table> next = Items::ofKind(mount->get("next"));
  fields->set("itemNext", next);
  fields->set("vsNextAddProperty", propertiesOf(*next));
  return fields;
}

Ref<Table> mountInfo(Visitor& visitor, const Table&) {
  Table &role = *visitor.role, &owned = mountOf(role);
  const Ref<Table> mount = Items::whole(owned), reply = prospectsOf(owned);
  reply->set("bIsInUse", &owned == Bag::wornOfType(role, Type::VEHICLE));
  reply->set("nPlayerItemId", owned["playerItemId"]);
  reply->set("itemCurr", mount);
  reply->set("vsCurrAddProperty", propertiesOf(*mount));
  reply->set("itemMitem", Bag::materials(role, priceOf(*mount))->get(1));
  return reply;
}

Ref<Table> advanceMount(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &owned = mountOf(role);
  const Ref<Table> mount = Items::whole(owned);
  if (owned["id"] != request["nItemId"]) refuse("没有这个坐骑");
  if (!mount->has("next")) refuse("坐骑已达到最高阶");
  Bag::pay(role, priceOf(*mount));
  const int blessing = owned["blessing"].integerOr(0) + rules()["perTry"].integer();
  const bool succeeds = Random::whole(1, rules()["most"].integer()) <= blessing;
  owned.set("blessing", succeeds ? nil : Value(blessing));
  if (succeeds) owned.set("id", mount->get("next"));
  Roles::tell(visitor);
  const Ref<Table> reply = prospectsOf(owned);
  reply->set("bIsSuccess", succeeds);
  reply->set("sTipMessages", succeeds ? "进阶成功" : "进阶失败，祝福值提高了");
  reply->set("vsPlayerAnimationIndexCode", role["vsAnimationIndexCode"]);
  return reply;
}

const Answers answers = {{PLAYER_GetFashionList, outfitList},
                         {PLAYER_ActivationFashion, activate},
                         {PLAYER_GetHorseInfo, mountInfo},
                         {PLAYER_AdvancedHorse, advanceMount}};

}  // namespace

bool Outfits::canActivateAny(Table& role) {
  return std::ranges::any_of(Items::kinds().items(), [&](const Value& kind) {
    return kind["type"] == Type::DRESSED && statusOf(role, kind.table()) == Obtained;
  });
}

void Growth::addOutfits(Table& role, Bonus& bonus) {
  for (auto [id, activated] : Roles::part(role, "outfits"))
    if (Items::isKnown(id.toNumber())) bonus.add(Items::ofKind(id.toNumber())->get("otherInfo"));
}
