#include "server/Items.h"

#include <algorithm>
#include <cmath>

#include "Global/State/GlobalDefine.h"
#include "core/error.h"
#include "platform/io/json.h"
#include "server/Bonus.h"
#include "server/DataFiles.h"
#include "server/Growth.h"

namespace {

/// What an item may tell, with the value that stands when neither it nor its kind does.
const Table& members() {
  static const Ref<Table> values = table({{"playerItemId", 0},   {"id", 0},
                                          {"name", ""},          {"icon", ""},
                                          {"type", 6},           {"subType", 1},
                                          {"quality", 1},        {"rank", 1},
                                          {"maxRank", 5},        {"level", 1},
                                          {"maxLevel", 60},      {"combat", 0},
                                          {"count", 1},          {"days", -1},
                                          {"useLevel", 1},       {"suitId", 0},
                                          {"composeCount", 0},   {"isUpQuality", false},
                                          {"isGilding", false},  {"isAdvanced", false},
                                          {"isStronger", false}, {"animationIndexCode", ""},
                                          {"needCount", 0},      {"isCanAdvanced", false},
                                          {"acquireScript", ""}, {"otherInfo", table()}});
  return *values;
}

/// What a field tells of an item: "vnItemId", "vnEquipmentId" and "nMaterialId" all tell the "id". Empty when
/// it lacks the prefix.
std::string memberOf(std::string_view field, std::string_view prefix) {
  field.remove_prefix(std::ranges::find_if(field, ::isupper) - field.begin());
  if (!field.starts_with(prefix)) return {};
  field.remove_prefix(prefix.size());
  for (std::string_view group : {"Equipment", "Material", "Item"})
    if (field.starts_with(group) && field.size() > group.size()) {
      field.remove_prefix(group.size());
      break;
    }
  static constexpr std::pair<std::string_view, std::string_view> synonyms[] = {
      {"QualityType", "quality"}, {"QualityRank", "rank"},        {"CurrLevel", "level"}, {"Num", "count"},
      {"CurNumber", "count"},     {"NeedNumber", "composeCount"}, {"Ids", "id"},          {"Names", "name"},
      {"Comat", "combat"}};
  for (auto [name, member] : synonyms)
    if (field == name) return std::string(member);
  std::string member(field);
  if (!member.empty()) member[0] = static_cast<char>(std::tolower(member[0]));
  return member;
}

/// Some messages have fields for what others leave in the bonus text.
bool isTold(const std::string& member) {
  return members().has(member) || member == "desc" || member == "salePrice" ||
         std::ranges::count(Bonus::attributes, member, &Bonus::Attribute::key);
}

Value valueOf(const Table& item, const std::string& member) {
  if (item.has(member)) return item[member];
  const Value& value = item["otherInfo"][member];
  return !value.isNil() ? value : member == "desc" ? Value("") : Value(-1);
}

/// Sets the quality that gilding gives a piece of gear, and what can be done with it next.
void forge(Table& item) {
  const Value& rules = Growth::rules("smithy");
  const bool isGilded = item["gilded"].truthy();
  if (isGilded) {
    item.set("quality", item["quality"].integer() + 1);
    item.set("maxRank", rules["gildedRanks"]);
  }
  const bool hasAllStars = item["rank"].number() >= item["maxRank"].number();
  item.set("isUpQuality", !hasAllStars);
  item.set("isGilding", hasAllStars && !isGilded);
  item.set("isCanAdvanced", item.has("next"));
  item.set("isAdvanced", item.has("next") && item["level"].number() >= rules["advancesFrom"].number());
}

/// An attribute of a piece of gear, raised by its level, stars and gilding. Each level adds a point at least.
double forged(double plain, const Table& item) {
  const Value& rules = Growth::rules("smithy");
  const double perLevel = plain > 0 ? std::max(1.0, plain * rules["perLevel"].number()) : 0;
  return std::round((plain + perLevel * (item["level"].number() - 1)) *
                    (1 + rules["perRank"].number() * (item["rank"].number() - 1)) *
                    (item["gilded"].truthy() ? rules["gilded"].number() : 1));
}

/// The bonus text: the attributes as they are now, and the effects in words.
Ref<Table> infoOf(const Table& item) {
  auto info = table(), stars = table(), remarks = table();
  for (auto [name, value] : item["otherInfo"].table()) {
    const bool grows = Items::isGear(item) && value.isNumber() && name != "salePrice";
    info->set(name, grows ? Value(forged(value.number(), item)) : value);
  }
  if (!item.has("effects")) return info;
  for (const Value& effect : item["effects"].table().items()) {
    if (effect["rank"].isNil()) {
      info->set("baseEffectRemark", effect["remark"]);
      continue;
    }
    stars->append(effect["rank"]);
    remarks->append(effect["remark"]);
  }
  if (stars->empty()) return info;
  info->set("hideEffectStar", stars);
  info->set("hideEffectRemark", remarks);
  return info;
}

}  // namespace

const Table& Items::kinds() { return DataFiles::kept("server/items.json"); }

bool Items::isKnown(const Value& id) { return rowWhere(kinds(), "id", id) != nullptr; }

Ref<Table> Items::whole(const Table& item) {
  const Table* kind = rowWhere(kinds(), "id", item["id"]);
  if (!kind) fail("there is no item " + item["id"].toText());
  auto all = table();
  for (const Table* part : {&members(), kind, &item})
    for (auto [name, value] : *part) all->set(name, value);
  if (isGear(*all)) forge(*all);
  all->set("otherInfo", infoOf(*all));
  all->set("combat", Bonus().add(all->get("otherInfo")).combat());
  return all;
}

Ref<Table> Items::ofKind(const Value& id, int count) { return whole(*table({{"id", id}, {"count", count}})); }

bool Items::isGear(const Table& item) {
  return item["type"] == GlobalDefine::ItemType::GUN || item["type"] == GlobalDefine::ItemType::EQUIPMENT;
}

bool Items::isWearable(const Table& item) {
  namespace Type = GlobalDefine::ItemType;
  return isGear(item) || item["type"] == Type::DRESSED || item["type"] == Type::VEHICLE;
}

std::string Items::inWords(const Table& items) {
  std::string text;
  for (const Value& item : items.items())
    text +=
        (text.empty() ? "" : "、") + ofKind(item["id"])->get("name").toText() + "×" + item["count"].toText();
  return text;
}

void Items::addColumns(const MessageFormat& format, std::string_view prefix, const Table& items,
                       Table& fields) {
  std::vector<Ref<Table>> rows;
  for (const Value& item : items.items()) rows.push_back(whole(item.table()));
  for (const auto& [name, type] : format.fields) {
    const std::string member = memberOf(name.text(), prefix);
    if (!name.text().starts_with('v') || !isTold(member) || fields.has(name)) continue;
    auto column = table();
    for (const Ref<Table>& row : rows) column->append(valueOf(*row, member));
    fields.set(name, column);
  }
}

void Items::addFields(const MessageFormat& format, std::string_view prefix, const Table& item,
                      Table& fields) {
  const Ref<Table> row = whole(item);
  for (const auto& [name, type] : format.fields) {
    const std::string member = memberOf(name.text(), prefix);
    if (name.text().starts_with('v') || !isTold(member) || fields.has(name)) continue;
    const Value value = valueOf(*row, member);
    fields.set(name, value.isTable() ? Value(toJson(value)) : value);
  }
}
