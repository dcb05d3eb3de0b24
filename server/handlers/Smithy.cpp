// The smithy: guns and equipment get levels, stars and gilding, advance to the next kind, are made of
// fragments and taken apart.
#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Growth.h"
#include "server/Items.h"
#include "server/OtherPlayers.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

const Value& rules() { return Growth::rules("smithy"); }

Table& gearOf(Visitor& visitor, const Value& playerItemId) {
  Roles::checkOpen(*visitor.role, "EquipUpLevel");
  Table& item = Bag::owned(*visitor.role, playerItemId);
  if (!Items::isGear(*Items::whole(item))) refuse("该物品不能锻造");
  return item;
}

/// The item as it would be with this member changed.
Ref<Table> with(const Table& item, const char* member, const Value& value) {
  auto changed = table();
  for (auto [name, own] : item) changed->set(name, own);
  changed->set(member, value);
  return changed;
}

// ---- levels

int levelOf(const Table& item) { return item["level"].integerOr(1); }
int upgradeGold(const Table& item) { return Price(rules()["upgrade"], levelOf(item)).gold; }
bool isAtTop(const Table& item) { return levelOf(item) >= Items::whole(item)->get("maxLevel").integer(); }

Ref<Table> upgradeInfo(Visitor& visitor, const Table& request) {
  const Table& item = gearOf(visitor, request["nPlayerItemId"]);
  if (isAtTop(item)) return table({{"nLevel", -1}, {"item", with(item, "level", levelOf(item))}});
  return table({{"item", with(item, "level", levelOf(item) + 1)}, {"nNeedGold", upgradeGold(item)}});
}

/// One tap goes on as far as the player's level and his gold allow.
Ref<Table> upgrade(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &item = gearOf(visitor, request["nPlayerItemId"]);
  const int most = std::min(role["nPlayerLevel"].integer(), Items::whole(item)->get("maxLevel").integer());
  if (levelOf(item) >= most) refuse(isAtTop(item) ? "已达到最高等级" : "强化等级不能超过角色等级");
  int paid = 0;
  do {
    Bag::pay(role, upgradeGold(item));
    paid += upgradeGold(item);
    item.set("level", levelOf(item) + 1);
  } while (request["bIsOneKey"].truthy() && levelOf(item) < most &&
           upgradeGold(item) <= role["nPlayerGold"].number());
  Roles::tell(visitor);
  const bool isDone = isAtTop(item);
  return table({{"itemNow", &item},
                {"itemNext", with(item, "level", levelOf(item) + !isDone)},
                {"nNextLevel", isDone ? -1 : levelOf(item) + 1},
                {"nNextNeedGold", isDone ? 0 : upgradeGold(item)},
                {"nAllCostGold", paid},
                {"nMasterUpgradeRank", Growth::upgradeMaster(role).number}});
}

// ---- stars, gilding and advancing

/// One of them: what it changes of an item, and what that costs.
struct Step {
  bool isPossible;
  const char *member, *refusal;
  Value value;
  Price price;
};

Step rankUp(const Table& item) {
  const int rank = item["rank"].integer();
  return {item["isUpQuality"].truthy(), "rank", "已达到最高星级", rank + 1, Price(rules()["rankUp"], rank)};
}
Step gilding(const Table& item) {
  return {item["isGilding"].truthy(), "gilded", "满星的装备才能镀金，且只能镀金一次", true,
          Price(rules()["gilding"], item["quality"].integer())};
}
Step advancing(const Table& item) {
  return {item["isAdvanced"].truthy(), "id", "该装备还不能进阶", item["next"],
          Price(rules()["advancing"], item["quality"].integer())};
}
using Work = Step (*)(const Table& wholeItem);

/// The level that the role must have for what the step makes of the item.
int levelFor(const Table& item, const Step& step) {
  return Items::whole(*with(item, step.member, step.value))->get("useLevel").integer();
}

void tellStep(const Table& role, const Table& item, const Step& step, Table& reply) {
  if (!step.isPossible) return reply.set("nNextItemId", -1);
  reply.set("itemNext", with(item, step.member, step.value));
  reply.set("nSpandGold", step.price.gold);
  reply.set("itemsMitem", Bag::materials(role, step.price));
}

template <Work work>
Ref<Table> stepInfo(Visitor& visitor, const Table& request) {
  const Table& item = gearOf(visitor, request["nPlayerItemId"]);
  auto reply = table();
  tellStep(*visitor.role, item, work(*Items::whole(item)), *reply);
  return reply;
}

template <Work work>
Ref<Table> takeStep(Visitor& visitor, const Table& request) {
  Table& item = gearOf(visitor, request["nPlayerItemId"]);
  const Step step = work(*Items::whole(item));
  if (!step.isPossible) refuse(step.refusal);
  Roles::checkLevel(*visitor.role, levelFor(item, step));
  Bag::pay(*visitor.role, step.price);
  item.set(step.member, step.value);
  Roles::tell(visitor);
  return table({{"item", &item}});
}

Ref<Table> upQuality(Visitor& visitor, const Table& request) {
  const Ref<Table> reply = takeStep<rankUp>(visitor, request);
  const Table& item = reply->get("item").table();
  tellStep(*visitor.role, item, rankUp(*Items::whole(item)), *reply);
  Roles::tellAsPlayer(*visitor.role, *reply);
  reply->set("nMasterSuitRank", Growth::starMaster(*visitor.role).number);
  return reply;
}

// ---- overviews

Ref<Table> gearIn(const Table& items) {
  auto gear = table();
  for (const Value& item : items.items())
    if (Items::isGear(*Items::whole(item.table()))) gear->append(item);
  return gear;
}

/// What gilding and the next star need, `suffix` telling the lists of the two apart.
void addNeeds(const Step& step, const std::string& suffix, Table& row, Table& kinds) {
  auto needs = table();
  for (const Value& item : step.isPossible ? step.price.items->items() : std::span<const Value>()) {
    needs->append(
        table({{"nAdvancedItemIds" + suffix, item["id"]}, {"nAdvancedItemNum" + suffix, item["count"]}}));
    kinds.set(item["id"], true);
  }
  row.set("nAdvancedCount" + suffix, needs->length());
  if (!needs->empty()) row.set("needs" + suffix, needs);
}

Ref<Table> growList(Visitor& visitor, const Table&) {
  const Table& role = *visitor.role;
  auto items = gearIn(Bag::worn(role)), rows = table(), kinds = table(), materials = table();
  const int worn = items->length();
  for (const Ref<Table> others = gearIn(Bag::of(role)); const Value& item : others->items())
    items->append(item);
  for (const Value& item : items->items()) {
    const Ref<Table> whole = Items::whole(item.table());
    const Step advance = advancing(*whole);
    const bool mayAdvance = advance.isPossible &&
                            levelFor(item.table(), advance) <= role["nPlayerLevel"].integer() &&
                            Bag::hasItems(role, advance.price);
    auto row = table({{"nIsInused", rows->length() < worn ? 1 : Bag::carriedAt(role, item["playerItemId"])},
                      {"bIsAdvanced", mayAdvance}});
    addNeeds(gilding(*whole), "", *row, *kinds);
    addNeeds(rankUp(*whole), "2", *row, *kinds);
    rows->append(row);
  }
  for (auto [id, used] : *kinds)
    materials->append(table({{"nMaterialItemId", id}, {"nMaterialItemNum", Bag::countOf(role, id)}}));
  return table({{"items", items},
                {"rows", rows},
                {"materials", materials},
                {"nMasterUpgradeRank", Growth::upgradeMaster(role).number},
                {"nMasterSuitRank", Growth::starMaster(role).number}});
}

Ref<Table> upgradeMaster(Visitor& visitor, const Table&) {
  const Growth::Tier tier = Growth::upgradeMaster(*visitor.role);
  auto reply = table({{"items", gearIn(Bag::worn(*visitor.role))},
                      {"nNextNeedRank", tier.next.isNil() ? Value(-1) : tier.next["from"]}});
  tier.tell(*reply);
  return reply;
}

Ref<Table> starTiers(Visitor& visitor, const Table& request) {
  auto rows = table();
  for (const Value& tier : rules()["starTiers"].table().items())
    rows->append(table({{"nFullSuitRankId", rows->length() + 1},
                        {"sFullSuitRankName", tier["name"]},
                        {"sFullSuitRankContent", tier["remark"]},
                        {"sFullSuitRankAnimationIndexCode", Bonus().add(tier).looks->get(1).textOr("")},
                        {"sFullSuitRankNameIcon", tier["icon"]},
                        {"sFullSuitRankIcon", tier["icon"]}}));
  const Ref<Table> role = OtherPlayers::byId(visitor, request["nPlayerId"]);
  return table({{"tiers", rows},
                {"nNowFullSuitRankId", Growth::starMaster(*role).number},
                {"nMaxFullSuitRankId", rows->length()}});
}

Ref<Table> allGuns(Visitor&, const Table&) {
  auto guns = table();
  for (const Value& kind : Items::kinds().items())
    if (kind["type"] == GlobalDefine::ItemType::GUN) guns->append(kind);
  return table({{"itemsGun", guns}, {"items", guns}});
}

// ---- making and taking apart

Ref<Table> composeFragments(Visitor& visitor, const Table& request) {
  const Ref<Table> made =
      Growth::compose(*visitor.role, request["nPlayerItemId"], request["nComposeNum"].integer());
  return table({{"items", made}});
}

/// Better and further forged gear leaves more.
Ref<Table> remainsOf(const Value& owned) {
  const Ref<Table> item = Items::whole(owned.table());
  const int worth =
      item->get("quality").integer() * item->get("rank").integer() + item->get("level").integer() / 5;
  return Price(rules()["remains"], worth).items;
}

Ref<Table> spareGear(const Table& role) {
  auto spare = table();
  for (const Ref<Table> gear = gearIn(Bag::of(role)); const Value& item : gear->items())
    if (!Bag::carriedAt(role, item["playerItemId"])) spare->append(item);
  return spare;
}

Ref<Table> decomposeList(Visitor& visitor, const Table&) {
  auto items = spareGear(*visitor.role), counts = table(), remains = table();
  for (const Value& item : items->items()) {
    const Ref<Table> own = remainsOf(item);
    counts->append(own->length());
    for (const Value& part : own->items()) remains->append(part);
  }
  return table({{"items", items}, {"vnDecomposeItemCount", counts}, {"itemsDecompose", remains}});
}

Ref<Table> decompose(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> spare = spareGear(role);
  auto chosen = table();
  for (const Value& id : request["vnPlayerItemId"].table().items()) {
    Table* item = rowWhere(*spare, "playerItemId", id);
    if (!item) refuse("该物品不能分解");
    chosen->set(id, item);
  }
  for (auto [id, item] : *chosen) {
    Bag::takeOut(role, id, 1);
    Roles::give(role, *remainsOf(item));
  }
  return table();
}

const Answers answers = {
    {SMITHY_GetUpgradeInfo, upgradeInfo},
    {SMITHY_Upgrade, upgrade},
    {SMITHY_GetUpQualityInfo, stepInfo<rankUp>},
    {SMITHY_UpQuality, upQuality},
    {SMITHY_GetGildingInfo, stepInfo<gilding>},
    {SMITHY_Gilding, takeStep<gilding>},
    {SMITHY_GetAdvancedInfo, stepInfo<advancing>},
    {SMITHY_Advanced, takeStep<advancing>},
    {SMITHY_GetMasterUpgradeInfo, upgradeMaster},
    {SMITHY_FragmentsCompose, composeFragments},
    {SMITHY_GetDecomposeList, decomposeList},
    {SMITHY_Decompose, decompose},
    {PLAYER_GetEquipmentGrowList, growList},
    {PLAYER_GetFullSuitRankList, starTiers},
    {PLAYER_GetAllGunList, allGuns},
};

}  // namespace

Ref<Table> Growth::compose(Table& role, const Value& playerItemId, int count) {
  const Ref<Table> fragments = Items::whole(Bag::item(role, playerItemId));
  if (!fragments->has("makes")) refuse("该物品不能合成");
  const int each = fragments->get("composeCount").integer();
  if (count < 1 || count > fragments->get("count").integer() / each)
    refuse("需要" + std::to_string(each) + "个碎片才能合成");
  Bag::takeOut(role, playerItemId, count * each);
  return Roles::give(role, *list({table({{"id", fragments->get("makes")}, {"count", count}})}));
}
