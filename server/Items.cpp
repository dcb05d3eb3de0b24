#include "server/Items.h"

#include <algorithm>

#include "core/error.h"
#include "server/DataFiles.h"

namespace {

using Type = MessageFormat::Type;

/// What a message's list tells of its items: "vnItemId", "vnEquipmentId" and "vnMaterialId" all tell the
/// "id".
std::string memberOf(std::string_view field) {
  for (std::string_view kind : {"vby", "vn", "vs", "vb"})
    if (field.starts_with(kind)) {
      field.remove_prefix(kind.size());
      break;
    }
  for (std::string_view group : {"Equipment", "Material", "Item"})
    if (field.starts_with(group) && field.size() > group.size()) {
      field.remove_prefix(group.size());
      break;
    }
  static constexpr std::pair<std::string_view, std::string_view> synonyms[] = {
      {"QualityType", "quality"}, {"QualityRank", "rank"}, {"CurrLevel", "level"}, {"Num", "count"}};
  for (auto [name, member] : synonyms)
    if (field == name) return std::string(member);
  std::string member(field);
  if (!member.empty()) member[0] = static_cast<char>(std::tolower(member[0]));
  return member;
}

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
                                          {"otherInfo", table()}});
  return *values;
}

Ref<Table> completed(const Table& item, const Table& kinds) {
  for (const Value& kind : kinds.items()) {
    if (kind["id"] != item["id"]) continue;
    auto all = table();
    for (const Table* part : std::initializer_list<const Table*>{&members(), &kind.table(), &item})
      for (auto [name, value] : *part) all->set(name, value);
    return all;
  }
  fail("there is no item " + item["id"].toText());
}

}  // namespace

Ref<Table> Items::whole(const Table& item) { return completed(item, *DataFiles::read("server/items.json")); }

void Items::addColumns(const MessageFormat& format, const Table& items, Table& fields) {
  const Ref<Table> kinds = DataFiles::read("server/items.json");
  std::vector<Ref<Table>> rows;
  for (const Value& item : items.items()) rows.push_back(completed(item.table(), *kinds));
  for (const auto& [name, type] : format.fields) {
    const std::string member = memberOf(name.text());
    if (!name.text().starts_with('v') || !members().has(member) || fields.has(name)) continue;
    auto column = table();
    for (const Ref<Table>& row : rows) column->append(row->get(member));
    fields.set(name, column);
  }
}
